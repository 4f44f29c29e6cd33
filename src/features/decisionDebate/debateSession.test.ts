import { beforeEach, expect, test, vi } from 'vitest'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { createConversation } from '@/features/conversation/conversation'
import { storage } from '@/platform/storage'
import { getAgentChatSocket } from '@/realtime/channels'
import { FakeSocket } from '@/realtime/fakeSocket'
import { isAgreementReply } from './agreement'
import { DECISION_DEBATE_PUSHES, debateSessionStore, endDebate, startDebate } from './debateSession'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))

beforeEach(() => {
  vi.useFakeTimers()
  clearSessionState()
  storage.set('authToken', 'token')
  storage.set('clientInfo', { clientAccountId: 7, clientInfo: { id: 8 } })
})

let line: FakeSocket
async function begin(plan: string) {
  startDebate(plan)
  line = FakeSocket.latest
  line.open()
  await vi.advanceTimersByTimeAsync(10)
}

const asked = () => line.sent.findLast(({ command }) => command === 'START')!
let events = 0
function tell(eventType: string, payload?: unknown) {
  const { requestId, memoryId } = asked()
  line.receive({ protocolVersion: 2, eventId: `${++events}-0`, eventType, turnId: requestId, requestId, memoryId, payload })
}

/** A side speaks, and the next one is asked. */
async function say(text: string) {
  for (const [type, payload] of [['TURN_STARTED'], ['OUTPUT', text], ['END']] as const) tell(type, payload)
  await vi.advanceTimersByTimeAsync(1600)
}

test('the sides answer each other until the opposition agrees', async () => {
  await begin('方案')
  const { memoryId: opposition } = asked()
  expect(asked()).toMatchObject({ type: 'aidebateopposition', userMessage: '1', report: '方案' })
  // The user's own talk takes no channel away from the debate.
  getAgentChatSocket('7')
  await say('## 反对\n- 亏损 -5%')
  expect(asked()).toMatchObject({ type: 'aidebate', userMessage: '反对\n亏损 -5%' })
  expect(asked().memoryId).not.toBe(opposition)
  await say('可以分期')
  expect(asked()).toMatchObject({ memoryId: opposition, userMessage: '可以分期' })
  await say('你说得对。')
  const { debate } = debateSessionStore
  expect(debate).toMatchObject({ end: 'agreement', round: 2, messages: [{}, {}, { isTyping: false }] })
  const take = (data: string, id: string) => Object.values(DECISION_DEBATE_PUSHES)[0]!({ data } as never, createConversation(id))
  for (const plan of ['上一场的方案', '新方案', '新方案']) take(plan, debate!.memoryId)
  take('别处的方案', 'other')
  expect(debate!.messages.slice(3)).toMatchObject([{ content: '方案' }, { content: '新方案' }])
})

test('a side that breaks off twice is passed over, and its words are no argument; when both do, the debate is over', async () => {
  await begin('方案')
  const breakOffTwice = async () => {
    for (let i = 0; i < 2; i++) {
      tell('TURN_STARTED')
      tell('OUTPUT', '半句')
      tell('ERROR_PROTOCOL', { message: '中断' })
      await vi.advanceTimersByTimeAsync(10)
    }
  }
  await breakOffTwice()
  expect(debateSessionStore.debate!.messages).toMatchObject([{ isFailed: true, isTyping: false }])
  await vi.advanceTimersByTimeAsync(1600)
  expect(asked()).toMatchObject({ type: 'aidebate', userMessage: '方案' })
  await breakOffTwice()
  expect(debateSessionStore.debate).toMatchObject({ end: 'failure', round: 1 })
})

test('a debate whose line stays dead is over after the first side that nobody hears', async () => {
  await begin('方案')
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await vi.advanceTimersByTimeAsync(125_000)
  online.mockRestore()
  expect(debateSessionStore.debate).toMatchObject({
    end: 'failure',
    reason: expect.stringContaining('网络'),
    messages: [{ isFailed: true }],
  })
})

test('a debate that never agrees ends after ten rounds, and one that is ended says no more', async () => {
  await begin('甲')
  for (let turn = 0; turn < 20; turn++) await say('继续')
  expect(debateSessionStore.debate).toMatchObject({ end: 'limit', round: 10 })
  expect(debateSessionStore.debate!.messages).toHaveLength(20)
  expect(line.isOpen()).toBe(false)

  await begin('乙')
  const { debate } = debateSessionStore
  endDebate()
  await vi.advanceTimersByTimeAsync(5000)
  expect(debate!.messages).toHaveLength(1)
  expect(line.isOpen()).toBe(false)
  expect(debateSessionStore.debate).toBeUndefined()
})

test('what was said before the session ran out stays for its user alone', async () => {
  await begin('方案')
  await say('反对')
  clearSessionState()
  await vi.advanceTimersByTimeAsync(5000)
  saveLoginTokens({ satoken: 'token', clientAccountId: 7 })
  expect(debateSessionStore.debate).toMatchObject({ end: 'failure', messages: [{ content: '反对' }, { isFailed: true }] })
  expect(line.isOpen()).toBe(false)
  saveLoginTokens({ satoken: 'token', clientAccountId: 9 })
  expect(debateSessionStore.debate).toBeUndefined()
})

test.each([
  ['好的，我没有什么问题了', true],
  ['补充得很好，你说得对，就这样做。', true],
  ['我觉得非常有道理', true],
  ['你说的对', false],
  ['我觉得这样做没有道理', false],
  ['我不认为你说得对', false],
  ['', false],
])('“%s” is agreement: %s', (text, isAgreement) => expect(isAgreementReply(text)).toBe(isAgreement))
