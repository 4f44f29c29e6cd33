/*
 * Creates the business people of the chat as accounts with a member record, and gives them and the
 * publishers the lines they speak by themselves. All of it runs once, when the module loads: the
 * publishers get their shared answers first, then the rows become `contacts`. Other code picks a
 * contact by exact name through `personNamed`.
 */
import { people as publishers } from '../people'
import { createAccount, demoAccount } from '../world'
import { memberOf, type Member } from './members'

/**
 * `work` is company and position joined by a hyphen; an empty `picture` means no avatar.
 */
type Row = [name: string, picture: string, work: string, motto: string, answers: readonly string[]]

/** Business people whom the ready account knows or meets. Anybody can sign in as one of them, with the numbers from 13700010001 on. */
const ROWS: Row[] = [
  [
    '周明远',
    'zhoumingyuan',
    '恒锐铝业-销售总监',
    '做铝材二十年，交期说到做到',
    ['没问题，我让生产排上。', '单价还可以谈，您大概什么时候要货？', '我在车间，十分钟后给您回电话。'],
  ],
  [
    '陈静',
    'chenjing',
    '谷禾烘焙-采购经理',
    '只找长期合作的供应商',
    ['好的，我先问一下仓库。', '能不能先寄两个样品过来？', '这个价我得跟老板报一下。'],
  ],
  ['陆文竹', 'luwenzhu', '嘉和仓储-招商主管', '恒温仓现房，随时看仓', ['可以，我把平面图发给您。', '明天上午十点您方便来看吗？']],
  [
    '徐清禾',
    'xuqinghe',
    '澄一新材料-研发工程师',
    '',
    ['数据我核对完发您。', '这个配方耐温没问题，耐候还要再测一周。', '收到，我记一下。'],
  ],
  ['周弈衡', 'zhouyiheng', '华屹线材-总经理', '诚信经营，现款现货', ['行，就按上次的价走。', '铜价今天又涨了，要订就趁早。']],
  ['赵临川', 'zhaolinchuan', '北程科技-市场负责人', '', ['好，我来跟。', '下午例会一起说吧。', '客户那边我约了周四。']],
  ['陈屿', 'chenyu', '北程科技-产品经理', '少即是多', ['明白，我改一版。', '这个需求排到下个迭代可以吗？']],
  ['宋怀瑾', 'songhuaijin', '青砚陶瓷-创始人', '一只杯子，七十二道手', ['多谢关照。', '这一窑周五出，我挑好的给您留着。']],
  ['何以宁', 'heyining', '临港园区-项目经理', '', ['流程我走快一点。', '还差一份营业执照复印件。']],
  [
    '方既白',
    'fangjibai',
    '律衡律师事务所-合伙人',
    '合同、股权、争议解决',
    ['我看完合同给您标注。', '这一条建议改成“书面确认后生效”。'],
  ],
  ['叶舒窈', 'yeshuyao', '苏杭会展-策展人', '春季对接会报名中', ['展位图稍后发群里。', '好的，给您留了两张票。']],
  ['孟廷章', '', '远桥物流-运营总监', '', ['车已经安排了。', '到货前我让司机给您电话。']],
  ['温若棠', 'wenruotang', '禾泰检测-客户经理', '', ['报告三个工作日出。', '样品收到了，编号稍后发您。']],
  [
    '程亦航',
    'chengyihang',
    '观澜资本-投资经理',
    '看先进制造与冷链',
    ['材料我先看，周五前给您反馈。', '方便的话，下周来杭州聊聊。'],
  ],
  ['顾南星', 'gunanxing', '映川设计-主理人', '', ['第二稿今晚给您。', '颜色我觉得再沉一点更好。']],
  [
    '长三角先进材料产业创新联合体秘书处 王思远',
    '',
    '长三角先进材料产业创新联合体-秘书长',
    '服务会员企业',
    ['已登记，谢谢配合。'],
  ],
  ['罗启铭', '', '启铭自动化-工程师', '', ['好的。', '图纸我晚上看。']],
  ['韩嘉树', '', '鼎和机电-采购', '', ['请问最小起订量是多少？', '好，我回去商量一下。']],
  ['邓雅文', '', '恒禾人力-招聘顾问', '帮好公司找对的人', ['您期望的薪资范围是多少？', '好的，我把您的情况转给用人部门。']],
  ['江月明', '', '月明茶业-创始人', '武夷山岩茶，自家山场', ['谢谢通过！回头给您寄点新茶。']],
  ['魏子淳', '', '子淳文化-负责人', '', ['您好，想请教一下展会的事。']],
  ['卢广进', '', '广进贸易', '', ['在吗？']],
]

/** What those say who publish business items. */
const PUBLISHER_ANSWERS = [
  '您好，感谢关注！您需要多少数量？',
  '可以的，具体要求您发我看看。',
  '方便的话留个电话，我让同事联系您。',
]
// The ready account is left out here, since a member with `answers` is made to speak while no
// phone is signed in.
for (const account of publishers) if (account !== demoAccount) memberOf(account).answers = PUBLISHER_ANSWERS

/**
 * The phone number comes from the row's place: row 1 gives 13700010001, row 22 gives 13700010022.
 * Inserting a row in the middle therefore renumbers those after it, and more than 99 rows would
 * make the number too long.
 */
export const contacts: readonly Member[] = ROWS.map(([name, picture, work, motto, answers], i) => {
  // Without a hyphen the whole text is the company and the position stays empty, as with 广进贸易.
  const [company = '', position = ''] = work.split('-')
  const avatar = picture && `/static/people/${picture}.webp`
  const phone = `137000100${String(i + 1).padStart(2, '0')}`
  const account = createAccount(phone, { name, avatar, company, fresh: false })
  return Object.assign(memberOf(account), { position, motto, answers })
})

export function personNamed(name: string): Member {
  // The first exact match wins; a misspelt name throws instead of giving undefined.
  const found = contacts.find(({ account }) => account.name === name)
  if (!found) throw new Error(`Nobody is called ${name}`)
  return found
}
