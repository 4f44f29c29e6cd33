/*
 * Fills the chat with a past for the ready account, `me`, as a side effect of loading the module.
 * Friendships come first, then the long daily history, the private talks, the relations and the
 * groups, and last the open friend requests. Talks are written as short scripts: `play` gives
 * their lines times and senders, `readLine` turns bracketed ones into special messages, and
 * `deliver` sends them. Times are counted back from the moment of loading, so the history stays
 * equally recent on each start.
 */
import { people, personNamed } from '../people'
import { demoAccount } from '../world'
import { befriend } from './friends'
import { groups, memberOf, relationKey, relations, requests, type Group, type Member } from './members'
import { deliver, talkOf } from './talks'

/**
 * Put before the file names of sounds and files; images and videos give their full path in the
 * script.
 */
const STORED = '/client/storage/fetch/'
const me = memberOf(demoAccount)

/**
 * `data` travels as a JSON string inside the payload, so a reader has to parse it separately.
 */
const custom = (description: string, data: object) => ({
  type: 'TIMCustomElem',
  payload: { description, data: JSON.stringify(data), extension: '' },
})

/** What stands in a line of a talk instead of words. */
const SPECIAL: Record<string, (text: string, from: Member) => { type: string; payload: object }> = {
  图片: url => ({ type: 'TIMImageElem', payload: { imageInfoArray: [{ url }] } }),
  视频: videoUrl => ({ type: 'TIMVideoFileElem', payload: { videoUrl } }),
  语音: text => {
    // "11 voice-samples.mp3" gives 11 seconds and that file below `STORED`.
    const [second, file] = text.split(' ')
    return { type: 'TIMSoundElem', payload: { url: `${STORED}${file}`, second: Number(second) } }
  },
  文件: text => {
    // The third word is optional: "报价说明.txt 371" is fetched under its own name, while a third word
    // names another stored file behind the displayed one. File names can't contain spaces, as the
    // split would cut them.
    const [fileName, size, stored = fileName] = text.split(' ')
    return { type: 'TIMFileElem', payload: { fileName, fileUrl: `${STORED}${stored}`, fileSize: Number(size) } }
  },
  名片: text => custom(`[名片] ${text}`, { businessID: 'quorvane_card', text }),
  通话: (seconds, from) => {
    // The call is JSON within JSON: stringified here and once more by `custom`. "192" gives
    // `call_end` 192 and `room_id` 8192.
    const call = { businessID: 'av_call', call_type: 1, call_end: Number(seconds), room_id: 8000 + Number(seconds) }
    return custom('[语音通话]', { businessID: 1, inviter: from.id, actionType: 1, data: JSON.stringify(call) })
  },
}

const readLine = (line: string, from: Member) => {
  // The bracket has to open the line and be followed by a space. Anything else, and any kind
  // missing from `SPECIAL`, stays plain text, so “型材[笑]” is kept as written.
  const [, kind = '', rest = ''] = /^\[(.+?)\] (.+)$/.exec(line) ?? []
  return SPECIAL[kind]?.(rest, from) ?? { type: 'TIMTextElem', payload: { text: line } }
}

/** "25" is so many minutes ago, "1 16:42" that time of yesterday. In seconds. */
function momentOf(when: string): number {
  // Without a clock, `days` holds minutes: "25" is 1500 seconds ago. With one, `setDate` also
  // carries large counts such as 800 back over months and years, and the seconds stay those of the
  // present moment.
  const [days, clock] = when.split(' ')
  if (!clock) return Math.floor(Date.now() / 1000) - Number(days) * 60
  const [hour, minute] = clock.split(':').map(Number)
  const moment = new Date()
  moment.setDate(moment.getDate() - Number(days))
  return Math.floor(moment.setHours(hour!, minute) / 1000)
}

/** Lines behind "> " are the ready account's; in a group others begin with a name; "…" lets a night pass. */
function play(where: Member | Group, end: string, unread: number, script: string): void {
  const isGroup = 'members' in where
  // Times are assigned from the last line backwards, then the order is restored so that the oldest
  // is delivered first. For A, “…”, B ending at T, B gets T − 70 and A gets T − 68,540; the “…”
  // itself is dropped after taking its 19 hours.
  let time = momentOf(end)
  const timed = script
    .trim()
    .split('\n')
    .toReversed()
    .map(line => ({ line: line.trim(), time: (time -= line.trim() === '…' ? 19 * 3600 : 70) }))
    .toReversed()
    .filter(({ line }) => line !== '…')

  for (const { line, time } of timed) {
    // Finds ">" or a name of two to four characters before “：”. In a private talk a match other
    // than ">" is ignored and the line kept whole, so an ordinary colon does no harm.
    const [, name = '', words = line] = /^(>|[^：]{2,4}(?=：))：?\s*(.+)$/.exec(line) ?? []
    const isNamed = name && (isGroup || name === '>')
    // A named line comes from that person, and a name unknown to `personNamed` throws. Otherwise
    // ">" and unnamed group lines are mine, and unnamed private lines are the other person's.
    const from = isNamed && name !== '>' ? personNamed(name) : isNamed || isGroup ? me : where
    const to = isGroup || from === me ? where.id : me.id
    deliver(from, { to, conversationType: isGroup ? 'GROUP' : 'C2C', time, ...readLine(isNamed ? words : line, from) })
  }
  // Set after the deliveries, so the script's number replaces any count they left.
  talkOf(me, isGroup ? `GROUP${where.id}` : `C2C${where.id}`).unread = unread
}

/**
 * All but the name is spread into `play`, so the order of the fields has to match its parameters.
 */
const TALKS: [name: string, end: string, unread: number, script: string][] = [
  [
    '周明远',
    '25',
    2,
    `
    > 周总好，我们想订 5 吨 6063 型材，能先看看颜色吗？
    色板刚打好样，您看哪个合适。
    [图片] /static/items/samples.webp
    > 香槟色不错，多久能交货？
    …
    [语音] 11 voice-samples.mp3
    > [语音] 3 voice-reply.mp3
    没问题，12 天交货。报价单和合同今天下午发您邮箱。
    > 好，收到就安排付款。
    [文件] 报价说明.txt 371
    您看下第三条，铝锭涨跌超过 3% 我们再议。`,
  ],
  [
    '赵临川',
    '70',
    1,
    `
    > 谷禾的续约谈得怎么样？
    陈经理那边想把账期从 30 天延到 45 天
    > 45 天可以，但要把年框量写进去
    行，我今天改好合同发方律师过一遍
    客户那边约了周四下午三点，你一起去吗？`,
  ],
  [
    '陈静',
    '140',
    0,
    `
    林总，上个月冷链到货有两次晚了四十多分钟
    > 看到了，是苏州那条线临时换车。这边已经把备用车加上了
    > [图片] /static/items/cups.webp
    > 顺便给您看看青砚的杯子，门店用得上的话我帮您问价
    这个好看，麻烦帮我问 500 只的价
    > 好的`,
  ],
  [
    '陆文竹',
    '200',
    3,
    `
    > 陆经理，恒温仓还有多大面积？
    目前空着 6,000 平，可以分租，最小 800 平
    [语音] 8 voice-warehouse.mp3
    [视频] /static/loading.mp4
    这是昨天拍的库内，地坪刚做完`,
  ],
  [
    '程亦航',
    '1 17:20',
    0,
    `
    林总，贵司 A 轮材料我看了，续约率这页能不能拆到月？
    > 可以，我让同事补。大概周三给您
    好的。另外我们合伙人下周在杭州，方便见一面吗？
    > 周二周三下午都可以
    [名片] 观澜资本 程亦航 投资经理`,
  ],
  [
    '方既白',
    '1 15:06',
    0,
    `
    采购合同我标注完了，验收那条一定要写期限
    [文件] 采购合同（标注版）.pdf 156120 wendang.pdf
    > 收到，谢谢方律师
    有空打个电话对一下
    [通话] 192`,
  ],
  [
    '陈屿',
    '1 11:38',
    0,
    `
    调度页的新稿
    [图片] /static/items/profiles.webp
    > 不对吧，这是型材[笑]
    发错了……这张是给恒锐做的案例图
    > 案例也挺好看的`,
  ],
  ['徐清禾', '2 16:12', 0, '> 清禾，保温板的导热系数测出来了吗？\n0.022，比上一版低一成\n> 漂亮'],
  ['周弈衡', '3 10:25', 0, '铜排到了 12 吨，价格比上周低 300\n[图片] /static/items/copper.webp\n> 先给我留 2 吨'],
  ['宋怀瑾', '4 14:50', 0, '> 宋老师，500 只杯子什么价？\n素面 28，描金 36，含木盒\n> 我跟客户说一下'],
  ['叶舒窈', '5 09:40', 0, '对接会的展位给您留在 B12\n> 太好了，位置靠门吗？\n进门左手第二个'],
  ['孟廷章', '6 18:02', 0, '明早六点发车，四台冷藏 9 米 6\n> 好，司机电话发我'],
  ['温若棠', '10 11:15', 0, '保温箱的检测报告出来了，各项合格\n> 辛苦'],
  [
    '长三角先进材料产业创新联合体秘书处 王思远',
    '17 09:00',
    0,
    '各会员单位：年度信息表请于月底前交回，格式见附件。\n> 收到，本周交',
  ],
  // People whom the ready account met over something that was published.
  ['韩嘉树', '1 19:45', 1, '您好，看到您发布的保温箱，最小起订量是多少？'],
  ['邓雅文', '1 10:08', 0, '您好，看了贵司的销售工程师岗位，我这边有两位合适的人选\n> 方便的话先发简历看看'],
  ['魏子淳', '2 20:31', 0, '您好，想请教一下冷链补贴怎么申请'],
]

/**
 * An empty owner stands for the ready account; `others` are names parted by single spaces.
 */
const GROUPS: [
  group: Omit<Group, 'avatar' | 'members'>,
  owner: string,
  others: string,
  end: string,
  unread: number,
  script: string,
][] = [
  [
    { id: '20260301', name: '华东铝材供需群', kind: 'Free', notice: '报价请写清牌号、规格和交货地，闲聊请私信。' },
    '周明远',
    '周弈衡 陈静 何以宁 罗启铭 孟廷章',
    '95',
    4,
    `
    周明远：今天 A00 铝锭 20,430，比昨天跌 60
    周弈衡：铜反倒涨了
    罗启铭：6061 板材 10 毫米的谁有现货？昆山交货
    周明远：有 3 吨，私信我
    何以宁：园区下周有场供需对接，想参加的找我报名`,
  ],
  [
    { id: '20260302', name: '北程产品组', kind: 'Free', notice: '' },
    '',
    '陈屿 赵临川',
    '1 18:20',
    0,
    `
    陈屿：新版调度页今晚灰度 10%
    赵临川：谷禾的门店先别放进去，他们在做活动
    > 同意，明早看数据再放量
    陈屿：好`,
  ],
  [
    { id: '20260303', name: '工商业储能样板项目', kind: 'Task', notice: '每周五下班前更新进度表。' },
    '',
    '徐清禾 何以宁 温若棠 方既白',
    '1 14:30',
    0,
    `
    何以宁：场地协议今天盖章了
    徐清禾：电池舱保温方案定稿，图纸在群文件
    徐清禾：[文件] 保温方案.pdf 128340 产品手册.pdf
    温若棠：并网检测排在 18 号`,
  ],
  [
    { id: '@TGS#2QV4EXPO', name: '春季对接会邀请群', kind: 'Invite', notice: '邀请一家企业报名，各得一张晚宴票。' },
    '叶舒窈',
    '宋怀瑾 顾南星 陈静',
    '3 16:05',
    0,
    '叶舒窈：海报出来了，大家帮忙转一转\n叶舒窈：[图片] /static/posters/expo.png\n顾南星：颜色很舒服',
  ],
]

/** Who the ready account doesn't know yet, beside those who only publish. */
const STRANGERS = ['韩嘉树', '邓雅文', '魏子淳', '江月明', '卢广进']
/**
 * A name in `STRANGERS` has to match exactly, or that person silently becomes a friend.
 */
const isFriend = ({ id, account }: Member) => id.startsWith('137') && !STRANGERS.includes(account.name)

for (const person of people.filter(isFriend)) befriend(me, person)
// Needs the friendships made just above, since the entry is taken for granted.
me.friends.get(personNamed('长三角先进材料产业创新联合体秘书处 王思远'))!.remark = '联合体王秘书长'
me.motto = '让每一箱生鲜准点到达'
me.position = '联合创始人'

/** A haulier who has written every day for years. */
const DAYS = [
  '今天 {count} 台车，六点半前到库\n> 好，{tons} 吨货，都码好板了\n装完出发，箱温 {cold} 度\n> 收到，一路平安',
  '> 老孟，明天要加一台，{tons} 吨去昆山\n行，我调小李过去\n> 谢谢，{cold} 度别高了\n放心',
  '高速有雾，{count} 台车都要晚四十分钟\n> 知道了，我跟门店说\n已下高速，箱温 {cold} 度\n> 好，签收单晚点传我',
  '签收单 {count} 张都传群里了\n> 看到了，少一张昆山的\n补上了，{tons} 吨那张\n> 齐了，辛苦',
]
// Runs from 800 down to 8 days ago, oldest first: 793 scripts of four lines make 3172 messages. It
// stops there to stay older than the same person's talk in `TALKS`, which ends 6 days ago.
for (let day = 800; day > 7; day--) {
  // The numbers follow from the day alone: day 8 gives count 5, tons 4, cold 1.
  const values: Record<string, number> = { count: 2 + (day % 5), tons: 3 + ((day * 7) % 11), cold: 1 + (day % 4) }
  // The template moves on by one a day, with an extra step every eighth day. Day 8 gives (40 + 1)
  // % 4 = 1, the second script.
  const script = DAYS[(day * 5 + (day >> 3)) % DAYS.length]!.replace(/\{(\w+)\}/g, (_, name: string) => String(values[name]))
  // The minute lies between 10 and 49, so it needs no padding; day 8 ends at "8 06:18".
  play(personNamed('孟廷章'), `${day} 06:${10 + (day % 40)}`, 0, script)
}

for (const [name, ...talk] of TALKS) play(personNamed(name), ...talk)
// The key has a direction: from the person to the ready account.
for (const [name, type] of [
  ['邓雅文', 1],
  ['韩嘉树', 2],
  ['魏子淳', 3],
] as const)
  relations.set(relationKey(personNamed(name), me), type)
me.blocked.add(personNamed('卢广进'))

for (const [group, owner, others, ...talk] of GROUPS) {
  const members: Group['members'] = new Map()
  const made: Group = { ...group, avatar: '', members }
  members.set(owner ? personNamed(owner) : me, { role: 'Owner', nameCard: '' })
  for (const name of others.split(' ')) members.set(personNamed(name), { role: 'Member', nameCard: '' })
  // Where nobody else is the owner, the ready account is already in the map as Owner and must not
  // be overwritten.
  if (owner) members.set(me, { role: 'Admin', nameCard: '北程 林知夏' })
  // Registered before its script plays, so the group can be found by id while its messages are
  // delivered.
  groups.set(group.id, made)
  play(made, ...talk)
}

// `play` sets the unread count just for the ready account; this clears the counts in the talks of
// everyone after the first entry of `people`.
for (const { talks } of people.slice(1)) for (const talk of talks.values()) talk.unread = 0

/**
 * Pushes straight into `requests` instead of calling `askFriendship`, so the time can lie in the
 * past and no `onRequest` listener is called. `momentOf` gives seconds, hence the factor 1000.
 */
const ask = (name: string, greeting: string, when: string) =>
  requests.push({
    id: requests.length + 1,
    from: personNamed(name),
    to: me,
    greeting,
    time: momentOf(when) * 1000,
    status: 'Pending',
  })
ask('魏子淳', '我是子淳文化的小魏，想请教展会的事', '2 20:30')
ask('江月明', '林总好，对接会上见过，月明茶业江月明', '240')
