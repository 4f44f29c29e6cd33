import * as imApi from '@/api/im'
import { readMember, readPerson, type GroupMember, type Person } from '@/api/im'
import { fieldsOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { NOT_INITIALISED } from './connection'
import { ImMessages } from './messages'
import type { ChatSdk } from './sdk'

const CACHE_MS = 300_000
const MEMBERS_PER_PAGE = 100
const ROLES: GroupMember['role'][] = ['Owner', 'Admin', 'Member']
const FRIENDS_UNSUPPORTED = 70402
const UNKNOWN_USER = 70107
/** Failures of a search that the user should hear of. */
const SEARCH_FAILURES: Readonly<Record<number, string>> = {
  6013: 'IM SDK 未初始化',
  2800: '网络异常，请检查网络连接',
  6017: 'SDK 未就绪',
}

const listIn = (data: unknown, field: string): Fields[] => rowsOf(Array.isArray(data) ? data : fieldsOf(data)[field])

/** What the user is told, by the HTTP status of the request for the friend list. */
function friendListFailure(status: number): string {
  if (status === 401 || status === 403) return '登录已过期，请重新登录'
  if (status === 404) return '好友功能暂不可用'
  return status >= 500 ? '服务器繁忙，请稍后重试' : '获取好友列表失败'
}

/** The user's friends and whom they look up. */
export class ImService extends ImMessages {
  private readonly searchCache = new Map<string, { people: Person[]; time: number }>()

  /** The user's friends. Rejects, with a word for the user, when neither the chat service nor the server tells. */
  async getFriendList(): Promise<Person[]> {
    if (this.ensureSDKReady()) {
      const answer = await this.tim!.getFriendList().catch(() => undefined)
      const friends = listIn(answer?.data, 'friendList')
      if (friends.length) return friends.map(readPerson)
    }
    try {
      return await imApi.getFriendList()
    } catch (error) {
      this.reportIMError('friends', error)
      throw { message: friendListFailure(numberOf(fieldsOf(error).statusCode)) }
    }
  }

  async addFriend({ userID, remark = '', source = '' }: { userID: string; remark?: string; source?: string }): Promise<unknown> {
    const question = { userID, remark: remark || userID, source: source || 'AddFriendDialog' }
    try {
      return (await this.requireHandle().addFriend(question)).data
    } catch (error) {
      this.reportIMError('addFriend', error)
      throw supported(error)
    }
  }

  async handleFriendApplication({ userID, action, remark = '' }: { userID: string; action: string; remark?: string }) {
    const answer = this.requireHandle().handleFriendApplication({ userID, action, remark })
    return (
      await answer.catch(error => {
        throw supported(error)
      })
    ).data
  }

  getFriendApplicationList = async (): Promise<Fields[]> =>
    listIn((await this.requireHandle().getFriendApplicationList()).data, 'friendApplicationList')

  updateFriendRemark = async (userID: string, remark: string): Promise<unknown> =>
    (await this.requireHandle().updateFriend({ userID, remark })).data

  async deleteFriend(userIDs: string | string[]): Promise<unknown> {
    const type = this.getTypes().SNS_DELETE_TYPE_SINGLE
    return (await this.requireHandle().deleteFriend({ userIDList: [userIDs].flat(), type })).data
  }

  deleteConversation = async (conversationID: string): Promise<unknown> =>
    (await this.requireHandle().deleteConversation(conversationID)).data

  addToBlackList = async (userIDs: string | string[]): Promise<unknown> =>
    (await this.requireHandle().addToBlackList({ userIDList: [userIDs].flat() })).data

  removeFromBlackList = async (userIDs: string | string[]): Promise<unknown> =>
    (await this.requireHandle().removeFromBlackList({ userIDList: [userIDs].flat() })).data

  getBlackList = async (): Promise<Person[]> =>
    listIn((await this.requireHandle().getBlackList()).data, 'blackList').map(readPerson)

  /** False also when nobody can tell. */
  checkBlackList = (userID: string): Promise<boolean> =>
    this.getBlackList().then(
      people => people.some(({ id }) => id === userID),
      () => false,
    )

  /** Finds people by their exact id; nobody when there is none. Answers are kept for five minutes, empty ones too. */
  async searchUser(userID: string, { useCache = true, forceRefresh = false } = {}): Promise<Person[]> {
    this.cleanExpiredCache()
    const known = this.searchCache.get(userID)
    if (known && useCache && !forceRefresh) return known.people
    try {
      const { code, data } = await this.requireHandle().getUserProfile({ userIDList: [userID] })
      const people = code === 0 ? rowsOf(data).map(readPerson) : []
      const found = people.filter(({ id }) => id)
      if (useCache) this.searchCache.set(userID, { people: found, time: Date.now() })
      return found
    } catch (error) {
      const code = numberOf(fieldsOf(error).code)
      if (code === UNKNOWN_USER && useCache) this.searchCache.set(userID, { people: [], time: Date.now() })
      this.reportIMError('search', error)
      if (SEARCH_FAILURES[code]) throw Object.assign(new Error(SEARCH_FAILURES[code]), { code })
      return []
    }
  }

  private cleanExpiredCache(): void {
    for (const [id, { time }] of this.searchCache) if (Date.now() - time >= CACHE_MS) this.searchCache.delete(id)
  }

  async getUsersProfile(userIDs: string[]): Promise<Person[]> {
    const userIDList = userIDs.filter(Boolean)
    if (!userIDList.length) return []
    try {
      const { code, data } = await this.requireHandle().getUserProfile({ userIDList })
      return code === 0 ? rowsOf(data).map(readPerson) : []
    } catch (error) {
      this.reportIMError('profiles', error)
      throw error
    }
  }

  /** All members of a group, those first who run it. */
  async getGroupMembers(groupID: string): Promise<GroupMember[]> {
    const members: GroupMember[] = []
    for (;;) {
      const question = { groupID, count: MEMBERS_PER_PAGE, offset: members.length }
      const { memberList } = (await this.requireHandle().getGroupMemberList(question)).data
      members.push(...memberList.map(readMember))
      if (memberList.length < MEMBERS_PER_PAGE) return members.toSorted((a, b) => ROLES.indexOf(a.role) - ROLES.indexOf(b.role))
    }
  }

  /** What the user is called in the chat service, else their id. */
  async getOwnName(): Promise<string> {
    const answer = await this.tim?.getMyProfile().catch(() => undefined)
    return readPerson({ userID: this.currentUserID, ...fieldsOf(answer?.data) }).name
  }

  updateMyProfile = async (profile: Fields): Promise<unknown> => (await this.requireHandle().updateMyProfile(profile)).data

  protected override reset(): void {
    super.reset()
    this.searchCache.clear()
  }

  private requireHandle(): ChatSdk {
    if (!this.ensureSDKReady()) throw new Error(NOT_INITIALISED)
    return this.tim!
  }
}

/** Some plans of the chat service have no friends. */
const supported = (error: unknown): unknown =>
  [String(fieldsOf(error).code), textOf(fieldsOf(error).message)].some(text => text.includes(String(FRIENDS_UNSUPPORTED)))
    ? Object.assign(new Error('好友功能在当前配置下不可用'), { code: FRIENDS_UNSUPPORTED })
    : error

/** The one connection to the chat service. Nothing runs before somebody signs in, see `ensureImLogin`. */
export const imService = new ImService()
