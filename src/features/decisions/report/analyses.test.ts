import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { adjustDecisionAnalysis, selectDecisionVersion, stopDecisionAnalysis } from '@/api/decisions'
import { createConversation } from '@/features/conversation/conversation'
import { answerTextOf } from '@/features/conversation/messageText'
import { fetchStored } from '@/features/conversation/stored/fetchStored'
import type { Message } from '@/features/conversation/types'
import { ORDER_PUSHES } from '@/features/generation/orders'
import { confirm, shownOverlay, shownToast } from '@/platform/feedback'
import { analysesIn, ANALYSIS_RECORDS, analysisPushes } from './analyses'
import { followAnalyses, recalculateAnalysis } from './recalculation'

vi.mock('@/api/decisions', () => ({
  adjustDecisionAnalysis: vi.fn(async () => undefined),
  selectDecisionVersion: vi.fn(async () => undefined),
  stopDecisionAnalysis: vi.fn(async () => undefined),
}))

vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), confirm: vi.fn() }))
vi.mock('@/features/conversation/stored/fetchStored', () => ({ fetchStored: vi.fn() }))

const ids = { projectId: 'p', taskId: 't' }
const report = (version_id: string, rent: number) => ({
  version_id,
  status: 2,
  result: JSON.stringify({ report: { executive_summary: `租金 ${rent}` }, parameters: [{ name: 'rent', default: rent }] }),
})

let conversation = createConversation()
const onReport = vi.fn()
const push = (type: number, data: object) =>
  analysisPushes(onReport)[type]!({ type, data: { ...ids, ...data }, frame: {}, turn: conversation.lastTurn }, conversation)
const shown = () => analysesIn(conversation)[0]!
const stores = (...contents: object[]) => vi.mocked(fetchStored).mockResolvedValue({ memoryId: '7', contents } as never)

beforeEach(() => {
  vi.clearAllMocks()
  stores()
  conversation = createConversation()
  followAnalyses(conversation)
})
afterEach(() => vi.useRealTimers())

test('a plan takes the place of its offer, advances, and becomes the report', () => {
  ORDER_PUSHES[13]!({ type: 13, data: { bizType: 12 }, frame: {}, turn: conversation.lastTurn }, conversation)
  push(20, { planing: '["资料", " ", "比较"]' })
  expect(conversation.messages).toHaveLength(1)
  expect(shown()).toMatchObject({ steps: ['资料', '比较'], activeStep: 0 })
  expect([...conversation.activities]).toMatchObject([{ locks: true }])

  for (const [planing, step] of [
    ['比较', 1],
    ['资料', 1],
    ['别的', 1],
    ['分析完成', 2],
  ] as const) {
    push(21, { planing })
    expect(shown().activeStep).toBe(step)
  }
  expect(conversation.activities.size).toBe(0)

  const versions = [{ version_id: 'a', status: 1 }, report('b', 3), { version_id: 'c', status: 2, result: 'broken' }]
  for (let times = 0; times < 2; times++) push(22, { versions, selectVerdionId: 'b' })
  expect(shown()).toMatchObject({ steps: [], selected: 1, versions: [{ version_id: 'a' }, { version_id: 'b' }] })
  expect(onReport.mock.calls).toEqual([[0, true]])
  expect(answerTextOf(conversation.messages[0]!)).toBe('租金 3')
})

test('an offer that was left alone keeps its place when another question is analysed', () => {
  const offer = () => ORDER_PUSHES[13]({ type: 13, data: { bizType: 12 }, frame: {}, turn: conversation.lastTurn }, conversation)
  const kinds = () => conversation.messages.map(({ parts }) => parts[0]!.kind)
  offer()
  conversation.addTurn({ parts: [{ kind: 'text', text: '要不要搬家' }] })
  push(20, { planing: '资料' })
  expect(kinds()).toEqual(['order', 'text', 'analysis'])
  // Once it is paid for, its own report comes.
  const [{ parts }] = conversation.messages as [Message]
  if (parts[0]!.kind === 'order') parts[0]!.order.isPaid = true
  push(20, { planing: '资料', projectId: 'p2', taskId: 't2' })
  expect(kinds()).toEqual(['analysis', 'text', 'analysis'])
})

test('changed assumptions are computed once, and known ones not at all', async () => {
  push(22, { versions: [report('a', 3)] })
  await recalculateAnalysis(conversation, shown(), { rent: 3 })
  expect(shownToast.value?.text).toBe('当前已是该参数对应的版本')

  const waiting = recalculateAnalysis(conversation, shown(), { rent: 5 })
  expect(shownOverlay.value).toBeTruthy()
  push(23, { version_id: 'b', status: 0 })
  await waiting
  expect(shownOverlay.value).toBeUndefined()
  await recalculateAnalysis(conversation, shown(), { rent: 6 })
  expect(shownToast.value?.text).toBe('正在分析中，请稍候')

  push(23, report('b', 5))
  expect(shown()).toMatchObject({ selected: 1, versions: [{}, { version: 2, status: 2 }] })
  await recalculateAnalysis(conversation, shown(), { rent: 3 })
  expect(shown().selected).toBe(0)
  expect(adjustDecisionAnalysis).toHaveBeenCalledTimes(1)
  expect(selectDecisionVersion).toHaveBeenLastCalledWith({ ...ids, versionId: 'a' })
})

test('the wait ends when the request fails, the user gives up, or nothing comes for long', async () => {
  vi.useFakeTimers()
  push(22, { versions: [report('a', 3)] })
  vi.mocked(adjustDecisionAnalysis).mockRejectedValueOnce({})
  await recalculateAnalysis(conversation, shown(), { rent: 5 })
  expect(shownToast.value?.text).toBe('操作失败，请重试')
  const given = recalculateAnalysis(conversation, shown(), { rent: 5 })
  await vi.advanceTimersByTimeAsync(15_000)
  shownOverlay.value!.stop!()
  await given
  const late = recalculateAnalysis(conversation, shown(), { rent: 5 })
  await vi.advanceTimersByTimeAsync(180_000)
  await late
  expect(shownToast.value?.text).toBe('等待计算结果超时，请重试')
  expect(shownOverlay.value).toBeUndefined()
  // The first request may still be on its way.
  expect(adjustDecisionAnalysis).toHaveBeenCalledTimes(2)
})

test('stopping forgets a plan, but never a finished report', async () => {
  const stop = async () => {
    for (const activity of conversation.activities) activity.stop!()
    await vi.waitFor(() => expect(conversation.activities.size).toBe(0))
  }
  push(22, { versions: [report('a', 3)] })
  push(23, { version_id: 'b', status: 0 })
  await stop()
  expect(shown()).toMatchObject({ selected: 0, versions: [{ status: 2 }, { status: 1 }] })
  expect(stopDecisionAnalysis).not.toHaveBeenCalled()
  onReport.mockClear()
  push(23, report('b', 5))
  expect(shown()).toMatchObject({ selected: 0, versions: [{ status: 2 }, { status: 2 }] })
  expect(onReport).not.toHaveBeenCalled()

  push(20, { projectId: 'q', taskId: 'u', planning: ['资料'] })
  const press = async (failure: object, word: string) => {
    vi.mocked(stopDecisionAnalysis).mockRejectedValueOnce(failure)
    for (const activity of conversation.activities) activity.stop!()
    await vi.waitFor(() => expect(shownToast.value?.text).toBe(word))
  }
  await press({ code: 500, msg: '系统繁忙' }, '系统繁忙')
  expect(conversation.activities.size).toBe(1)
  await press({}, '停止失败')
  // The server had taken the lost request.
  await press({ code: 500, msg: '分析项目不存在' }, '已停止决策分析')
  expect(conversation.activities.size).toBe(0)
  expect(stopDecisionAnalysis).toHaveBeenCalledWith('q')
  expect(conversation.messages.at(-1)?.parts).toEqual([{ kind: 'notice', text: '已停止决策分析' }])
})

test('stopping a failed version that is made again keeps it', async () => {
  push(22, { versions: [{ version_id: 'a', status: 1 }] })
  push(23, { version_id: 'a', status: 0 })
  for (const activity of conversation.activities) activity.stop!()
  await vi.waitFor(() => expect(shown()).toMatchObject({ versions: [{ status: 1 }] }))
  expect(stopDecisionAnalysis).not.toHaveBeenCalled()
})

test('a report that was finished unheard is shown in place of being stopped, and one that was paid for is asked about', async () => {
  const press = async () => {
    for (const activity of conversation.activities) activity.stop!()
    await new Promise(resolve => setTimeout(resolve))
  }
  const order = { type: 13, role: 'AI', data: JSON.stringify({ bizType: '12', price: 600 }) }
  const stored = (version: object) => ({ type: 22, role: 'AI', data: JSON.stringify({ ...ids, versions: [version] }) })
  push(20, { planning: ['资料'] })
  vi.mocked(fetchStored).mockRejectedValueOnce(new Error())
  await press()
  expect(shownToast.value?.text).toBe('停止失败')

  stores(order, stored({ version_id: 'a', status: 0 }))
  await press()
  expect(confirm).toHaveBeenCalledOnce()

  stores(order, stored(report('a', 3)))
  await press()
  expect(shown()).toMatchObject({ steps: [], versions: [{ version_id: 'a', status: 2 }] })
  expect([conversation.activities.size, vi.mocked(stopDecisionAnalysis).mock.calls]).toEqual([0, []])

  // What was paid for an earlier one is no matter of the next.
  push(20, { projectId: 'q', taskId: 'u', planning: ['资料'] })
  await press()
  expect(stopDecisionAnalysis).toHaveBeenCalledWith('q')
  expect(confirm).toHaveBeenCalledOnce()
})

test.each([
  [
    { ...report('a', 3), ...ids },
    { projectId: 'p', versions: [{ version_id: 'a' }], steps: [] },
  ],
  [{ versions: [report('a', 3), report('b', 4)], selectVersionId: 'b' }, { selected: 1 }],
  [
    { versions: [{ status: 0 }], planning: ['资料', '比较方案'], currentPlanning: '比较' },
    { activeStep: 1, versions: [] },
  ],
  [{ versions: [] }, undefined],
])('the stored analysis %j comes back', (data, analysis) =>
  expect(ANALYSIS_RECORDS[22]!({ type: 22, data: JSON.stringify(data) }, 0, [])).toMatchObject(
    analysis ? [{ kind: 'analysis', analysis }] : [],
  ),
)
