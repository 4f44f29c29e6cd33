/*
 * Manages the contact card of each account and who may see it, and shows people's social profiles.
 * `contactCardOf` starts from the member's company and position until a card is saved, and
 * `shownTo` keeps the viewers each owner has chosen. Viewers are added by the share route, by the
 * seeding at load, or on a new friendship if the card says so. The detail route combines these
 * with the friend list to decide what the asking account gets.
 */
import { onFriendship } from '../chat/friends'
import { findMember, memberOf, requireMember, type Member } from '../chat/members'
import { chatPaths } from '../chat/paths'
import { personNamed } from '../people'
import { profileOf } from '../chat/talks'
import { ok, refuse, type Family } from '../server'
import { perAccount } from '../world'

/** What somebody shows to the friends that they choose. */
export const contactCardOf = perAccount(account => {
  // A card counts as configured from the start only when both company and position are known. With
  // a company but no position, name and phone stay empty and the job list has no entries.
  const { position } = memberOf(account)
  const job = { organizationName: account.company, position, primary: true, sort: 1 }
  const configured = !!(account.company && position)
  return {
    configured,
    cardName: configured ? account.name : '',
    cardMobile: configured ? account.phone : '',
    autoShareNewFriend: false,
    jobList: configured ? [job] : [],
  }
})

/** Who may see whose card. */
const shownTo = perAccount(() => new Set<Member>())

/**
 * Keyed by display name, not by id: a profile is found only while the member's current nick
 * matches one of these keys.
 */
const SOCIAL_PROFILES: Record<string, object> = {
  周明远: {
    gender: '男',
    age: 46,
    interestNamelist: ['铝型材', '出口', '钓鱼', '幕墙', '新能源车', '徒步'],
    tagList: ['铝型材', '出口', '钓鱼'].map((tagName, i) => ({ tagId: 31 + i, tagName })),
    careerList: [
      { title: '恒锐铝业 销售总监', desc: '2014 年至今，负责华东与出口' },
      { title: '南铝集团 区域经理', desc: '2005–2014' },
    ],
    realName: '周明远',
    birthPlace: '广东佛山',
    graduationSchool: '中南大学',
    occupation: '企业管理',
    mainAchievement: '带领团队把型材出口到 18 个国家',
    newsReportList: [{ title: '铝材出口企业谈淡季备货', url: 'https://news.example.com/aluminium-stock' }],
  },
  宋怀瑾: {
    gender: '男',
    age: 52,
    interestNamelist: ['陶瓷', '茶', '手工'],
    careerList: [{ title: '青砚陶瓷 创始人', desc: '2009 年创立，柴窑与电窑并用' }],
    birthPlace: '江西景德镇',
    occupation: '陶艺师',
  },
}

// The key of `shownTo` is the owner of a card and the set holds its viewers, so these four people
// show theirs to one member from the start.
for (const name of ['周明远', '陈静', '宋怀瑾', '程亦航']) {
  shownTo(personNamed(name).account).add(requireMember('13800006688'))
}

// Each call covers one direction: `other` may see the card of `one`, if `one` has chosen to share
// with new friends.
onFriendship.add((one, other) => {
  if (contactCardOf(one.account).autoShareNewFriend) shownTo(one.account).add(other)
})

export default {
  signedIn: chatPaths()
    .post('/client/mine/profile/contact-card/save', async c => {
      const { cardName, cardMobile, jobList, autoShareNewFriend } = await c.req.json()
      // The phone number must be 11 digits long, starting with 1 and then 3 to 9. An empty job
      // list is accepted, but the card then counts as not configured and can't be newly shared.
      if (!cardName || !/^1[3-9]\d{9}$/.test(cardMobile) || !Array.isArray(jobList)) return c.json(refuse('名片信息不完整'))
      const configured = jobList.length > 0
      // The kept object is updated rather than replaced, so later calls of `contactCardOf` return
      // the saved values.
      Object.assign(contactCardOf(c.var.account), { configured, cardName, cardMobile, jobList, autoShareNewFriend })
      return c.json(ok())
    })
    .get('/client/noble/account/:id', c => {
      const found = findMember(c.req.param('id'))
      if (!found) return c.json(refuse('该用户还没有精英资料'))
      const { nick, avatar } = profileOf(found.id)
      // Spreading undefined adds nothing, so a member without a social profile still gets name and
      // avatar.
      return c.json(ok({ nickName: nick, avatarUrl: avatar, ...SOCIAL_PROFILES[nick] }))
    })
    .get('/client/im/friend/card/detail', c => {
      const me = memberOf(c.var.account)
      const friend = requireMember(c.req.query('targetUserId'))
      const { nick, avatar } = profileOf(friend.id)
      // Being in the owner's set is not enough: the owner must also be among the asker's friends.
      // Otherwise `contactCard` is null.
      const cardSharedToMe = me.friends.has(friend) && shownTo(friend.account).has(me)
      return c.json(
        ok({
          userID: friend.id,
          nickName: nick,
          image: avatar,
          remark: me.friends.get(friend)?.remark ?? '',
          cardSharedToMe,
          contactCard: cardSharedToMe ? contactCardOf(friend.account) : null,
          myCardSharedToFriend: shownTo(c.var.account).has(friend),
          socialProfileDetail: SOCIAL_PROFILES[nick] ?? {},
        }),
      )
    })
    .post('/client/im/friend/card/share', async c => {
      const { targetUserId, shared } = await c.req.json()
      const friend = requireMember(targetUserId)
      if (!memberOf(c.var.account).friends.has(friend)) return c.json(refuse('对方不是您的好友'))
      // Only sharing needs a configured card; taking a share back works without one.
      if (shared && !contactCardOf(c.var.account).configured) return c.json(refuse('请先完善您的名片'))
      if (shared) shownTo(c.var.account).add(friend)
      else shownTo(c.var.account).delete(friend)
      return c.json(ok())
    }),
} satisfies Family
