import { nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { confirmGeneration, generateConversationFile } from '@/api/conversations'
import { getExecutionRecordList } from '@/api/executionRecords'
import { wholeExecutionRecord } from '@/core/executionRecords'
import { splitThinkResult } from '@/features/answers/answerText'
import { createConversation } from '@/features/conversation/conversation'
import type { ConversationPage, Part } from '@/features/conversation/types'
import { confirm } from '@/platform/feedback'
import { resume } from '@/features/quota/goOn'
import { quotaCardOf } from '@/features/quota/quotaPushes'
import { beginWork, confirmOffer, OFFER_PUSHES, withdrawConfirmation } from './offers'
import { findWork, isMaking } from './work'

vi.mock('@/api/conversations')
vi.mock('@/api/executionRecords', () => ({ getExecutionRecordList: vi.fn(async () => []) }))
const toasts = vi.hoisted(() => vi.fn())
vi.mock('@/platform/feedback', () => ({
  showToast: toasts,
  setToastFilter: vi.fn(),
  confirm: vi.fn(),
  showOverlay: () => vi.fn(),
}))

function conversationWithOffer() {
  const conversation = createConversation('m1', [{ role: 'ai', parts: [{ kind: 'answer', ...splitThinkResult('好的') }] }])
  const push = () => OFFER_PUSHES[72]!({ type: 72, data: {}, frame: {}, turn: conversation.lastTurn }, conversation)
  push()
  return { conversation, push, offer: conversation.messages[0]!.parts[1] as Part<'offer'> }
}

test('an offer waits for the end of the answer, and there is one for each', async () => {
  const { conversation, push } = conversationWithOffer()
  const endAnswer = conversation.begin({ refusal: '正在回复' })
  conversation.addTurn({ parts: [{ kind: 'text', text: '再短一点' }] })
  const answer = conversation.lastTurn.add({ parts: [{ kind: 'answer', ...splitThinkResult('改好了') }] })
  push()
  push()
  expect(answer.parts).toHaveLength(1)
  endAnswer()
  await nextTick()
  expect(answer.parts.map(({ kind }) => kind)).toEqual(['answer', 'offer'])
})

test('what the quota stops on its way can be confirmed again, and so can what the server refuses', async () => {
  const { conversation, offer } = conversationWithOffer()
  vi.mocked(confirmGeneration).mockImplementationOnce(async () => {
    withdrawConfirmation(conversation)
    return '已提交'
  })
  await confirmOffer(offer, conversation)
  expect(confirmGeneration).toHaveBeenCalledWith('m1', 2)
  expect(isMaking(conversation)).toBe(false)
  expect(toasts).not.toHaveBeenCalled()

  vi.mocked(confirmGeneration).mockRejectedValueOnce({ code: 500, msg: '需求已过期' })
  await confirmOffer(offer, conversation)
  expect(offer.isConfirmed).toBe(false)

  vi.mocked(confirmGeneration).mockResolvedValueOnce('')
  await confirmOffer(offer, conversation)
  expect(findWork(conversation)).toMatchObject({ part: offer, state: 'confirmed' })

  // Half-way, too, the user can write until the work goes on.
  conversation.lastTurn.add({ parts: [{ kind: 'task', task: wholeExecutionRecord({ id: 1, status: 0 }) }] })
  const quota = { kind: 'quota' as const, isUsedUp: true, tokens: 0, percent: 0, scene: 'generateContent' as const }
  const card = conversation.lastTurn.add({ parts: [quota] })
  expect(isMaking(conversation)).toBe(false)
  conversation.remove(card)
  expect(findWork(conversation)).toMatchObject({ part: { kind: 'task' }, state: 'running' })
})

test('who hears nothing of a confirmation may write again, and a lost answer to what has begun is no failure', async () => {
  vi.useFakeTimers()
  const { conversation, offer } = conversationWithOffer()
  let fail: (failure: unknown) => void
  vi.mocked(confirmGeneration).mockReturnValueOnce(new Promise((_, reject) => (fail = reject)))
  const confirming = confirmOffer(offer, conversation)
  vi.advanceTimersByTime(14_000)
  expect(isMaking(conversation)).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(isMaking(conversation)).toBe(false)
  toasts.mockClear()
  conversation.lastTurn.add({ parts: [{ kind: 'task', task: wholeExecutionRecord({ id: 1, status: 0 }) }] })
  fail!(new Error('timeout'))
  await confirming
  expect(toasts).not.toHaveBeenCalled()
  vi.useRealTimers()
})

test('a confirmation whose answer was lost goes out again only if the user wants it', async () => {
  const { conversation, offer } = conversationWithOffer()
  vi.mocked(confirmGeneration).mockClear().mockRejectedValueOnce(new Error('no answer')).mockResolvedValue('')
  vi.mocked(confirm).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await confirmOffer(offer, conversation)
  await confirmOffer(offer, conversation)
  expect([vi.mocked(confirmGeneration).mock.calls.length, offer.isConfirmed]).toEqual([1, false])
  await confirmOffer(offer, conversation)
  expect([vi.mocked(confirmGeneration).mock.calls.length, offer.isConfirmed]).toEqual([2, true])
})

test('work whose beginning was not heard of is found, not begun twice, whichever way the user asks for it', async () => {
  const { conversation, offer } = conversationWithOffer()
  const quota: Part<'quota'> = { kind: 'quota', isUsedUp: true, tokens: 0, percent: 0, scene: 'generateContent' }
  conversation.lastTurn.add({ parts: [quota] })
  const request = vi.fn().mockRejectedValue(new Error('no answer'))
  await beginWork(conversation, request, { done: '', failed: '' })
  expect(quotaCardOf(conversation)).toBeDefined()

  vi.mocked(confirmGeneration).mockClear()
  vi.mocked(getExecutionRecordList).mockResolvedValue([
    wholeExecutionRecord({ id: 1, memoryId: 'm0' }),
    wholeExecutionRecord({ id: 2, memoryId: 'm1', status: 1 }),
  ])
  await confirmOffer(offer, conversation)
  expect([request.mock.calls.length, vi.mocked(confirmGeneration).mock.calls.length]).toEqual([1, 0])
  expect(findWork(conversation)).toMatchObject({ part: { task: { id: '2' } }, state: 'over' })
  expect(quotaCardOf(conversation)).toBeUndefined()

  const { conversation: same } = conversationWithOffer()
  const stopped = { ...quota, isUnsure: true, stoppedBy: { type: 14, data: { type: '9' } } }
  same.lastTurn.add({ parts: [stopped] })
  await resume({ conversation: same } as ConversationPage, { scene: 'generateContent', popup: ref(null) }, stopped)
  expect(generateConversationFile).not.toHaveBeenCalled()
  expect(findWork(same)).toMatchObject({ part: { task: { id: '2' } } })
})

test('the quota may stop the same work twice', async () => {
  const { conversation, offer } = conversationWithOffer()
  const stop = () => {
    withdrawConfirmation(conversation)
    conversation.lastTurn.add({ parts: [{ kind: 'quota', isUsedUp: true, tokens: 0, percent: 0, scene: 'generateContent' }] })
    return Promise.resolve('')
  }
  for (let i = 0; i < 2; i++) {
    vi.mocked(confirmGeneration).mockImplementationOnce(stop)
    await confirmOffer(offer, conversation)
    expect(offer.isConfirmed).toBe(false)
    expect(conversation.messages).toHaveLength(2)
  }
  vi.mocked(confirmGeneration).mockResolvedValueOnce('')
  await confirmOffer(offer, conversation)
  expect(conversation.messages).toHaveLength(1)
  expect(isMaking(conversation)).toBe(true)
})

test('the newest offer counts, but what runs goes on below it', () => {
  const { conversation, offer } = conversationWithOffer()
  offer.isConfirmed = true
  expect(isMaking(conversation)).toBe(true)
  const task = wholeExecutionRecord({ id: 1, status: 0 })
  const begun = conversation.lastTurn.add({ parts: [{ kind: 'task', task }] })
  conversation.lastTurn.add({ parts: [{ kind: 'offer', selectedType: 72 }] })
  expect(findWork(conversation)?.state).toBe('running')
  conversation.remove(begun)
  expect(findWork(conversation)?.state).toBe('open')
})
