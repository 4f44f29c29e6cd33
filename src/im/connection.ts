import { shallowRef } from 'vue'
import { fieldsOf } from '@/core/answer'
import { appEvents, type AppEvents } from '@/core/events'
import { isAppInFront } from '@/platform/app'
import { isOnline, onNetworkChange } from '@/platform/device'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { Heartbeat } from './heartbeat'
import type { ImEvents, ImListeners } from './listeners'
import { missedMessagesOf } from './missedMessages'
import { announce, forgetUnannounced } from './notices'
import { reportFailure, type Failure } from './reports'
import {
  LOCAL_APP_ID,
  type ChatSdk,
  type ChatSdkLibrary,
  type ImMessage,
  type SdkAnswer,
  type SdkEvent,
  type SdkTypes,
} from './sdk'

const MAX_DELAY_MS = 30_000
const MAX_ATTEMPTS = 10
const READY_PATIENCE_MS = 5000
/** Stored when the user has signed in to the chat service elsewhere, until they come back by hand. */
const KICKED_OUT_KEY = 'im_kicked_out'
const SIGNATURE_EXPIRED = 'userSigExpired'

const NOT_INITIALISED = 'TIM SDK 未初始化，请先 init'
const NOT_READY = 'TIM SDK未就绪'

/** The local server has a stand-in. */
const loadSdk = async (appId: number): Promise<ChatSdkLibrary> =>
  appId === LOCAL_APP_ID ? (await import('./standIn')).ChatSdkStandIn : (await import('./webSdk')).WebChatSdk

/**
 * Whether the user is signed in: not at all, about to be, over a line that works, or over one that broke and is being mended.
 *
 *     out → entering → in ⇄ lost
 *
 * From everywhere a sign-out, or a sign-in on another phone, leads back to "out".
 */
type Presence = 'out' | 'entering' | 'in' | 'lost'

/** Keeps one user signed in to the chat service. */
export class ImConnection {
  /** There is one while somebody is signed in or about to be. */
  tim: ChatSdk | null = null
  /** Who is signed in or about to be. */
  currentUserID = ''
  userSig = ''
  /** An attempt to mend the line runs, or is about to. */
  isReconnecting = false
  /** Failed attempts to reconnect since the connection last worked. */
  reconnectAttempts = 0

  private sdk?: ChatSdkLibrary
  private readonly presence = shallowRef<Presence>('out')
  private readonly heartbeat = new Heartbeat(
    () => this.tim!.getConversationList(),
    () => this.loseConnection(),
  )
  private readMissedMessages?: ReturnType<typeof missedMessagesOf>
  private retryTimer?: ReturnType<typeof setTimeout>
  private unfollow = () => {}

  constructor(private readonly listeners: ImListeners) {}

  /** Signed in over a connection that works. What is drawn follows it. */
  get isReady(): boolean {
    return this.presence.value === 'in'
  }

  /** Ready, and the service has given a sign of life lately. */
  isAlive(): boolean {
    return this.isReady && this.heartbeat.isAlive()
  }

  /** Whether somebody is signed in, even without a connection at the moment. */
  ensureSDKReady(): boolean {
    return this.isReady || this.presence.value === 'lost'
  }

  /** For what may be asked of the service as soon as somebody is signed in. */
  requireSignedIn(): ChatSdk {
    if (!this.ensureSDKReady()) throw new Error(NOT_INITIALISED)
    return this.tim!
  }

  /** For what makes sense only over a connection that works. */
  requireReady(): ChatSdk {
    if (!this.isReady) throw new Error(NOT_READY)
    return this.tim!
  }

  /** Words of the chat service that its operations take and its messages carry. Known once somebody has signed in. */
  getTypes(): SdkTypes {
    if (!this.sdk) throw new Error(NOT_INITIALISED)
    return this.sdk.TYPES
  }

  async init(appId: number | string): Promise<ChatSdk> {
    const SDKAppID = Number.parseInt(String(appId), 10)
    if (!(SDKAppID > 0)) throw new Error(`SDKAppID must be a valid positive number, received: ${appId}`)
    this.sdk = await loadSdk(SDKAppID)
    this.reset()
    const tim = this.sdk.create({ SDKAppID })
    this.tim = tim
    this.readMissedMessages = missedMessagesOf(tim, () => tim === this.tim)
    // Errors only: all other levels write down who the user is, which may be their phone number.
    tim.setLogLevel(3)
    this.follow(tim, this.sdk)
    return tim
  }

  private follow(tim: ChatSdk, { EVENT }: ChatSdkLibrary): void {
    const { tell } = this.listeners
    const handlers: Record<SdkEvent, (data: never) => void> = {
      SDK_READY: () => this.becomeReady(),
      SDK_NOT_READY: () => this.loseConnection(),
      KICKED_OUT: data => this.leaveKickedOut(data),
      ERROR: data => this.reportIMError('sdk', data),
      NET_STATE_CHANGE: data => this.followSdkNetwork(data),
      MESSAGE_RECEIVED: data => this.takeMessages(data),
      CONVERSATION_LIST_UPDATED: data => this.takeConversations(data),
      FRIEND_LIST_UPDATED: data => tell('friendListUpdated', data),
      GROUP_PROFILE_UPDATED: data => tell('groupUpdated', data),
      GROUP_MEMBER_LIST_UPDATED: data => tell('groupUpdated', data),
      MESSAGE_REVOKED: data => tell('messageRevoked', data),
      MESSAGE_MODIFIED: data => tell('messageModified', data),
    }
    const stops = Object.entries(handlers).map(([name, take]) => {
      // Older SDKs lack some.
      const event = EVENT[name as SdkEvent]
      const handler = ({ data }: { data?: unknown }) => take(data as never)
      if (event) tim.on(event, handler)
      return () => event && tim.off(event, handler)
    })
    stops.push(onNetworkChange(online => (online ? this.reconnect() : this.loseConnection())))
    this.unfollow = () => stops.forEach(stop => stop())
  }

  async login(userID: string, userSig: string): Promise<SdkAnswer> {
    const { tim } = this
    if (!tim) throw new Error(NOT_INITIALISED)
    if (!userID || !userSig) throw new Error('userID 和 userSig 都是必需的')
    const wasSignedIn = this.ensureSDKReady()
    if (this.currentUserID && this.currentUserID !== userID) {
      await this.logout()
      throw new Error(NOT_INITIALISED)
    }
    Object.assign(this, { currentUserID: userID, userSig })
    this.cancelRetry()
    if (this.isSdkLoggedIn() && this.isAlive()) return { code: 0, data: { userID, repeatLogin: true } }
    this.become(wasSignedIn ? 'lost' : 'entering')
    try {
      const answer = await tim.login({ userID, userSig })
      if (tim !== this.tim) throw new Error(NOT_INITIALISED)
      for (let waited = 0; !this.isSdkLoggedIn() && waited < READY_PATIENCE_MS; waited += 100) await pause(100)
      if (this.isSdkLoggedIn()) this.becomeReady()
      return answer
    } catch (error) {
      this.reportIMError('login', error)
      // Whoever was in before the line broke is brought back as soon as it holds again.
      if (tim === this.tim && wasSignedIn) this.loseConnection()
      else if (tim === this.tim) this.forgetUser()
      throw error
    }
  }

  async logout(): Promise<SdkAnswer> {
    const { tim, currentUserID } = this
    this.reset()
    this.listeners.forgetAll()
    if (!tim) return { code: 0, data: { logout: 'skipped' } }
    try {
      return await tim.logout()
    } catch (error) {
      reportFailure(currentUserID, 'logout', error)
      throw error
    }
  }

  /** Signs the same user in once more, with the signature that is now kept. Listeners stay. */
  async renew(): Promise<void> {
    const { tim, currentUserID, userSig } = this
    await tim?.logout()
    await this.login(currentUserID, userSig)
  }

  /** Whether the user has signed in elsewhere since, and not come back by hand. What is drawn follows it. */
  checkKickedOut(): boolean {
    return this.presence.value === 'out' && storage.get(KICKED_OUT_KEY) === true
  }

  forgetKickOut(): void {
    storage.remove(KICKED_OUT_KEY)
  }

  /** Tries at once again, however often it has failed before. */
  reconnect(): void {
    this.cancelRetry()
    this.handleReconnect()
  }

  reportIMError(what: Failure, error: unknown): void {
    reportFailure(this.currentUserID, what, error)
  }

  /** Passes messages on to whoever follows them, and tells the user of those from others. */
  takeMessages(messages: ImMessage[]): void {
    const fromOthers = messages.filter(({ flow, from }) => flow !== 'out' && from !== this.currentUserID)
    if (fromOthers.length && isAppInFront()) announce(fromOthers)
    this.heartbeat.updateHeartbeat()
    this.listeners.tell('messageReceived', messages)
  }

  takeConversations(list: ImEvents['conversationListUpdated']): void {
    this.heartbeat.updateHeartbeat()
    this.listeners.tell('conversationListUpdated', list)
  }

  /** Forgets the user and the handle. */
  private reset(): void {
    this.unfollow()
    this.unfollow = () => {}
    this.cancelRetry()
    forgetUnannounced()
    this.tim = null
    this.forgetUser()
  }

  private forgetUser(): void {
    this.become('out')
    this.currentUserID = ''
    this.userSig = ''
  }

  private become(presence: Presence): void {
    this.presence.value = presence
    if (presence === 'in') this.heartbeat.startHeartbeat()
    else this.heartbeat.stopHeartbeat()
  }

  private isSdkLoggedIn(): boolean {
    return !!this.tim && this.tim.getLoginStatus() === this.sdk?.TYPES.LOGIN_STATUS_LOGGEDIN
  }

  private becomeReady(): void {
    if (this.presence.value === 'out') return
    const wasLost = this.reconnectAttempts > 0
    this.cancelRetry()
    this.become('in')
    if (wasLost) void this.syncOfflineMessages()
  }

  private loseConnection(): void {
    if (!this.ensureSDKReady()) return
    this.become('lost')
    if (isOnline()) this.handleReconnect()
  }

  private followSdkNetwork(data: { state?: string }): void {
    const { NET_STATE_CONNECTED, NET_STATE_DISCONNECTED } = this.getTypes()
    if (data.state === NET_STATE_DISCONNECTED && this.isReady) this.become('lost')
    if (data.state === NET_STATE_CONNECTED && !this.isReady) this.reconnect()
    this.listeners.tell('networkStatusChange', data)
  }

  private leaveKickedOut(data: unknown): void {
    this.reportIMError('kickedOut', data)
    // The user comes back by themselves with a new signature.
    storage.set(KICKED_OUT_KEY, fieldsOf(data).type !== SIGNATURE_EXPIRED)
    this.reset()
    this.listeners.forgetAll()
    this.tellDisconnected('kicked_out')
  }

  private tellDisconnected(reason: AppEvents['im-disconnected']['reason']): void {
    appEvents.emit('im-disconnected', { reason, timestamp: Date.now(), reconnectAttempts: this.reconnectAttempts })
  }

  private cancelRetry(): void {
    clearTimeout(this.retryTimer)
    this.isReconnecting = false
    this.reconnectAttempts = 0
  }

  /** Waits longer before each attempt. */
  private handleReconnect(): void {
    if (this.isReconnecting || this.presence.value !== 'lost') return
    if (this.reconnectAttempts >= MAX_ATTEMPTS) return this.tellDisconnected('max_attempts')
    this.isReconnecting = true
    const delay = Math.min(2000 * 1.5 ** this.reconnectAttempts++, MAX_DELAY_MS) + Math.random() * 1000
    this.retryTimer = setTimeout(() => void this.tryAgain(), Math.min(delay, MAX_DELAY_MS))
  }

  private async tryAgain(): Promise<void> {
    const { tim, currentUserID: userID, userSig } = this
    // A change of the network starts a new round of attempts.
    if (!isOnline()) return void (this.isReconnecting = false)
    try {
      await tim!.login({ userID, userSig })
      if (tim !== this.tim) return
      this.isReconnecting = false
      if (this.isSdkLoggedIn()) this.becomeReady()
    } catch (error) {
      if (tim !== this.tim) return
      this.reportIMError('reconnect', error)
      this.isReconnecting = false
      if (this.reconnectAttempts < MAX_ATTEMPTS) this.handleReconnect()
      else this.tellDisconnected('error')
    }
  }

  private async syncOfflineMessages(): Promise<void> {
    const conversations = await this.readMissedMessages?.()
    if (conversations) this.listeners.tell('conversationListUpdated', conversations)
  }
}
