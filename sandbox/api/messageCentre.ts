/*
 * Holds two inboxes per account, platform announcements and system notices, and serves their
 * lists, unread counts and read marks. The demo account starts with sample rows and the others
 * with none. Other modules add notices through notify, which puts them at the front as unread. The
 * lists aren't sorted when read, so their order is the order of the arrays, newest first. A
 * readStatus of 0 means unread throughout.
 */
import { Hono } from 'hono'
import { ok, pageOf, refuse, type Call, type Env, type Family } from '../server'
import { demoAccount, HOUR, perAccount, timeText, type Account } from '../world'

const localTime = (hoursAgo: number): string => timeText(Date.now() - hoursAgo * HOUR)
/**
 * Announcement bodies go out as base64 of their UTF-8 bytes, so the reader has to decode them as
 * UTF-8 for the Chinese text to survive.
 */
const html = (text: string): string => Buffer.from(text).toString('base64')

interface Announcement {
  id: number
  name: string
  sendTime: string
  readStatus: 0 | 1
  content: string
}

const ANNOUNCEMENTS: [name: string, body: string][] = [
  [
    '企业信用档案上线新的评分说明',
    '<p>信用分由<strong>经营、履约、司法、舆情</strong>四部分组成，现在每一项都能看到得分理由和改进办法。</p><table><tr><th>部分</th><th>占比</th></tr><tr><td>经营</td><td>40%</td></tr><tr><td>履约</td><td>30%</td></tr><tr><td>司法</td><td>20%</td></tr><tr><td>舆情</td><td>10%</td></tr></table>',
  ],
  [
    '春季对接会报名开始',
    '<p>4 月 18 日下午，苏州工业园区。三个专场：储能设备、食品包装、精密加工。</p><ul><li>每家企业两个名额</li><li>报名截止 4 月 10 日</li></ul><p><img src="/static/posters/expo.png" alt="对接会海报"></p>',
  ],
  [
    '如何写好一条供应信息',
    '<ol><li>标题写清品名和规格</li><li>配三张实物照片</li><li>写明起订量和交期</li></ol><p><input type="checkbox" checked> 已核对联系方式<br><input type="checkbox"> 已上传资质</p>',
  ],
]

const announcementsOf = perAccount<Announcement[]>(account =>
  account === demoAccount
    ? Array.from({ length: 23 }, (_, i) => {
        // The first three rows use the written texts and the rest are made up from the index: row
        // 3 is issue 37 with 341 supplies and 149 requests.
        const [name, body] = ANNOUNCEMENTS[i] ?? [
          `商机周报 第 ${40 - i} 期`,
          `<p>本周新增供应 ${320 + i * 7} 条、求购 ${140 + i * 3} 条，成交活跃的行业是新材料和食品。</p>`,
        ]
        // Ids fall from 900 to 878 and times go back 84 hours a row, starting 5 hours ago, so both
        // agree with newest first. The first two rows are unread.
        return { id: 900 - i, name, sendTime: localTime(5 + i * 84), readStatus: i < 2 ? 0 : 1, content: html(body) }
      })
    : [],
)

/**
 * pageCode and pageParams say where the button leads; a notice that leads nowhere has neither.
 */
interface Notice {
  id: number
  businessType: number
  content: string
  sendTime: string
  readStatus: 0 | 1
  buttonText?: string
  pageCode?: string
  pageParams?: unknown
}

/**
 * pageParams comes as an object in one notice and as JSON text in others, so a reader has to
 * handle both. The joinApplyId 57 is the first application in joinApplications.ts.
 */
const NOTICES: Omit<Notice, 'id' | 'sendTime' | 'readStatus'>[] = [
  {
    businessType: 1,
    content: '《华东工商业储能市场简报》已生成，共 12 页。',
    buttonText: '去查看',
    pageCode: 'GENERATE_EXECUTE_RECORD_DETAIL',
    pageParams: { taskId: '301' },
  },
  {
    businessType: 5,
    content: '苏州澄一新材料有限公司的信用报告已完成。',
    buttonText: '查看报告',
    pageCode: 'GENERATE_CREDIT_REPORT_DETAIL',
    pageParams: JSON.stringify({ companyId: '2001' }),
  },
  {
    businessType: 0,
    content: '陈屿申请加入您的企业，请尽快审核。',
    buttonText: '去审核',
    pageCode: 'ENTERPRISE_JOIN_APPLY_AUDIT_DETAIL',
    pageParams: JSON.stringify({ joinApplyId: 57 }),
  },
  { businessType: 0, content: '您的个人身份认证已通过。', buttonText: '查看身份', pageCode: 'APPLY_PERSON_IDENTITY_AUTH' },
  {
    businessType: 0,
    content: '企业认证资料缺少一张营业执照照片，请补充。',
    buttonText: '去补充',
    pageCode: 'APPLY_ENTERPRISE_CERT_DETAIL',
  },
  { businessType: 3, content: '您发布的“工业级硅胶密封件”已有 26 人浏览。' },
  { businessType: 2, content: '任务“整理三月报价单”已完成。' },
  { businessType: 4, content: '决策分析“是否在杭州设仓”有了新的数据。' },
]

/**
 * Ids run from 70 down to 63, with the first three notices unread. Each row is a copy, so marking
 * one read leaves NOTICES as it was.
 */
const noticesOf = perAccount<Notice[]>(account =>
  account === demoAccount
    ? NOTICES.map((notice, i) => ({ ...notice, id: 70 - i, sendTime: localTime(1 + i * 19), readStatus: i < 3 ? 0 : 1 }))
    : [],
)

/**
 * Starts well above the initial ids 63 to 70, so a new notice can't share an id with one of them,
 * which the lookup by id relies on.
 */
let nextId = 1000

export function notify(account: Account, notice: Omit<Notice, 'id' | 'sendTime' | 'readStatus'>): void {
  // Going to the front keeps the newest notice on the first page.
  noticesOf(account).unshift({ ...notice, id: nextId++, sendTime: timeText(), readStatus: 0 })
}

const unread = (rows: { readStatus: 0 | 1 }[]): number => rows.filter(({ readStatus }) => readStatus === 0).length

/**
 * The total counts all rows before the page is cut, so a client can tell how many pages there are.
 * The rows stand beside code and msg, not inside a data field.
 */
function listed(c: Call, all: object[]) {
  const { pageNum, pageSize } = c.req.query()
  return { code: 0, msg: '查询成功', total: all.length, rows: pageOf(all, pageNum, pageSize) }
}

export default {
  signedIn: new Hono<Env>()
    .get('/client/message/platform/statistics', c =>
      c.json(
        ok({
          systemNoReadCount: unread(noticesOf(c.var.account)),
          platformNoReadCount: unread(announcementsOf(c.var.account)),
          silentFriendNoReadCount: 0,
        }),
      ),
    )
    .get('/client/message/platform', c => c.json(listed(c, announcementsOf(c.var.account))))
    .put('/client/message/platform/read/:id', c => {
      // The id in the path is text, so the number is turned into text before comparing.
      const found = announcementsOf(c.var.account).find(({ id }) => String(id) === c.req.param('id'))
      if (!found) return c.json(refuse('消息不存在'))
      found.readStatus = 1
      return c.json(ok())
    })
    .get('/client/system/notices/unread-count', c => c.json(ok(unread(noticesOf(c.var.account)))))
    // The list leaves out where each notice leads.
    .get('/client/system/notices', c =>
      c.json(
        listed(
          c,
          noticesOf(c.var.account).map(notice => ({ ...notice, pageCode: undefined, pageParams: undefined })),
        ),
      ),
    )
    .get('/client/system/notices/:id', c => {
      // This answer has the pageCode and pageParams that the list drops, so a client must open a
      // notice to learn where it leads.
      const found = noticesOf(c.var.account).find(({ id }) => String(id) === c.req.param('id'))
      if (!found) return c.json(refuse('通知不存在'))
      // Opening a notice marks it read. The mark is set on the stored row, so the unread counts
      // fall and this answer already shows 1.
      found.readStatus = 1
      return c.json(ok(found))
    }),
} satisfies Family
