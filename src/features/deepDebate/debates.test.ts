import { beforeEach, expect, test, vi } from 'vitest'
import { cancelDeepDebate, createDeepDebate } from '@/api/deepDebate'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { createConversation } from '@/features/conversation/conversation'
import { fetchStored } from '@/features/conversation/stored/fetchStored'
import { rebuildMessagesFromHistory } from '@/features/conversation/stored/storedMessages'
import { keptTurns } from '@/features/conversation/stored/keptTurns'
import { startTurn } from '@/features/conversation/turn'
import { parseUserMessage } from '@/features/conversation/userMessage'
import { storage } from '@/platform/storage'
import { FakeSocket } from '@/realtime/fakeSocket'
import { DEEP_DEBATE_RECORDS, debateQuestion, resumeDebatesOf, retryDebate } from './inConversation'
import { debateProgress } from './steps'
import { debateTopicRefusal } from './topic'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))
vi.mock('@/api/deepDebate', () => ({ createDeepDebate: vi.fn(), cancelDeepDebate: vi.fn(async () => ({})) }))
vi.mock('@/features/conversation/stored/fetchStored', () => ({ fetchStored: vi.fn(async () => ({ contents: [] })) }))

const signIn = (clientAccountId = 7) => saveLoginTokens({ satoken: 'token', clientAccountId })
/** Nothing is left in the memory of the phone once somebody else has used it. */
function restart() {
  signIn(8)
  signIn()
}
beforeEach(() => {
  vi.useFakeTimers()
  restart()
  vi.clearAllMocks()
})
const settle = () => vi.advanceTimersByTimeAsync(10)

let answerCreate: (taskId: string) => void

async function debate(id: string) {
  const conversation = createConversation(id)
  vi.mocked(createDeepDebate).mockImplementationOnce(
    () => new Promise(resolve => (answerCreate = taskId => resolve({ taskId, planning: [] }))),
  )
  const message = startTurn(conversation, { text: '投不投？' }, { answer: debateQuestion })
  const card = message.parts[0]!
  if (card.kind !== 'deepDebate') throw new Error('No debate has begun')
  FakeSocket.latest.open()
  await settle()
  return { conversation, message, card: card.debate }
}

const tell = (memoryId: string, taskId: string, more: object, type = 61) =>
  FakeSocket.latest.receive({ type, data: { memoryId, taskId, ...more } })
const verdict = (passed: number) => ({
  phase: 'verify_result',
  extras: { round_num: 2, passed_so_far: passed, num_verifiers: 5 },
})

test('a debate takes its own news once, and leaves its report under its card', async () => {
  const { conversation, message, card } = await debate('a')
  tell('a', 't1', { phase: 'initial_proposal', llmMessage: '方案' })
  answerCreate('t1')
  await settle()
  for (let i = 0; i < 2; i++) tell('a', 't1', verdict(3))
  tell('a', 'other', verdict(5))
  tell('b', 't1', verdict(5))
  expect(card.steps).toHaveLength(2)
  expect(debateProgress(card.steps)).toMatchObject({ round: 2, passed: 3, target: 5 })
  expect(conversation.activities.size).toBe(1)

  tell('a', 't1', { text: '可以投', roundsCompleted: 2 }, 62)
  expect(message.parts).toMatchObject([{ kind: 'deepDebate' }, { kind: 'debateReport', rounds: 2 }, { resultContent: '可以投' }])
  expect(conversation.activities.size).toBe(0)
  expect(FakeSocket.latest.isOpen()).toBe(false)
})

test('who stops a debate before the server has named it stops it all the same', async () => {
  const { conversation, card } = await debate('a')
  for (const { stop } of conversation.activities) expect(stop!()).toBe(false)
  expect(cancelDeepDebate).not.toHaveBeenCalled()
  answerCreate('t2')
  await settle()
  expect(cancelDeepDebate).toHaveBeenCalledWith('t2')
  FakeSocket.latest.receive({ type: 63, data: { errorMessage: 'Cancelled' } })
  expect(card.status).toBe('cancelled')
})

test('a question that nobody has taken is kept for another debate, with all that belongs to it', async () => {
  const conversation = createConversation('a')
  const text = '这份合同能不能签,https://a.example/合同.pdf'
  const sent = { text, prompt: { type: 'longConversationDefault' as const }, isDebated: true }
  conversation.addTurn({ parts: [{ kind: 'text', text: '这份合同能不能签' }], sent })
  vi.mocked(createDeepDebate).mockRejectedValueOnce({ code: 500, msg: '稍后再试' })
  const message = startTurn(conversation, { text, draft: parseUserMessage(text), isDebated: true }, { debate: debateQuestion })
  FakeSocket.latest.open()
  await settle()
  expect(createDeepDebate).toHaveBeenCalledWith('7', 'a', text)
  const [card] = message.parts
  if (card?.kind !== 'deepDebate') throw new Error('No debate was tried')
  expect(card.debate).toMatchObject({ status: 'create_failed', topic: '这份合同能不能签' })
  expect(keptTurns()).toMatchObject([{ state: 'unsent', parts: [{ text: '这份合同能不能签' }], asked: sent }])

  vi.mocked(createDeepDebate).mockResolvedValueOnce({ taskId: 't6', planning: [] })
  retryDebate(card.debate, message, conversation)
  await settle()
  FakeSocket.latest.open()
  await settle()
  expect(createDeepDebate).toHaveBeenLastCalledWith('7', 'a', text)
  expect(keptTurns()).toEqual([])
})

test('a debate goes on when only the answer to its beginning was lost; one that nobody hears has failed', async () => {
  for (const isHeard of [true, false]) {
    const conversation = createConversation('a')
    vi.mocked(createDeepDebate).mockRejectedValueOnce(new TypeError('offline'))
    const { parts } = startTurn(conversation, { text: '投不投？' }, { answer: debateQuestion })
    FakeSocket.latest.open()
    await settle()
    if (isHeard) tell('a', 't7', verdict(1))
    await vi.advanceTimersByTimeAsync(20_000)
    expect(parts).toMatchObject([{ debate: isHeard ? { status: 'running', taskId: 't7' } : { status: 'create_failed' } }])
    if (isHeard) tell('a', 't7', {}, 63)
  }
})

test('who stops a debate while there is no line ends it at once', async () => {
  const conversation = createConversation('a')
  const { parts } = startTurn(conversation, { text: '投不投？' }, { answer: debateQuestion })
  for (const { stop } of conversation.activities) stop!()
  expect(parts).toMatchObject([{ debate: { status: 'cancelled' } }])
  FakeSocket.latest.open()
  await settle()
  expect(createDeepDebate).not.toHaveBeenCalled()
})

test('a debate that ends while the line is down is found in the stored conversation, also after a restart', async () => {
  const { card } = await debate('a')
  answerCreate('t3')
  await settle()
  FakeSocket.latest.end()
  const debateTranscripts = { taskId: 't3', frames: [{ type: 61, data: { taskId: 't3', llmMessage: '没听到的话' } }] }
  const record = { type: 5, data: JSON.stringify({ taskId: 't3', text: '结论', rounds: 3 }), debateTranscripts }
  vi.mocked(fetchStored).mockResolvedValue({ memoryId: 'a', contents: [record] })
  const kept = storage.get('deepDebateContexts')
  await vi.advanceTimersByTimeAsync(1500)
  FakeSocket.latest.open()
  await settle()
  expect(card).toMatchObject({ status: 'success', steps: [{ text: '没听到的话' }, { outcome: 'success' }] })

  restart()
  storage.set('deepDebateContexts', kept)
  const reopened = createConversation('a')
  await resumeDebatesOf(reopened)
  expect(reopened.activities.size).toBe(1)
  FakeSocket.latest.open()
  await settle()
  expect(reopened.messages[0]!.parts).toMatchObject([{}, { rounds: 3 }, { resultContent: '结论' }])
})

test('a debate whose user had to sign in again comes to its end', async () => {
  const { card } = await debate('a')
  answerCreate('t8')
  await settle()
  clearSessionState()
  signIn()
  FakeSocket.latest.open()
  tell('a', 't8', { text: '可以投' }, 62)
  expect(card.status).toBe('success')
})

test('a debate that has failed stands under its question after a restart', async () => {
  storage.set('deepDebateContexts', [{ taskId: 't5', memoryId: 'a', topic: '投不投？', status: 'cancelled' }])
  const [question, later] = ['投不投？', '那就先等等'].map(text => ({
    role: 'user' as const,
    parts: [{ kind: 'text' as const, text }],
  }))
  const reopened = createConversation('a', [question!, later!])
  await resumeDebatesOf(reopened)
  expect(reopened.messages[1]!.parts).toMatchObject([{ debate: { status: 'cancelled' } }])
  expect(reopened.activities.size).toBe(0)
})

test('the history gives back the card with its frames, and the report', () => {
  const frames = [{ type: 61, data: verdict(5) }]
  const records = [
    { role: 'USER', content: '投不投？' },
    { role: 'AI', content: '深度研究完成' },
    {
      role: 'AI',
      type: 5,
      data: { taskId: 't4', text: '结论', rounds: 2 },
      debateTranscripts: JSON.stringify({ taskId: 't4', frames }),
    },
  ]
  const [, answer, ...others] = rebuildMessagesFromHistory(records, DEEP_DEBATE_RECORDS)
  expect(others).toEqual([])
  expect(answer!.parts).toMatchObject([{ debate: { taskId: 't4', topic: '投不投？', steps: [{ passed: 5 }, {}] } }, {}, {}])
})

test.each([
  ['🎉', '请输入有效文字，不能仅为表情'],
  ['？？', '请输入有效文字，不能仅为符号'],
  ['a', undefined],
  ['', undefined],
])('the topic %j is answered with %s', (topic, refusal) => expect(debateTopicRefusal(topic)).toBe(refusal))
