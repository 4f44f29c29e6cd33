/*
 * Answers the signed-in person's chat routes: friends and requests, blocking, portraits,
 * conversations and relations. Most handlers turn the account into a chat member through me, then
 * read or change the shared chat records. Actions wrapped in passedOn answer in the chat service's
 * own ActionStatus form, most other routes with ok or refuse. A control route and a socket let
 * simulated and real phones act on the same members. Two of the imports bring in no names and are
 * there for what they do on loading.
 */
import { Hono } from 'hono'
import QRCode from 'qrcode'
import { answerRequest, askFriendship, unfriend } from '../chat/friends'
import {
  ChatError,
  chatCredentials,
  findMember,
  memberOf,
  relationKey,
  relations,
  requests,
  requireMember,
  type FriendRequest,
  type Member,
} from '../chat/members'
import { chatPaths } from '../chat/paths'
import { answerPhone, mishaps, perform } from '../chat/phones'
import { conversationsOf, profileOf } from '../chat/talks'
import '../chat/seed'
import '../chat/replies'
import { ok, refuse, type Call, type Family } from '../server'
import { timeText } from '../world'
import { scoresOf } from './socialProfiles'

/** The signed-in person; ids in a request have to be theirs. */
function me(c: Call, id?: unknown): Member {
  // An id that is missing or empty means oneself. An unknown one finds no member, which differs
  // from the caller, and is refused like somebody else's.
  const member = memberOf(c.var.account)
  if (id && findMember(id) !== member) throw new ChatError(403, '无权操作他人的数据')
  return member
}

/** Answers of the chat service that the server only passes on. */
const passedOn = (act: () => unknown) => {
  // The action has to finish synchronously, since the rejection of a promise would slip past this
  // catch. Its return value is dropped.
  try {
    act()
    return { ActionStatus: 'OK', ErrorCode: 0, ErrorInfo: '', ErrorDisplay: '' }
  } catch (error) {
    // Only refusals by the chat become a FAIL answer; any other error goes on, so that a
    // programming mistake doesn't look like one.
    if (!(error instanceof ChatError)) throw error
    return { ActionStatus: 'FAIL', ErrorCode: error.code, ErrorInfo: error.message, ErrorDisplay: error.message }
  }
}

/**
 * Shows a member as the owner sees them: the remark is the owner's own and is empty for somebody
 * who isn't a friend, as can happen among blocked people or recent contacts. Blank parts are
 * filtered out before joining, so a company without a position leaves no trailing dash.
 */
const personOf = (member: Member, owner: Member) => {
  const { nick, avatar, selfSignature } = profileOf(member.id)
  return {
    userID: member.id,
    nickName: nick,
    image: avatar,
    remark: owner.friends.get(member)?.remark ?? '',
    selfSignature,
    companyPositionSummary: [member.account.company, member.position].filter(Boolean).join('-'),
    ...scoresOf(member.account),
  }
}

/**
 * A relation is stored under a key with a direction. This asks in both directions, the first
 * person's own entry winning, and gives 0 when neither has one.
 */
const relationBetween = (one: Member, other: Member): number =>
  relations.get(relationKey(one, other)) ?? relations.get(relationKey(other, one)) ?? 0

/**
 * The argument says whose profile to show: 'from' for requests received, 'to' for requests sent.
 * userId is then that other person, while fromAccount and toAccount keep the real direction.
 */
const requestFor = (other: 'from' | 'to') => (request: FriendRequest) => {
  const { nick, avatar } = profileOf(request[other].id)
  return {
    id: request.id,
    userId: request[other].id,
    fromAccount: request.from.id,
    toAccount: request.to.id,
    nickName: nick,
    avatarUrl: avatar,
    msg: request.greeting,
    createTime: timeText(request.time),
    status: request.status,
  }
}

interface Pair {
  fromAccount: string
  toAccount: string
  msg?: string
  message?: string
}

/** What the signed-in person does to somebody. */
const between = async (c: Call, act: (from: Member, to: Member, text: string) => unknown) => {
  const { fromAccount, toAccount, msg, message } = await c.req.json<Pair>()
  // Both members are looked up inside the callback, so that a ChatError from either also becomes a
  // FAIL answer. Where a request has both texts, message wins over msg.
  return c.json(passedOn(() => act(me(c, fromAccount), requireMember(toAccount), message ?? msg ?? '')))
}

/**
 * The key runs from the signed-in person to the target, so the same two people the other way round
 * make a different key.
 */
const relationIn = async (c: Call): Promise<[key: string, type: number]> => {
  const { userId, targetUserId, relationType } = await c.req.json()
  return [relationKey(me(c, userId), requireMember(targetUserId)), Number(relationType)]
}

/**
 * The log and account import routes accept their calls and keep nothing. Somebody is online while
 * at least one phone is connected to them; an unknown id counts as offline.
 */
const signedIn = chatPaths()
  .get('/client/im/getImvoByUserId', c => c.json(ok(chatCredentials(me(c, c.req.query('userId')).account))))
  .post('/client/im/imlog', c => c.json(ok()))
  .post('/client/im/accountimportbyimid', c => c.json(ok()))
  .get('/client/im/queryOnlineStatus/:id', c => c.json(ok({ isOnline: !!findMember(c.req.param('id'))?.phones.size })))

  .get('/client/im/friendget', c => {
    const member = me(c, c.req.query('id'))
    return c.json(ok([...member.friends.keys()].map(friend => personOf(friend, member))))
  })
  .post('/client/im/frienddelete', c => between(c, unfriend))
  .post('/client/im/friend/remark', async c => {
    const { targetUserId, remark = '' } = await c.req.json()
    const friend = me(c).friends.get(requireMember(targetUserId))
    if (!friend) return c.json(refuse('对方不是您的好友'))
    // The remark sits on the caller's own entry for the friend, so the friend's view doesn't
    // change. Anything past 20 characters is cut off without a refusal.
    friend.remark = String(remark).slice(0, 20)
    return c.json(ok())
  })

  .post('/client/im/friend/requests', c => between(c, askFriendship))
  .get('/client/im/friend/requests/get', c => {
    // These are the requests received. They are reversed, so the last one recorded comes first.
    const member = me(c, c.req.query('userId'))
    return c.json(
      ok(
        requests
          .filter(({ to }) => to === member)
          .toReversed()
          .map(requestFor('from')),
      ),
    )
  })
  .get('/client/im/my/requests/get', c => {
    const member = me(c, c.req.query('userId'))
    return c.json(
      ok(
        requests
          .filter(({ from }) => from === member)
          .toReversed()
          .map(requestFor('to')),
      ),
    )
  })
  .get('/client/im/friend/requests/count', c => {
    const member = me(c, c.req.query('userId'))
    // Counts only what still waits for an answer; accepted, rejected and ignored requests drop
    // out.
    return c.json(ok(requests.filter(({ to, status }) => to === member && status === 'Pending').length))
  })
  .get('/client/im/friend/requests/deal', c => {
    const { requestId, accept } = c.req.query()
    // Only the receiver can find the request here, so senders can't accept their own. The id is
    // compared as text because the query delivers text.
    const request = requests.find(({ id, to }) => String(id) === requestId && to === me(c))
    if (!request || !accept || !['Accepted', 'Rejected', 'Ignored'].includes(accept)) return c.json(refuse('好友申请不存在'))
    // The cast holds because the line above lets through only these three statuses.
    answerRequest(request, accept as FriendRequest['status'])
    return c.json(ok())
  })

  .post('/client/im/blacklistadd', c => between(c, (from, to) => from.blocked.add(to)))
  .post('/client/im/blacklistdelete', c => between(c, (from, to) => from.blocked.delete(to)))
  .get('/client/im/blacklistget', c => {
    const member = me(c, c.req.query('id'))
    return c.json(ok([...member.blocked].map(blocked => personOf(blocked, member))))
  })
  .get('/client/im/checkblack', c => {
    const [from, to] = [requireMember(c.req.query('fromAccount')), requireMember(c.req.query('toAccount'))]
    // The caller has to be one of the two, on either side.
    if (from !== me(c) && to !== me(c)) return c.json(refuse('无权查看'))
    // Tells only whether the first has blocked the second; a block the other way round still gives
    // 0.
    return c.json(ok({ isBack: from.blocked.has(to) ? 1 : 0 }))
  })

  .get('/client/im/portraitget', c => {
    const found = findMember(c.req.query('id'))
    if (!found) return c.json({ ActionStatus: 'FAIL', ErrorCode: 70107, ErrorInfo: 'User not exist', ErrorDisplay: '' })
    const { nick, avatar, selfSignature } = profileOf(found.id)
    const tags = { Tag_Profile_IM_Nick: nick, Tag_Profile_IM_Image: avatar, Tag_Profile_IM_SelfSignature: selfSignature }
    // Turns each property into a pair, so the nickname becomes an entry with Tag
    // 'Tag_Profile_IM_Nick' and the nick as its Value.
    const ProfileItem = Object.entries(tags).map(([Tag, Value]) => ({ Tag, Value }))
    return c.json({ ActionStatus: 'OK', UserProfileItem: [{ To_Account: found.id, ResultCode: 0, ResultInfo: '', ProfileItem }] })
  })
  .get('/client/im/user/qrcode', async c => {
    const { id } = me(c, c.req.query('userId'))
    const picture = await QRCode.toDataURL(`userID=${id}`, { width: 480, margin: 1 })
    // Sends the bare base64 text, so whoever shows the picture has to put the data URL prefix
    // back.
    return c.json(ok(picture.replace('data:image/png;base64,', '')))
  })

  .get('/client/im/recentcontactList', c => {
    const member = me(c, c.req.query('id'))
    // Leaves one-to-one talks that have a message, which is what the assertions on lastMessage
    // below rely on.
    const rows = conversationsOf(member).filter(({ type, lastMessage }) => type === 'C2C' && lastMessage)
    return c.json(
      ok(
        rows.map(({ conversationID, unreadCount, lastMessage }) => {
          // Drops the three letters "C2C" in front, so "C2Cabc" leads to the member "abc".
          const peer = findMember(conversationID.slice(3))!
          return {
            ...personOf(peer, member),
            conversationID,
            unreadCount,
            relationType: relationBetween(member, peer),
            lastMessage: { MsgBody: [{ MsgType: lastMessage!.type, MsgContent: lastMessage!.payload }] },
            MsgTime: lastMessage!.lastTime,
          }
        }),
      ),
    )
  })
  .get('/client/im/hiresTaikList', c => {
    const member = me(c, c.req.query('userId'))
    const rows = conversationsOf(member).flatMap(({ conversationID, unreadCount, lastMessage }) => {
      const peer = conversationID.startsWith('C2C') && findMember(conversationID.slice(3))
      // Keeps only people related by type 1 in either direction; the empty array makes flatMap
      // leave the row out.
      if (!peer || !lastMessage || relationBetween(member, peer) !== 1) return []
      const { userID, nickName, image } = personOf(peer, member)
      // lastTime is in seconds and timeText takes milliseconds. The text is cut to 16 characters,
      // unlike the recent contacts, which pass the raw number on.
      const time = timeText(lastMessage.lastTime * 1000).slice(0, 16)
      return [
        {
          targetUserId: userID,
          nickName,
          image,
          conversationID,
          unreadCount,
          MsgTime: time,
          lastMessage: lastMessage.payload.text,
        },
      ]
    })
    return c.json(ok(rows))
  })
  .post('/client/im/record/msg', c => c.json(ok()))
  .post('/client/im/userRelation/add', async c => {
    // Each direction holds one type, so adding another replaces the former.
    relations.set(...(await relationIn(c)))
    return c.json(ok())
  })
  .post('/client/im/userRelation/check', async c => {
    const [key, type] = await relationIn(c)
    // Looks at this one direction only, unlike relationBetween. A pair without an entry gives
    // undefined, so it doesn't match even type 0.
    return c.json(ok(relations.get(key) === type))
  })

export default {
  open: new Hono()
    /**
     * Lets somebody act as if on a phone of their own: `operation` is one of the chat service's, with its `question`, or
     * something that happens to all phones of that person: "drop", "kick" or "expire".
     */
    .post('/control/chat', async c => {
      const { as, operation, question } = await c.req.json<{ as: string; operation: string; question?: unknown }>()
      const member = findMember(as)
      if (!member) return c.json(refuse('没有这个人'))
      // Whatever isn't one of the mishaps is passed on as an operation of the chat service, and
      // its own answer is returned.
      if (!mishaps[operation]) return c.json(perform(member, operation, question))
      mishaps[operation](member)
      return c.json({ code: 0, data: {} })
    }),
  signedIn,
  openSockets: { '/ws/im': answerPhone },
} satisfies Family
