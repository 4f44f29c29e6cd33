/*
 * Looks up and changes the user's friends, blocked people, groups and profiles through the SDK of
 * the connection it is given. Lists of people go through readPerson or readMember, so callers see
 * one shape whatever the source. Only the friend list has a second source, the app's server, for
 * when the SDK gives nothing. The one piece of state is the search cache, which belongs to a
 * single call of peopleOver. Changes reject when they fail, while some reads settle for a neutral
 * answer such as null or false.
 */
import * as imApi from '@/api/im'
import { readMember, readPerson, type GroupMember, type Person } from '@/api/im'
import { fieldsOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { fetchAllRows } from '@/core/pagedRows'
import type { ImConnection } from './connection'
import type { ChatSdk } from './sdk'

const CACHE_MS = 300_000
/**
 * The order is the rank by which getGroupMembers sorts. A role missing here would have index -1
 * and stand before the owner.
 */
const ROLES: GroupMember['role'][] = ['Owner', 'Admin', 'Member']
const FRIENDS_UNSUPPORTED = 70402
const UNKNOWN_USER = 70107
/** Failures of a search that the user should hear of. */
const SEARCH_FAILURES: Readonly<Record<number, string>> = {
  6013: 'IM SDK 未初始化',
  2800: '网络异常，请检查网络连接',
  6017: 'SDK 未就绪',
}

/**
 * Accepts the list itself or an object that holds it, so [row] and { friendList: [row] } give the
 * same rows.
 */
const listIn = (data: unknown, field: string): Fields[] => rowsOf(Array.isArray(data) ? data : fieldsOf(data)[field])

/** What the user is told, by the HTTP status of the request for the friend list. */
function friendListFailure(status: number): string {
  if (status === 401 || status === 403) return '登录已过期，请重新登录'
  if (status === 404) return '好友功能暂不可用'
  return status >= 500 ? '服务器繁忙，请稍后重试' : '获取好友列表失败'
}

/** Some plans of the chat service have no friends. */
const supported = (error: unknown): unknown =>
  [String(fieldsOf(error).code), textOf(fieldsOf(error).message)].some(text => text.includes(String(FRIENDS_UNSUPPORTED)))
    ? Object.assign(new Error('好友功能在当前配置下不可用'), { code: FRIENDS_UNSUPPORTED })
    : error

/** Whom a search has found, and for whom. */
interface Finding {
  people: Person[]
  time: number
  /**
   * The handle in use when the search began. Compared by identity, so findings made under one
   * handle are not shown under the next.
   */
  tim: ChatSdk
}

/** The user's friends, whom they look up or have blocked, and who is in their groups. */
export function peopleOver(connection: ImConnection) {
  /** By the id that was searched for. */
  const searchCache = new Map<string, Finding>()
  const isFresh = ({ time, tim }: Finding) => tim === connection.tim && Date.now() - time < CACHE_MS
  // Runs at the start of each search, so whatever is left in the map may be served without another
  // check, and old ids do not pile up. Deleting entries while looping over a Map is allowed.
  function cleanExpiredCache() {
    for (const [id, finding] of searchCache) if (!isFresh(finding)) searchCache.delete(id)
  }

  // Stands outside the returned object so that checkBlackList can call it without `this`.
  const getBlackList = async (): Promise<Person[]> =>
    listIn((await connection.requireSignedIn().getBlackList()).data, 'blackList').map(readPerson)

  return {
    getBlackList,

    /** The user's friends. Rejects, with a word for the user, when neither the chat service nor the server tells. */
    async getFriendList(): Promise<Person[]> {
      if (connection.ensureSDKReady()) {
        // A failed request and an empty list are treated alike: both go on to the server.
        const answer = await connection.tim!.getFriendList().catch(() => undefined)
        const friends = listIn(answer?.data, 'friendList')
        if (friends.length) return friends.map(readPerson)
      }
      try {
        return await imApi.getFriendList()
      } catch (error) {
        connection.reportIMError('friends', error)
        // A plain object, not an Error, so callers can read the message but must not test with
        // instanceof. The original error goes only to the report.
        throw { message: friendListFailure(numberOf(fieldsOf(error).statusCode)) }
      }
    },

    async addFriend({
      userID,
      remark = '',
      source = '',
    }: {
      userID: string
      remark?: string
      source?: string
    }): Promise<unknown> {
      // The defaults above apply only to undefined; || also replaces an empty remark or source.
      const question = { userID, remark: remark || userID, source: source || 'AddFriendDialog' }
      try {
        return (await connection.requireSignedIn().addFriend(question)).data
      } catch (error) {
        connection.reportIMError('addFriend', error)
        throw supported(error)
      }
    },

    async handleFriendApplication({ userID, action, remark = '' }: { userID: string; action: string; remark?: string }) {
      // An error thrown by requireSignedIn goes out as it is; only a rejection of the request
      // itself passes through supported.
      const answer = connection.requireSignedIn().handleFriendApplication({ userID, action, remark })
      return (
        await answer.catch(error => {
          throw supported(error)
        })
      ).data
    },

    getFriendApplicationList: async (): Promise<Fields[]> =>
      listIn((await connection.requireSignedIn().getFriendApplicationList()).data, 'friendApplicationList'),

    updateFriendRemark: async (userID: string, remark: string): Promise<unknown> =>
      (await connection.requireSignedIn().updateFriend({ userID, remark })).data,

    async deleteFriend(userIDs: string | string[]): Promise<unknown> {
      const type = connection.getTypes().SNS_DELETE_TYPE_SINGLE
      // flat makes one id and a list of ids alike: 'a' gives ['a'], and ['a', 'b'] stays the same.
      return (await connection.requireSignedIn().deleteFriend({ userIDList: [userIDs].flat(), type })).data
    },

    addToBlackList: async (userIDs: string | string[]): Promise<unknown> =>
      (await connection.requireSignedIn().addToBlackList({ userIDList: [userIDs].flat() })).data,

    removeFromBlackList: async (userIDs: string | string[]): Promise<unknown> =>
      (await connection.requireSignedIn().removeFromBlackList({ userIDList: [userIDs].flat() })).data,

    /** False also when nobody can tell. */
    checkBlackList: (userID: string): Promise<boolean> =>
      getBlackList().then(
        people => people.some(({ id }) => id === userID),
        () => false,
      ),

    /** Finds people by their exact id; nobody when there is none. Answers are kept for five minutes, empty ones too. */
    async searchUser(userID: string, { useCache = true, forceRefresh = false } = {}): Promise<Person[]> {
      cleanExpiredCache()
      const known = searchCache.get(userID)
      // forceRefresh skips only the reading and renews the entry; useCache false neither reads nor
      // stores.
      if (known && useCache && !forceRefresh) return known.people
      // Taken before the request. If the connection changes its handle meanwhile, the finding is
      // stored under the old one and isFresh discards it.
      const { tim } = connection
      const keep = (people: Person[]) => {
        if (useCache && tim) searchCache.set(userID, { people, time: Date.now(), tim })
        return people
      }
      try {
        const { code, data } = await connection.requireSignedIn().getUserProfile({ userIDList: [userID] })
        // An answer with a code other than 0 counts as nobody found and is remembered like any
        // other.
        const people = code === 0 ? rowsOf(data).map(readPerson) : []
        return keep(people.filter(({ id }) => id))
      } catch (error) {
        const code = numberOf(fieldsOf(error).code)
        connection.reportIMError('search', error)
        if (SEARCH_FAILURES[code]) throw Object.assign(new Error(SEARCH_FAILURES[code]), { code })
        // Only an unknown user is a real answer and worth keeping. Other failures also give an
        // empty list, but the next search asks again.
        return code === UNKNOWN_USER ? keep([]) : []
      }
    },

    async getUsersProfile(userIDs: string[]): Promise<Person[]> {
      // ['', 'chen'] asks for chen alone; a list with nothing left returns before a sign-in is
      // needed.
      const userIDList = userIDs.filter(Boolean)
      if (!userIDList.length) return []
      try {
        const { code, data } = await connection.requireSignedIn().getUserProfile({ userIDList })
        return code === 0 ? rowsOf(data).map(readPerson) : []
      } catch (error) {
        connection.reportIMError('profiles', error)
        throw error
      }
    },

    // Null stands for not known: the connection is not ready, the request failed, or the answer
    // has no entry for this user.
    async getUserOnlineStatus(userID: string): Promise<unknown> {
      if (!connection.isReady) return null
      const answer = await connection.tim!.getUserStatus({ userIDList: [userID] }).catch(() => undefined)
      // The rows are either under successUserList or the data itself.
      const [first] = rowsOf(fieldsOf(answer?.data).successUserList ?? answer?.data)
      return first?.statusType ?? null
    },

    /** All members of a group, those first who run it. */
    async getGroupMembers(groupID: string): Promise<GroupMember[]> {
      const members = await fetchAllRows(async ({ pageNum, pageSize }) => {
        // Pages count from 1 while offsets count from 0: page 3 of 100 starts at 200. The sign-in
        // is required anew for every page.
        const question = { groupID, count: pageSize, offset: (pageNum - 1) * pageSize }
        return (await connection.requireSignedIn().getGroupMemberList(question)).data.memberList.map(readMember)
      })
      // The sort is stable, so members of the same role keep their order.
      return members.toSorted((a, b) => ROLES.indexOf(a.role) - ROLES.indexOf(b.role))
    },

    /** What the user is called in the chat service, else their id. */
    async getOwnName(): Promise<string> {
      const answer = await connection.tim?.getMyProfile().catch(() => undefined)
      // The profile is spread last, so its own fields win and the current id only fills a gap, as
      // after a failed request.
      return readPerson({ userID: connection.currentUserID, ...fieldsOf(answer?.data) }).name
    },

    updateMyProfile: async (profile: Fields): Promise<unknown> =>
      (await connection.requireSignedIn().updateMyProfile(profile)).data,
  }
}
