/*
 * Drives the channel registry and the background-task channel end to end over fake sockets, with
 * the test playing the server. Signing in decides which account the channels belong to, and
 * signing in anew or clearing the session closes them. Pushes then run through the listeners into
 * the shared records, notices and app events, and the acknowledgements sent back are read from the
 * fake socket. Registry, records and session are module state, so each test starts from a cleared
 * session.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { appEvents } from '@/core/events'
import { executionRecords } from '@/core/executionRecords'
import { globalNotices } from '@/core/notices'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { storage } from '@/platform/storage'
import { agentCommonSockets } from './agentCommonSocket'
import { getAgentChatSocket, getAgentCommonSocket, getExecutionSocket } from './channels'
import { FakeSocket } from './fakeSocket'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))
const errors = vi.fn()
vi.stubGlobal('reportError', errors)

function signIn(clientAccountId: number): void {
  saveLoginTokens({ satoken: `token-${clientAccountId}`, clientAccountId })
}

// Clearing the session comes first, so that channels left by the previous test close; the list of
// sockets is emptied last and each test counts from zero.
beforeEach(() => {
  vi.useFakeTimers()
  clearSessionState()
  signIn(7)
  FakeSocket.all.length = 0
})

const open = () => [...agentCommonSockets.keys()]

test('one conversation has a push channel at a time, beside that of the background tasks', () => {
  getExecutionSocket()
  // An empty account falls back to the signed-in one, so this channel's key is `7_1` and the next
  // lookup finds it.
  const first = getAgentCommonSocket('', '1')
  expect(getAgentCommonSocket('7', '1')).toBe(first)
  getAgentCommonSocket('', '2')
  expect(open()).toEqual(['7_99', '7_2'])
})

test('each socket carries the token; no channel of an account outlives its session', () => {
  getExecutionSocket()
  const chat = getAgentChatSocket('7')
  chat.connect()
  // `FakeSocket.all` has the latest first, so the chat socket stands before the task channel that
  // was opened earlier.
  expect(FakeSocket.all.map(({ options }) => [options.url, options.headers?.satoken])).toEqual([
    ['/sandbox/ws/agent/chat/7', 'token-7'],
    ['/sandbox/ws/agent/common/7/99', 'token-7'],
  ])
  signIn(8)
  expect([open(), FakeSocket.all.some(socket => socket.isOpen())]).toEqual([[], false])
  // A chat channel still held from account 7 must not open a socket under account 8, so the count
  // stays at two.
  chat.connect()
  expect(FakeSocket.all).toHaveLength(2)
  getExecutionSocket()
  expect(open()).toEqual(['8_99'])
  clearSessionState()
  expect([open(), getExecutionSocket()]).toEqual([[], undefined])
})

test('the task channel rests after a normal close until it is asked for again', () => {
  getExecutionSocket()
  FakeSocket.latest.open()
  FakeSocket.latest.end(1000)
  // The first call opens a second socket; the next finds the channel active and opens none.
  getExecutionSocket()
  getExecutionSocket()
  expect(FakeSocket.all).toHaveLength(2)
})

test('pushes keep the records and notices of the tasks, and none of them holds up the next', async () => {
  const updates: unknown[] = []
  const stop = appEvents.on('globalExecutionUpdate', ({ id, type, kind }) => updates.push([id, type, kind]))
  getExecutionSocket()
  FakeSocket.latest.open()
  let eventId = 0
  const push = async (type: number, data: unknown, notificationTargets = ['GLOBAL_NOTICE']) => {
    FakeSocket.latest.receive({ protocolVersion: 2, eventId: `1-${++eventId}`, type, data, notificationTargets })
    // Lets pending promises settle, so that one push is dealt with before the next arrives.
    await vi.advanceTimersByTimeAsync(0)
  }

  await push(16, { id: 5, name: '海报', type: 1, memoryId: 'm' })
  await push(15, { id: '5', progress: 40, name: ' ' })
  // Without `data` the frame itself is the record; its type 15 is blanked, so the task keeps type
  // 1.
  FakeSocket.latest.receive({ type: 15, id: 5, status: 0 })
  expect(executionRecords.value).toMatchObject([{ id: '5', name: '海报', progress: '40', status: 0, type: '1', memoryId: 'm' }])
  // Progress for an id without a record creates none, so 6 is missing below, yet its update event
  // still goes out.
  await push(15, { id: 6, status: 3, name: '方案' }, ['SMS'])
  await push(15, { id: 5, status: 1, fileUrl: 'a.png' })
  await push(17, { id: 7, status: 3, type: 4, name: '报告' })
  await push(17, undefined)
  await push(18, ['nobody listens'])
  // With a `questions` array this is no record; the same type without one is, so 9 is kept and 8
  // is not.
  await push(11, { id: 8, questions: [] })
  await push(11, { id: 9 })

  expect(executionRecords.value.map(({ id, type, progress }) => [id, type, progress])).toEqual([
    ['9', undefined, '0'],
    ['7', '4', '0'],
    ['5', '1', '100'],
  ])
  // Record 9 has no notice because plain records are stored with `announces: false`.
  expect(globalNotices.value.map(({ id, name, status }) => [id, name, status])).toEqual([
    ['7', '报告', 3],
    ['5', '海报', 1],
  ])
  // Type 16 emits nothing; the slice leaves out the later event of the end frame that had no data.
  expect(updates.slice(0, 5)).toEqual([
    ['5', 15, undefined],
    [5, 15, undefined],
    [6, 15, undefined],
    [5, 15, undefined],
    [7, 17, 4],
  ])
  expect(FakeSocket.latest.sent.at(-1)).toMatchObject({ command: 'ACK', lastAckEventId: `1-${eventId}` })

  // Storing notices now fails. The error is reported once, and the push is acknowledged all the
  // same.
  const full = vi.spyOn(storage, 'set').mockImplementation(key => !key.startsWith('agent_global_notice'))
  await push(15, { id: 5, status: 3 })
  full.mockRestore()
  expect(errors).toHaveBeenCalledOnce()
  expect(FakeSocket.latest.sent.at(-1)).toMatchObject({ lastAckEventId: `1-${eventId}` })
  stop()
})
