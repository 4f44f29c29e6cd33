import { beforeEach, expect, test, vi } from 'vitest'
import { appEvents } from '@/core/events'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { blockBetween, ensureChatRelation } from '@/im/relations'
import { imService } from '@/im/service'
import { relationIn } from './conversationList'
import { lettersTo, post } from './outbox'
import { ownUnsent } from './unsent'

const message = { ID: '5-a', from: 'me', time: 5, type: 'TIMTextElem', payload: { text: '在吗' } }
vi.mock('@/im/login', () => ({ ensureImLogin: vi.fn(), renewImLogin: vi.fn() }))
vi.mock('@/im/relations', () => ({ blockBetween: vi.fn(), ensureChatRelation: vi.fn(), BLOCK_TEXTS: {} }))
vi.mock('@/im/service', () => ({ imService: { isReady: true, sendTextMessage: vi.fn(async () => ({ data: { message } })) } }))
vi.mock('./conversationList', () => ({ relationIn: vi.fn(() => 0) }))

const to = { userID: 'chen', conversationID: 'C2Cchen', isGroup: false }
const letter = (time: number) => ({
  to,
  shown: { id: '5-a', time, type: 'text', content: '在吗', isSelf: true, sender: { id: 'me', name: '', avatar: '' } } as const,
})

function signIn(clientAccountId: number) {
  clearSessionState()
  saveLoginTokens({ clientAccountId, satoken: `token of ${clientAccountId}` })
}
beforeEach(() => {
  vi.clearAllMocks()
  signIn(1)
})

test('whoever comes back while a message is on its way sends it once', async () => {
  let answer!: (block: undefined) => void
  vi.mocked(blockBetween).mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
  const delivery = post(letter(Date.now()))
  await vi.waitFor(() => expect(blockBetween).toHaveBeenCalled())
  signIn(1)
  answer(undefined)
  await delivery
  await vi.waitFor(() => expect(lettersTo(to)).toEqual([]))
  expect(imService.sendTextMessage).toHaveBeenCalledOnce()
})

test('a message goes out in nobody else’s name, and when its writer is back as the same one', async () => {
  let answer!: (block: undefined) => void
  vi.mocked(blockBetween).mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
  const delivery = post(letter(Date.now()))
  await vi.waitFor(() => expect(blockBetween).toHaveBeenCalled())
  signIn(2)
  ownUnsent('drafts', {}).value = { [to.conversationID]: '写了一半' }
  answer(undefined)
  await delivery
  expect(lettersTo(to)).toEqual([])
  expect(imService.sendTextMessage).not.toHaveBeenCalled()

  signIn(1)
  await vi.waitFor(() => expect(lettersTo(to)).toEqual([]))
  expect(vi.mocked(imService.sendTextMessage).mock.calls).toEqual([['chen', 'C2C', '在吗', '5-a']])
})

test('what was written long ago waits for a word of its writer, and goes with its conversation', () => {
  void post(letter(Date.now() - 25 * 3_600_000))
  signIn(1)
  expect(lettersTo(to).map(({ shown }) => shown.status)).toEqual(['failed'])
  appEvents.emit('im-conversation-removed', { conversationID: to.conversationID })
  expect(lettersTo(to)).toEqual([])
})

test('a talk about a job is not told anew as one between strangers', async () => {
  await post(letter(Date.now()))
  expect(ensureChatRelation).toHaveBeenCalledOnce()
  vi.mocked(relationIn).mockReturnValueOnce(1)
  await post(letter(Date.now()))
  expect(ensureChatRelation).toHaveBeenCalledOnce()
})
