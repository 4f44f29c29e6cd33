/*
 * Puts an SDK that lives in memory in the place of `./webSdk`, with empty answers and events that
 * the test sets off. The mock is registered once, and `fakeSdk` swaps the `create` behind it, so
 * the service gets the SDK that was built last. One flag says whether somebody is signed in;
 * `login`, `logout`, `breakOff` and `create` change it.
 */
import { vi } from 'vitest'
import type { ChatSdk, ImMessage, MessageDraft, SdkEvent } from './sdk'
import { ChatSdkStandIn } from './standIn'

const { TYPES, EVENT } = ChatSdkStandIn
const done = async () => ({ code: 0, data: {} })

const message = (type: string) => (draft: MessageDraft) => ({ ...draft, type, flow: 'out', from: 'me' }) as unknown as ImMessage

/**
 * vitest lifts `vi.mock` above the imports, so the object that its factory reaches for is hoisted
 * with it.
 */
const current = vi.hoisted(() => ({ create: () => ({}) as ChatSdk }))
vi.mock('./webSdk', () => ({ WebChatSdk: { create: () => current.create(), TYPES, EVENT } }))

/** For tests: the chat service's SDK, in place of which the test answers and tells of events. */
export function fakeSdk() {
  const handlers = new Map<string, Set<(event: { data?: unknown }) => void>>()
  // Handlers run before `tell` returns, so a test can check their effect in the next line.
  const tell = (event: SdkEvent, data?: unknown) => handlers.get(EVENT[event]!)?.forEach(handler => handler({ data }))
  let isLoggedIn = false
  const sdk = {
    setLogLevel: () => undefined,
    // A set keeps the same handler from hearing an event twice.
    on: (event: string, handler: () => void) => handlers.set(event, (handlers.get(event) ?? new Set()).add(handler)),
    off: (event: string, handler: () => void) => handlers.get(event)?.delete(handler),
    getLoginStatus: () => (isLoggedIn ? 2 : 0),
    login: vi.fn(async (_user: { userID: string; userSig: string }) => {
      // Set before the event, so that a handler asking `getLoginStatus` already gets the new
      // state.
      isLoggedIn = true
      // The service may say so before it answers.
      tell('SDK_READY')
      return done()
    }),
    logout: vi.fn(async () => {
      isLoggedIn = false
      return done()
    }),
    getConversationList: vi.fn(async () => ({ code: 0, data: { conversationList: [] as object[] } })),
    getMessageList: vi.fn(async () => ({ code: 0, data: { messageList: [] as object[] } })),
    getTotalUnreadMessageCount: vi.fn(async (): Promise<unknown> => 0),
    setMessageRead: vi.fn(done),
    deleteConversation: vi.fn(done),
    getGroupMemberList: vi.fn(async (_question: { count: number; offset: number }) => ({
      code: 0,
      data: { memberList: [] as object[] },
    })),
    getFriendList: vi.fn(async () => ({ code: 0, data: [] as object[] })),
    getUserProfile: vi.fn(async () => ({ code: 0, data: [] as object[] })),
    sendMessage: vi.fn(async (sent: ImMessage) => ({ code: 0, data: { message: sent } })),
    createTextMessage: message(TYPES.MSG_TEXT),
    createImageMessage: message(TYPES.MSG_IMAGE),
    createAudioMessage: message(TYPES.MSG_AUDIO),
  }
  current.create = () => {
    isLoggedIn = false
    return sdk as unknown as ChatSdk
  }
  return {
    ...sdk,
    /** An event reaches whoever listens. */
    tell,
    /** The connection breaks without the user's doing. */
    breakOff() {
      // `logout` is not called, so its count of calls stays as it was.
      isLoggedIn = false
      tell('SDK_NOT_READY')
    },
  }
}

export type FakeSdk = ReturnType<typeof fakeSdk>
