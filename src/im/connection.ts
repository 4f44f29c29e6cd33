import { shallowRef } from 'vue'
import { reportImError } from '@/api/im'
import { fieldsOf } from '@/core/answer'
import { appEvents, type AppEvents } from '@/core/events'
import { isLoggedIn } from '@/core/session'
import { isAppInFront } from '@/platform/app'
import { isOnline, onNetworkChange } from '@/platform/device'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { ImListeners, type ImEvents } from './listeners'
import { REPORTS } from './reports'
import { LOCAL_APP_ID, type ChatSdk, type ChatSdkLibrary, type SdkAnswer, type SdkEvent } from './sdk'

const HEARTBEAT_MS = 30_000
const DEAD_AFTER_MS = 60_000
const SYNC_SPACING_MS = 30_000
const SYNC_COUNT = 20
const MAX_DELAY_MS = 30_000
const MAX_ATTEMPTS = 10
const READY_PATIENCE_MS = 5000
/** Stored when the user has signed in to the chat service elsewhere, until they come back by hand. */
const KICKED_OUT_KEY = 'im_kicked_out'
const SIGNATURE_EXPIRED = 'userSigExpired'

export const NOT_INITIALISED = 'TIM SDK 未初始化，请先 init'

/** The local server has a stand-in. */
const loadSdk = async (appId: number): Promise<ChatSdkLibrary> =>
  appId === LOCAL_APP_ID ? (await import('./standIn')).ChatSdkStandIn : (await import('./webSdk')).WebChatSdk

/** An error's own text is no part of its JSON. */
const describe = (error: unknown): string =>
  error instanceof Error ? JSON.stringify({ ...error, message: error.message }) : JSON.stringify(error)

/** Whether the user is signed in: not at all, about to be, over a line that works, or over one that broke and is being mended. */
type Presence = 'out' | 'entering' | 'in' | 'lost'

/** Keeps one user signed in to the chat service. */
export class ImConnection extends ImListeners {
  /** There is one while somebody is signed in or about to be. */
  tim: ChatSdk | null = null
  /** Who is signed in or about to be. */
  currentUserID = ''
  userSig = ''
  isReconnecting = false
  reconnectAttempts = 0

  protected sdk?: ChatSdkLibrary
  private readonly presence = shallowRef<Presence>('out')
  private retryTimer?: ReturnType<typeof setTimeout>
  private heartbeatTimer?: ReturnType<typeof setInterval>
  private lastHeartbeatTime = 0
  private isSyncingOfflineMessages = false
  private lastSyncTime = -Infinity
  private unfollow = () => {}

  /** Signed in over a connection that works. What is drawn follows it. */
  get isReady(): boolean {
    return this.presence.value === 'in'
  }

  /** Ready, and the service has given a sign of life lately. In the background a connection can break unnoticed. */
  isAlive(): boolean {
    return this.isReady && Date.now() - this.lastHeartbeatTime <= DEAD_AFTER_MS
  }

  /** Whether somebody is signed in, even without a connection at the moment. */
  ensureSDKReady(): boolean {
    return this.isReady || this.presence.value === 'lost'
  }

  async init(appId: number | string): Promise<ChatSdk> {
    const SDKAppID = Number.parseInt(String(appId), 10)
    if (!(SDKAppID > 0)) throw new Error(`SDKAppID must be a valid positive number, received: ${appId}`)
    this.sdk = await loadSdk(SDKAppID)
    this.reset()
    this.tim = this.sdk.create({ SDKAppID })
    // Errors only: all other levels write down who the user is, which may be their phone number.
    this.tim.setLogLevel(3)
    this.follow(this.tim, this.sdk)
    return this.tim
  }

  private follow(tim: ChatSdk, { EVENT }: ChatSdkLibrary): void {
    const stops = Object.entries(this.handlers()).map(([name, take]) => {
      // Older SDKs lack some.
      const event = EVENT[name as SdkEvent]
      const handler = ({ data }: { data?: unknown }) => take(data as never)
      if (event) tim.on(event, handler)
      return () => event && tim.off(event, handler)
    })
    stops.push(onNetworkChange(online => (online ? this.reconnect() : this.loseConnection())))
    this.unfollow = () => stops.forEach(stop => stop())
  }

  protected handlers(): Partial<Record<SdkEvent, (data: never) => void>> {
    return {
      SDK_READY: () => this.becomeReady(),
      SDK_NOT_READY: () => this.loseConnection(),
      KICKED_OUT: data => this.leaveKickedOut(data),
      ERROR: data => this.reportIMError('sdk', data),
      NET_STATE_CHANGE: data => this.followSdkNetwork(data),
      CONVERSATION_LIST_UPDATED: data => this.takeConversations(data),
      FRIEND_LIST_UPDATED: data => this.tell('friendListUpdated', data),
      GROUP_PROFILE_UPDATED: data => this.tell('groupUpdated', data),
      GROUP_MEMBER_LIST_UPDATED: data => this.tell('groupUpdated', data),
      MESSAGE_REVOKED: data => this.tell('messageRevoked', data),
      MESSAGE_MODIFIED: data => this.tell('messageModified', data),
    }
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
    this.presence.value = wasSignedIn ? 'lost' : 'entering'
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
    this.forgetListeners()
    if (!tim) return { code: 0, data: { logout: 'skipped' } }
    try {
      return await tim.logout()
    } catch (error) {
      this.reportIMError('logout', error, currentUserID)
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

  /** Tells the server what went wrong, while it listens to the user; nobody waits for it. */
  protected reportIMError(what: keyof typeof REPORTS, error: unknown, id = this.currentUserID): void {
    if (isLoggedIn()) reportImError({ id, type: REPORTS[what], log: describe(error) }).catch(() => undefined)
  }

  /** A sign of life from the service. */
  protected updateHeartbeat(): void {
    this.lastHeartbeatTime = Date.now()
  }

  protected takeConversations(list: ImEvents['conversationListUpdated']): void {
    this.updateHeartbeat()
    this.tell('conversationListUpdated', list)
  }

  /** Forgets the user and the handle. */
  protected reset(): void {
    this.unfollow()
    this.unfollow = () => {}
    this.stopHeartbeat()
    this.cancelRetry()
    this.tim = null
    this.forgetUser()
  }

  private forgetUser(): void {
    this.presence.value = 'out'
    this.currentUserID = ''
    this.userSig = ''
  }

  private isSdkLoggedIn(): boolean {
    return !!this.tim && this.tim.getLoginStatus() === this.sdk?.TYPES.LOGIN_STATUS_LOGGEDIN
  }

  private cancelRetry(): void {
    clearTimeout(this.retryTimer)
    this.isReconnecting = false
    this.reconnectAttempts = 0
  }

  private becomeReady(): void {
    if (this.presence.value === 'out') return
    const wasLost = this.reconnectAttempts > 0
    this.cancelRetry()
    this.presence.value = 'in'
    this.startHeartbeat()
    if (wasLost) void this.syncOfflineMessages()
  }

  private loseConnection(): void {
    if (!this.ensureSDKReady()) return
    this.presence.value = 'lost'
    if (isOnline()) this.handleReconnect()
  }

  private followSdkNetwork(data: { state?: string }): void {
    const { NET_STATE_CONNECTED, NET_STATE_DISCONNECTED } = this.sdk!.TYPES
    if (data.state === NET_STATE_DISCONNECTED && this.isReady) this.presence.value = 'lost'
    if (data.state === NET_STATE_CONNECTED && !this.isReady) this.reconnect()
    this.tell('networkStatusChange', data)
  }

  private leaveKickedOut(data: unknown): void {
    this.reportIMError('kickedOut', data)
    // The user comes back by themselves with a new signature.
    storage.set(KICKED_OUT_KEY, fieldsOf(data).type !== SIGNATURE_EXPIRED)
    this.reset()
    this.forgetListeners()
    this.tellDisconnected('kicked_out')
  }

  private tellDisconnected(reason: AppEvents['im-disconnected']['reason']): void {
    appEvents.emit('im-disconnected', { reason, timestamp: Date.now(), reconnectAttempts: this.reconnectAttempts })
  }

  private startHeartbeat(): void {
    this.stopHeartbeat()
    this.updateHeartbeat()
    this.heartbeatTimer = setInterval(() => void this.beat(), HEARTBEAT_MS)
  }

  private stopHeartbeat(): void {
    clearInterval(this.heartbeatTimer)
  }

  /** Only an answer proves that the connection works. */
  private async beat(): Promise<void> {
    if (!this.tim || !this.isReady) return this.stopHeartbeat()
    if (!isAppInFront()) return
    if (!this.isAlive()) return this.loseConnection()
    await this.tim.getConversationList().then(
      () => this.updateHeartbeat(),
      () => undefined,
    )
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

  /** Reads what came in while there was no connection, one conversation after the other. */
  private async syncOfflineMessages(): Promise<void> {
    if (this.isSyncingOfflineMessages || Date.now() - this.lastSyncTime < SYNC_SPACING_MS) return
    this.isSyncingOfflineMessages = true
    this.lastSyncTime = Date.now()
    const { tim } = this
    try {
      const { conversationList } = (await tim!.getConversationList()).data
      for (const { conversationID } of conversationList) {
        if (tim !== this.tim) return
        await tim!.getMessageList({ conversationID, count: SYNC_COUNT }).then(
          () => pause(100),
          () => undefined,
        )
      }
      this.tell('conversationListUpdated', conversationList)
    } catch {
      // Pages read their lists again when they are next shown.
    } finally {
      this.isSyncingOfflineMessages = false
    }
  }
}
