import { expect, test, vi } from 'vitest'
import { keepFile } from '@/platform/files'
import { newMessageId, type ChatSdk, type ImMessage } from './sdk'
import { WebChatSdk } from './webSdk'

const chat = vi.hoisted(() => ({
  registerPlugin: vi.fn(),
  on: vi.fn(),
  createTextMessage: vi.fn(async (question: object) => ({ ...question, ID: 'words' })),
  createAudioMessage: vi.fn(async (question: object) => ({ ...question, ID: 'voice' })),
  sendMessage: vi.fn(async (message: object) => ({ code: 0, data: { message } })),
  resendMessage: vi.fn(async (message: object) => ({ code: 0, data: { message } })),
  getMessageList: vi.fn(),
  getConversationList: async () => ({ code: 0, data: { conversationList: [{ conversationID: '@TIM#SYSTEM' }] } }),
  getBlacklist: async () => ({ code: 0, data: ['chen'] }),
}))
vi.mock('tim-upload-plugin', () => ({ default: {} }))
vi.mock('@tencentcloud/chat', () => ({
  default: {
    create: () => chat,
    TYPES: { MSG_GRP_TIP: 'tip', CONV_SYSTEM: '@TIM#SYSTEM' },
    EVENT: { MESSAGE_RECEIVED: 'received' },
  },
}))

const sdk: ChatSdk = WebChatSdk.create({ SDKAppID: 1400 })
const to = { ID: newMessageId(), to: 'chen', conversationType: 'C2C' }

test('a message that did not get through is sent again as the same one', async () => {
  chat.sendMessage.mockRejectedValueOnce({ code: 2800 })
  const send = (ID: string) => sdk.sendMessage(sdk.createTextMessage({ ...to, ID, payload: { text: '你好' } }))
  await expect(send(to.ID)).rejects.toMatchObject({ code: 2800 })
  expect((await send(to.ID)).data.message.ID).toBe('words')
  expect(chat.createTextMessage).toHaveBeenCalledOnce()
  expect(chat.resendMessage).toHaveBeenCalledOnce()

  // The app was closed before it heard the answer.
  chat.getMessageList.mockResolvedValue({ data: { messageList: [{ ID: 'arrived', cloudCustomData: '5-a' }] } })
  expect((await send('5-a')).data.message.ID).toBe('arrived')
  expect((await send('5-b')).data.message.ID).toBe('words')
})

test('a voice message goes out as a file that knows its length', async () => {
  const { path } = keepFile(new Blob(['sound'], { type: 'audio/wav' }), 'voice.wav')
  const file = { tempFilePath: path, duration: 1500, fileSize: 5 }
  const { data } = await sdk.sendMessage(sdk.createAudioMessage({ ...to, ID: newMessageId(), payload: { file, duration: 2 } }))
  const sent = data.message.payload.file as File & { duration: number }
  expect([sent instanceof File, sent.size, sent.duration]).toEqual([true, 5, 1500])
})

test('changes in a group and blocked people are told as the app expects', async () => {
  const heard = vi.fn()
  sdk.on(WebChatSdk.EVENT.GROUP_PROFILE_UPDATED!, heard)
  const [event, tell] = chat.on.mock.lastCall as [string, (event: { data: Partial<ImMessage>[] }) => void]
  tell({ data: [{ type: 'tip', to: '77' }, { type: 'TIMTextElem' }] })
  expect([event, heard.mock.calls]).toEqual(['received', [[{ data: { groupID: '77' } }]]])
  expect((await sdk.getBlackList()).data).toEqual([{ userID: 'chen' }])
})

test('what the service says in its own conversation is no message', async () => {
  const heard = vi.fn()
  sdk.on(WebChatSdk.EVENT.MESSAGE_RECEIVED!, heard)
  const [, tell] = chat.on.mock.lastCall as [string, (event: { data: Partial<ImMessage>[] }) => void]
  const message = { conversationID: 'C2Cchen' }
  tell({ data: [{ conversationID: '@TIM#SYSTEM' }, message] })
  expect(heard).toHaveBeenCalledWith({ data: [message] })
  expect((await sdk.getConversationList()).data.conversationList).toEqual([])
})
