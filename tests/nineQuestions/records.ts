/*
 * Lists the records that users change on their phones, and how a test changes, saves and reads
 * back each of them. For an entry, `prepare` first makes the record through the API and answers
 * with ids, which are put into the addresses in `page` and `there`. Its two changes then type a
 * text into the open page, the button in `press` saves, and the answer from `there` is searched
 * for the text. A change never saves by itself, so the caller decides when that happens and on
 * which phone.
 */
import type { Page } from '@playwright/test'
import { api, makeFriend } from '../support'
import { becomeRecruiter, CREDIT, creditPage, keepCompany, type User } from './rows'

/** A record that users change, perhaps on two phones. In addresses, `{phone}` stands for the number of the user. */
export interface Kept {
  /**
   * Becomes the title of the test, so it has to differ from entry to entry: Playwright refuses two
   * tests of one file with the same title.
   */
  what: string
  /** Makes what there has to be before; `{name}` in addresses stands for what it answers under that name. */
  prepare?: (user: User) => Promise<Record<string, string> | void>
  /**
   * Written without a leading slash, which is put before it when the page is opened.
   */
  page: string
  /** Two changes that have nothing to do with each other: the text stands in the record then. */
  changes: [Change, Change]
  /**
   * The full name of the button. If several match, the last is pressed.
   */
  press: string
  /** The path under which the server tells what there is now. */
  there: string
  /** It belongs to the company for which the user acts. */
  isCompanys?: boolean
}

/**
 * Ends once the text is in the form; nothing has been sent as a record by then.
 */
type Change = (page: Page, text: string) => Promise<unknown>

/**
 * Finds the field by its label or its placeholder, whichever it has. The last match counts, so in
 * a list of equal entries the one at the bottom is written to.
 */
const write =
  (name: string): Change =>
  (page, text) =>
    page
      .getByLabel(name, { exact: true })
      .or(page.getByPlaceholder(name, { exact: true }))
      .last()
      .fill(text)

/** Adds an entry that holds the text. */
const add =
  (button: string, fields: Record<string, string>): Change =>
  async (page, text) => {
    // The new entry has to exist before anything is typed: `write` takes the last field of a name,
    // which is then the one just added and not an older entry's.
    await page.getByRole('button', { name: button }).click()
    // An empty value marks the place of the text. With { 单位: '', 职务: '顾问' } and the text "abc", 单位
    // gets "abc" and 职务 gets 顾问.
    for (const [name, value] of Object.entries(fields)) await write(name)(page, value || text)
  }

/** A role counts once somebody has it. */
const addRole: Change = async (page, text) => {
  // Names the role in a dialog, then finds its section by that name and puts one person in it.
  // Without the last steps the role would be empty and not count.
  await page.getByRole('button', { name: '添加角色' }).click()
  await write('请输入角色名称')(page, text)
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.locator('section').filter({ hasText: text }).getByRole('button', { name: '添加成员' }).click()
  await page.getByRole('checkbox', { name: '用户' }).last().click()
  // The number of people chosen follows these words in the button, so only the beginning is
  // compared.
  await page.getByRole('button', { name: /^确定选择/ }).click()
}

/**
 * Needs the company first, since the list is asked for by its id, which is the user's number. The
 * company is new, so the first entry of the list is the manager just added, and its id fills
 * `{manager}`.
 */
async function addManager(user: User) {
  await keepCompany(user)
  const manager = { id: user.phone, name: '苏晚晴', position: 'CFO', introduction: '二十年' }
  await api(user.page, user.token, `${CREDIT}/executiveteam`, manager)
  const [{ id }] = await api(user.page, user.token, `${CREDIT}/executiveteam/list?esId=${user.phone}`)
  return { manager: id }
}

export const RECORDS: Kept[] = [
  {
    what: 'one’s business card',
    // The card exists before either phone opens the page, so both changes work on a saved card and
    // not on an empty form.
    async prepare({ page, token }) {
      const card = { cardName: '苏晚晴', cardMobile: '13912345678', jobList: [] }
      await api(page, token, '/client/mine/profile/contact-card/save', card)
    },
    page: 'packageChat/pages/myBusinessCard',
    changes: [write('姓名'), add('添加单位与职务', { 单位: '', 职务: '顾问' })],
    press: '保存名片',
    there: '/client/mine/profile/detail',
  },
  {
    what: 'what one tells recruiters',
    page: 'packageTalent/pages/talentProfileComplete/talentProfileComplete',
    changes: [write('意向地区'), write('个人优势')],
    press: '保存',
    there: '/client/zhaopin/resume/getUserResume',
  },
  {
    what: 'what the AI is to know',
    page: 'packageQuorvaneProfile/pages/profileOther/profileOther',
    changes: [add('添加类别', { 类别: '', 内容: '苹果' }), add('添加类别', { 类别: '', 内容: '香蕉' })],
    press: '保存',
    there: '/personalization/userPersonalizationSet/get',
  },
  {
    what: 'a job for which the AI finds people',
    async prepare({ page, token }) {
      const job = { jobName: '茶艺师', companyTeamName: '晚晴茶业', jobType: 'full_time', jobDescription: '会泡茶' }
      // The answer's id fills `{job}` in both addresses, so the editor and the later reading
      // concern the same job.
      return { job: (await api(page, token, '/client/candidate/jobs', job)).id }
    },
    page: 'packageTalent/pages/candidateJobEditor/candidateJobEditor?jobId={job}',
    changes: [write('职位名称'), write('工作地点')],
    press: '保存',
    there: '/client/candidate/jobs/{job}',
  },
  {
    what: 'a job that a company offers',
    // The order is fixed: only after the user has become a recruiter is there a company whose id
    // the job can carry, and only after the job is added does the list hold its id.
    async prepare(user) {
      const ask = (path: string, data?: object) => api(user.page, user.token, path, data)
      await becomeRecruiter(user)
      const { itypelist } = await ask('/client/mine/identity/item/list')
      const job = {
        postName: 'C++ 工程师',
        postId: 1,
        address: '武夷山',
        industryTagName: '冷链物流',
        companyId: itypelist[0].id,
      }
      await ask('/client/zhaopin/job/addJob', job)
      // The empty body is not idle: it makes this a request with data, where leaving it out would
      // ask without.
      const { list } = await ask('/client/zhaopin/company/getCompanyJob', {})
      return { job: list[0].id }
    },
    page: 'packageTalent/pages/talentJobPublish/talentJobPublish?id={job}',
    changes: [write('岗位职责'), write('任职要求')],
    press: '保存',
    there: '/client/zhaopin/job/getJobInfo/{job}',
  },
  {
    what: 'an item in the market',
    async prepare({ page, token }) {
      const item = { name: '旧标题', labels: '行情', content: '正文', thumbnailPath: '/client/storage/fetch/png1.png' }
      return { item: (await api(page, token, '/client/career/consult-imagetexts/', item)).id }
    },
    page: 'packagePublish/publish/information?mode=edit&id={item}',
    changes: [write('标题'), write('资讯内容')],
    press: '编辑',
    there: '/client/career/consult-imagetexts/{item}',
  },
  {
    what: 'what one’s company tells of itself',
    page: 'packageSettings/pages/enterpriseProfileEdit/enterpriseProfileEdit',
    changes: [write('企业简称'), write('企业简介')],
    press: '保存',
    there: '/client/enterprise/profile/detail',
    isCompanys: true,
  },
  {
    what: 'what colleagues know of oneself',
    page: 'packageSettings/pages/employeeProfileEdit/employeeProfileEdit',
    changes: [write('员工昵称'), write('个人简介')],
    press: '保存',
    there: '/client/enterprise/employee/profile/detail',
    isCompanys: true,
  },
  {
    what: 'who owns one’s company',
    // One shareholder is there from the start, so both phones add to a list that already holds
    // something.
    async prepare({ page, token }) {
      await api(page, token, '/client/credit/shareholders/batchSaveData', [{ name: '苏晚晴', identity: '创始人', asset: '5' }])
    },
    page: 'packageCredit/pages/shareholderAuth/shareholderAuth',
    changes: [
      add('添加股东', { 股东姓名: '', 股东身份: '创始人', 股东资产: '5' }),
      add('添加股东', { 股东姓名: '', 股东身份: '投资人', 股东资产: '6' }),
    ],
    press: '保存',
    there: '/client/credit/shareholders/list',
  },
  {
    what: 'a manager in a credit file',
    prepare: addManager,
    page: `${creditPage('ciExecEdit')}&id={manager}`,
    changes: [write('高管姓名'), write('50字以内，如：20年行业经验')],
    press: '保存高管信息',
    there: `${CREDIT}/executiveteam/list?esId={phone}`,
  },
  {
    what: 'the managers in a credit file, edited together',
    prepare: addManager,
    page: 'packageCreditFill/pages/creditInfoFill/creditInfoFill?enterpriseEsId={phone}&step=4',
    changes: [write('高管姓名'), write('50字以内，如：20年行业经验')],
    press: '保存修改',
    there: `${CREDIT}/executiveteam/list?esId={phone}`,
  },
  {
    what: 'a team for a plan',
    async prepare({ page, phone, token }) {
      // The friend is somebody to tick when `addRole` looks for members; the team itself starts
      // with the user alone.
      await makeFriend(page, phone)
      const teamMembers = [{ userId: phone, roleName: '项目负责人' }]
      return { team: (await api(page, token, '/ai/work/createTeam', { teamName: '展会组', teamMembers })).teamId }
    },
    page: 'packageSettings/my/myTeam/editTeamNew?teamId={team}&fromPlan=1',
    changes: [addRole, addRole],
    press: '确定',
    there: '/ai/work/getTeamInfo?teamId={team}',
  },
]
