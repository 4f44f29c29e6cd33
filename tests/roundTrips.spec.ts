import { CAREER_ITEM_KINDS } from '@/features/items/kinds'
import { fillAll, missingOn, valuesIn } from './roundTrips/form'
import { RECORDS } from './nineQuestions/records'
import { CREDIT, creditPage, keepCompany, makePlan, proveAll, ROWS, TEXT, type Row, type User } from './nineQuestions/rows'
import { newText, watchRequests } from './nineQuestions/user'
import { api, chooseIdentity, expect, newDemoPhone, newPerson, newPhone, reopen, storeSession, test } from './support'

/**
 * Whatever a user enters comes out again: on the page where others look for it, and in the form that changes it, from which it goes
 * back unchanged. The form is filled in without a list of its fields, so that a new one is asked about too.
 */

/** How a form is reached and sent. The tables of the nine questions know that of most. */
type Way = Pick<Row, 'prepare' | 'page' | 'open' | 'fields' | 'fill' | 'press' | 'there'> & {
  isCompanys?: boolean
  /** Sends what the form has only added. */
  thenPress?: string
}

/** In addresses, `{id}` stands for the new record, and `{phone}` for the number of the user. */
interface Kind {
  what: string
  way?: Way
  /** Rows of the form that the way fills in, or that are no fields. */
  skip?: RegExp
  /** The page that shows it, and what has to be pressed there to see all. */
  shown?: string
  open?: (string | RegExp)[]
  /** Fields of which that page says nothing on purpose. */
  unseen?: string[]
  /** The form that changes it, its button where that has another name, and where the server tells the whole record. */
  changed?: string
  press?: string
  record?: string
}

const credit = (what: string, list: string, form: string, unseen?: string[]): Kind => ({
  what: `${what} in a credit file`,
  shown: creditPage(list),
  unseen,
  changed: `${creditPage(form)}&id={id}`,
})

const PROFILE = 'packageBenefactor/benefactor/recommendDetails/recommendDetails?id={phone}'
const PROFILE_FORM = {
  page: 'packageSettings/pages/SocialProfile/SocialProfile',
  there: '/client/mine/social/profile/detail',
}
const PLAN = 'packageWorkPlan/pages/planSpareDetail/planSpareDetail?id={plan}'

async function makeGroup({ page, phone, token }: User) {
  const group = `g${phone}`
  await api(page, token, `/client/im/group/create?groupId=${group}&ownerId=${phone}&memberIds=${await newPerson(page)}`)
  return { group }
}

const KINDS: Kind[] = [
  ...CAREER_ITEM_KINDS.map(({ form, detail, segment }) => ({
    what: `an item of the kind ${form}`,
    way: { page: `packagePublish/publish/${form}`, press: '发布', there: '/client/career/items/ownRelease' },
    shown: `packageDetails/details/${detail}?id={id}`,
    open: ['查看更多', /^\d+号A&B$/],
    changed: `packagePublish/publish/${form}?mode=edit&id={id}`,
    press: '编辑',
    record: `/client/career/${segment}/{id}`,
  })),
  // The lists name what counts. Proofs are for the reviewers.
  credit('a shareholder', 'ciShareholderList', 'ciShareholderAdd'),
  credit('a manager', 'ciExecList', 'ciExecEdit', ['资质证书编号（选填）']),
  credit('a product', 'ciProductList', 'ciProductEdit', ['点击上传', '代表案例/客户（选填）']),
  credit('a qualification', 'ciQualList', 'ciQualAdd', ['点击上传']),
  credit('a milestone', 'ciImage', 'ciDeedEdit', ['点击上传', '点击上传', '报道链接']),
  {
    what: 'the finances in a credit file',
    way: {
      prepare: keepCompany,
      page: creditPage('ciFinance'),
      press: '保存',
      there: `${CREDIT}/financialoverview/info?esId={phone}`,
    },
    changed: creditPage('ciFinance'),
  },
  { what: 'an offer of help', shown: 'packageBenefactor/benefactor/helpingDetails/helpingDetails?id={id}' },
  { what: 'a request for help', shown: 'packageBenefactor/benefactor/seekingDetails/seekingDetails?id={id}' },
  {
    what: 'a request for an introduction',
    shown: 'packageBenefactor/benefactor/resourceRightsDetail/resourceRightsDetail?id={id}',
  },
  {
    what: 'a post',
    shown: 'packageBenefactor/benefactor/freeReleaseDetails/freeReleaseDetails?id={id}',
    changed: 'packageSettings/pages/myFreeEdit/myFreeEdit?id={id}',
    press: '保存',
  },
  {
    what: 'a business card',
    way: {
      page: 'packageChat/pages/myBusinessCard',
      open: ['添加单位与职务'],
      press: '保存名片',
      there: '/client/mine/profile/detail',
    },
    changed: 'packageChat/pages/myBusinessCard',
  },
  { what: 'an identity', skip: /身份/, shown: 'packageSettings/my/Identity/Identity', unseen: ['点击上传', '点击上传'] },
  { what: 'a line about somebody in the news', shown: PROFILE },
  {
    what: 'how somebody presents themselves',
    way: { ...PROFILE_FORM, press: '保存' },
    skip: /认证|数字人/,
    shown: PROFILE,
    changed: PROFILE_FORM.page,
  },
  {
    what: 'what the elite network reviews',
    way: { ...PROFILE_FORM, prepare: proveAll, press: '提交审核' },
    shown: PROFILE,
  },
  {
    what: 'the name of a group',
    way: {
      prepare: makeGroup,
      page: 'packageChat/pages/groupManage?groupID={group}',
      open: [/ID: @TGS/],
      press: '确认',
      there: '/client/im/group/list?userId={phone}',
    },
    shown: 'packageChat/pages/groupConversations',
  },
  {
    what: 'the days of a plan',
    way: { prepare: makePlan, page: PLAN, open: [/^计划时间/], press: '保存', there: '/ai/items/itemPlan' },
    shown: PLAN,
  },
  {
    what: 'a task in a plan',
    way: {
      ...ROWS.find(({ what }) => what === 'a plan that begins')!,
      open: [/执行计划/, /AI智能推荐/, '采纳并创建', /执行计划/, '添加任务'],
      fill: undefined,
      press: '保存',
      thenPress: '确认执行',
    },
    skip: /日期|用户/,
    shown: 'packageCore/pages/taskBoard/taskBoard?published=1&itemId={plan}',
    // The server tells nobody.
    unseen: ['预计耗时'],
  },
  { what: 'a team of friends', skip: /添加团员/, shown: 'packageSettings/my/myTeam/myTeam' },
  { what: 'a report on a task', shown: 'packageCore/pages/taskBoard/progressDetail?taskId={task}' },
  {
    what: 'what somebody tells recruiters',
    skip: /意向/,
    shown: 'packageTalent/pages/talentResumeDetail/talentResumeDetail?id={id}',
    changed: 'packageTalent/pages/talentProfileComplete/talentProfileComplete',
  },
  {
    what: 'a job that a company offers',
    skip: /岗位名称|行业/,
    shown: 'packageTalent/pages/talentJobDetail/talentJobDetail?postId={id}',
    changed: 'packageTalent/pages/talentJobPublish/talentJobPublish?id={id}',
    press: '保存',
  },
  {
    what: 'a job for which the AI finds people',
    shown: 'packageTalent/pages/candidateJobDetail/candidateJobDetail?jobId={id}',
    // Only the AI reads it.
    unseen: ['职位描述'],
    changed: 'packageTalent/pages/candidateJobEditor/candidateJobEditor?jobId={id}',
    press: '保存并发布',
  },
  {
    what: 'what work somebody looks for',
    way: {
      page: 'packageSettings/pages/ResumeInfo/ResumeInfo',
      press: '保存',
      there: '/client/my/userJobExpectation/detail',
    },
    changed: 'packageSettings/pages/ResumeInfo/ResumeInfo',
  },
  { what: 'the shareholders of one’s company', changed: 'packageCredit/pages/shareholderAuth/shareholderAuth' },
  { what: 'what one’s company tells of itself', changed: 'packageSettings/pages/enterpriseProfileEdit/enterpriseProfileEdit' },
  { what: 'what colleagues know of oneself', changed: 'packageSettings/pages/employeeProfileEdit/employeeProfileEdit' },
]

/** What the server tells, but for when something was changed; some records are replaced. */
const contentOf = (told: string) => JSON.parse(told, (name, value) => (/^(id$|create|update)/.test(name) ? undefined : value))

for (const { what, skip, shown, unseen = [], changed, record, ...kind } of KINDS) {
  const way: Way = kind.way ?? [...ROWS, ...RECORDS].find(row => row.what === what)!

  test(`${what} comes out as it was entered`, async ({ page }) => {
    test.slow()
    const phone = way.isCompanys ? newDemoPhone() : newPhone()
    const { token } = await storeSession(page, phone)
    if (way.isCompanys) await chooseIdentity(page, token, (await api(page, token, '/client/account/identity/list'))[1])
    const places: Record<string, string> = { phone, ...(await way.prepare?.({ page, phone, token })) }
    await page.request.post('/sandbox/control/review', { data: { phone } })
    // The AI would add tags of its own.
    await page.route('**/tag-suggestions', route => route.fulfill({ json: { code: 200, data: [] } }))
    const settle = watchRequests(page)
    const put = (address: string) => address.replace(/{(\w+)}/g, (_, name) => places[name]!)
    const button = (name: string) => page.getByRole('button', { name, exact: true }).last()
    async function open(address: string) {
      await reopen(page, `/${put(address)}`)
      await settle()
    }
    async function read(path: Row['there']) {
      const [address, data] = typeof path === 'string' ? [path] : path
      const method = data ? 'POST' : 'GET'
      const answer = await page.request.fetch(`/sandbox${put(address)}`, { method, headers: { satoken: token }, data })
      return answer.text()
    }

    await open(way.page)
    for (const name of way.open ?? []) await page.getByRole('button', { name }).last().click()
    if (skip) {
      for (const [name, value] of Object.entries(way.fields ?? {})) {
        const field = page.getByLabel(name, { exact: true }).or(page.getByPlaceholder(name, { exact: true }))
        await field.last().fill(value.replace(TEXT, newText()))
      }
      await way.fill?.(page, newText())
    }
    await button(way.press).click({ trial: true })
    const entries = await fillAll(page, skip)
    const values = await valuesIn(page)
    await button(way.press).click()
    if (way.thenPress) await button(way.thenPress).click()
    await settle()
    let told = ''
    async function findId() {
      told = await read(way.there)
      return (places.id = /"id":"?(\d+)/.exec(told)?.[1] ?? '')
    }
    // A busy phone may be slow to send it.
    if (`${shown}${changed}`.includes('{id}')) await expect.poll(findId).not.toBe('')
    else await findId()
    const stored = record ? await read(record) : told

    if (shown) {
      await open(shown)
      await page.getByText(entries.at(-1)![1].split('\n')[0]!).first().waitFor()
      for (const name of kind.open ?? []) {
        const more = page.getByRole('button', { name }).first()
        if (await more.count()) await more.click()
      }
      await expect.poll(() => missingOn(page, entries)).toEqual(unseen)
    }
    if (changed) {
      await open(changed)
      await expect.poll(() => valuesIn(page)).toEqual(values)
      await button(kind.press ?? way.press).click()
      await settle()
      expect(contentOf(await read(record ?? way.there))).toEqual(contentOf(stored))
    }
  })
}
