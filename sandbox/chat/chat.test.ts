import { EventEmitter } from 'node:events'
import { beforeEach, expect, test, vi } from 'vitest'
import type { WebSocket } from 'ws'
import { LOCAL_APP_ID } from '@/im/sdk'
import { createImService } from '@/im/service'
import type { Socket, SocketOptions } from '@/platform/socket'
import { createAccount } from '../world'
import { groups, memberOf } from './members'
import { personNamed } from '../people'
import { answerPhone, mishaps } from './phones'
import './replies'
import { talkOf } from './talks'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(async () => ({})), httpPost: vi.fn(async () => ({})) }))

/** A line between the app and the sandbox, without a network. */
function connect({ onOpen, onMessage, onClose }: SocketOptions): Socket {
  let isOpen = true
  const far = new EventEmitter()
  const end = () => {
    if (!isOpen) return
    isOpen = false
    far.emit('close')
    onClose?.(1006, '')
  }
  answerPhone(
    Object.assign(far, { send: (text: string) => void (isOpen && onMessage?.(text)), terminate: end }) as unknown as WebSocket,
  )
  setTimeout(() => onOpen?.())
  const send = (text: string | ArrayBuffer) => isOpen && !!setTimeout(() => far.emit('message', text))
  return { send, close: end, isOpen: () => isOpen, bufferedAmount: () => 0 }
}
vi.mock('@/platform/socket', () => ({ openSocket: (options: SocketOptions) => connect(options) }))

let number = 18800000000
async function signIn() {
  const member = memberOf(createAccount(String(++number)))
  const service = createImService()
  await service.init(LOCAL_APP_ID)
  await service.login(member.id, member.signature)
  const heard: string[] = []
  service.addEventListener('messageReceived', messages => heard.push(...messages.map(({ payload }) => String(payload.text))))
  return { member, service, heard, id: member.id, talk: `C2C${member.id}` }
}

let lin: Awaited<ReturnType<typeof signIn>>
let chen: typeof lin
beforeEach(async () => void ([lin, chen] = [await signIn(), await signIn()]))

test('two people write to each other, recall and read', async () => {
  const { data } = await lin.service.sendTextMessage(chen.id, 'C2C', '在吗')
  await lin.service.sendTextMessage(chen.id, 'C2C', '发错了')
  expect([chen.heard, lin.heard]).toEqual([['在吗', '发错了'], []])
  expect(await chen.service.getTotalUnreadMessageCount()).toMatchObject({ data: 2 })

  const recalled = vi.fn()
  chen.service.addEventListener('messageRevoked', recalled)
  await lin.service.revokeMessage(data.message)
  expect(recalled).toHaveBeenCalledWith([expect.objectContaining({ ID: data.message.ID, conversationID: lin.talk })])
  await expect(lin.service.revokeMessage(data.message)).rejects.toThrow('已被撤回')
  expect((await chen.service.getMessageList(lin.talk)).messageList).toMatchObject([{ flow: 'in', payload: { text: '发错了' } }])

  await chen.service.markConversationAsRead(lin.talk)
  expect(await chen.service.getTotalUnreadMessageCount()).toMatchObject({ data: 0 })
})

test('what was written while the line was down arrives once when it is back', async () => {
  mishaps.drop!(chen.member)
  expect(chen.service.isReady).toBe(false)
  await expect(chen.service.sendTextMessage(lin.id, 'C2C', '等一下')).rejects.toThrow('网络异常')
  await lin.service.sendTextMessage(chen.id, 'C2C', '好的')
  await chen.service.login(chen.id, chen.member.signature)
  await vi.waitFor(() => expect(chen.heard).toEqual(['好的']))
  await lin.service.sendTextMessage(chen.id, 'C2C', '听到了吗')
  expect(chen.heard).toEqual(['好的', '听到了吗'])
})

test('a long talk comes page by page', async () => {
  for (let i = 1; i <= 20; i++) await lin.service.sendTextMessage(chen.id, 'C2C', String(i))
  const newest = await chen.service.getMessageList(lin.talk)
  const older = await chen.service.getMessageList(lin.talk, newest.nextReqMessageID)
  const texts = [...older.messageList, ...newest.messageList].map(({ payload }) => Number(payload.text))
  expect(texts).toEqual(Array.from({ length: 20 }, (_, i) => i + 1))
  expect([newest.isCompleted, older.isCompleted]).toEqual([false, true])
})

test('a request makes friends, a block keeps people apart', async () => {
  await lin.service.addFriend({ userID: chen.id })
  expect(await chen.service.getFriendApplicationList()).toMatchObject([{ userID: lin.id }])
  const action = chen.service.getTypes().SNS_APPLICATION_AGREE_AND_ADD
  await chen.service.handleFriendApplication({ userID: lin.id, action })
  expect(await lin.service.getFriendList()).toMatchObject([{ id: chen.id }])
  await expect(lin.service.addFriend({ userID: chen.id })).rejects.toMatchObject({ code: 70514 })

  await chen.service.addToBlackList(lin.id)
  expect(await chen.service.checkBlackList(lin.id)).toBe(true)
  await expect(lin.service.sendTextMessage(chen.id, 'C2C', '在吗')).rejects.toThrow('黑名单')
  await expect(lin.service.sendTextMessage('nobody', 'C2C', '在吗')).rejects.toMatchObject({ code: 20001 })
})

test('deleting tells a conversation that is not there from one that is empty', async () => {
  await expect(lin.service.deleteConversation('C2Cnobody')).rejects.toMatchObject({ code: 25001 })
  groups.set('5', { id: '5', name: '', avatar: '', kind: 'Free', notice: '', members: new Map() })
  talkOf(lin.member, 'GROUP5')
  await expect(lin.service.deleteConversation('GROUP5')).rejects.toMatchObject({ code: 2500 })
})

test('a signature that has expired is refused, and made-up people answer by themselves', async () => {
  await lin.service.sendTextMessage(personNamed('周明远').id, 'C2C', '报价多少？')
  await vi.waitFor(() => expect(lin.heard).toEqual(['报价单我十分钟后发您。']), 3000)
  mishaps.expire!(lin.member)
  await expect(lin.service.sendTextMessage(chen.id, 'C2C', '在吗')).rejects.toMatchObject({ code: 20003 })
})
