/*
 * Lists whatever users can create, send or pay for, with all that a test needs to do it once and
 * to count afterwards how often it has happened. The helpers at the top bring a user into the
 * state that a row starts from, by calling the API or the sandbox and not the interface. For each
 * row the spec file has its rounds of questions run: `prepare` comes first, then the page is
 * opened, filled and sent, and `there` tells what the server has. Rows share no state, but the
 * rounds of one row repeat its steps, so these have to work for a new user each time.
 */
import type { Page } from '@playwright/test'
import { api, chooseFile, giveBeans, makeFriend, newPerson, SMS_CODE } from '../support'

/**
 * The spec file holds a record with one function for each of these, so a new question does not
 * compile until it has an answer there. It also has to be put into a round, or it is never asked.
 */
export type Question =
  /** The user goes back while nothing reaches the server. */
  | 'unsent'
  /** The session ends, and the same user signs in again. */
  | 'session'
  /** The button is pressed twice. */
  | 'twice'
  /** The answer is lost, and the button pressed again. */
  | 'lost'
  /** The app restarts. */
  | 'restart'
  /** The user goes back before a late answer, and presses again. */
  | 'late'
  /** The user gives up, and somebody else signs in before the line is back. */
  | 'other'

/**
 * Whoever a row or a record is prepared for. The session belongs to `page`, and `token` lets the
 * helpers call the API for the same user.
 */
export interface User {
  page: Page
  /**
   * More than a way to sign in: the rows also use it as the user's id and as the id of the company
   * in a credit file.
   */
  phone: string
  token: string
}

/** What the server tells of things that hold no text. */
interface Told {
  /**
   * For answers that are plain lists.
   */
  length: number
  /**
   * In hundredths of a bean: 5000 stands for 50 beans.
   */
  balance: number
  /**
   * Absent until the user has given an opinion; `false` is an opinion too.
   */
  helpful?: boolean
  /**
   * Absent as long as there is no digital human.
   */
  id?: number
  /**
   * One entry for each identity, also for those that nobody has verified yet.
   */
  itypelist: { verifyStatus: string }[]
  /**
   * Companies found by a search; the flag tells whether this user's request to join is waiting.
   */
  list: { pendingJoinApply: boolean }[]
  realNameVerified: boolean
  /**
   * Empty until the plan has begun.
   */
  tasks: object[]
}

/** A kind of thing that users create, send or pay for. In addresses, `{phone}` stands for the number of the user. */
export interface Row {
  /**
   * Stands in the titles of the row's tests, before the questions of the round. Two rows with the
   * same words would clash.
   */
  what: string
  /** Makes what there has to be before; `{name}` in addresses stands for what it answers under that name. */
  prepare?: (user: User) => Promise<Record<string, string> | void>
  /**
   * May hold a query, and names in braces that are filled in from the user and from `prepare`.
   */
  page: string
  /** Buttons that lead to the fields. */
  open?: (string | RegExp)[]
  /** What is typed, by the name of the field: `TEXT` stands for words that nobody else writes. */
  fields?: Record<string, string>
  /** Whatever else has to be done before the button is pressed. */
  fill?: (page: Page, text: string) => Promise<unknown>
  /** What has to stand there until it is sent, where no `TEXT` is typed. */
  words?: string
  /**
   * The button that sends. For a row with `offer` it stands in the sheet, and the button named
   * there has to be pressed first.
   */
  press: string
  /** Part of the path to which it goes. */
  sends: string
  /** The path under which the server tells what there is now; with a body, it is asked by POST. */
  there: string | [path: string, body: object]
  /** How many the server tells of; else those are counted that hold the text. */
  count?: (told: Told) => number
  /**
   * Opens the sheet that tells what it costs in beans. It closes when the user no longer waits: they are to look at their beans
   * before they pay again.
   */
  offer?: string
}

/**
 * A mark and not the words themselves: rows compare by it where a field is to get the text of the
 * current round. Fields with other values are typed as they stand.
 */
export const TEXT = 'TEXT'

/**
 * Used in two ways: as a file on the disk for uploads, and as a plain address in the proof of a
 * recruiter, where nothing is uploaded.
 */
const PICTURE = 'public/static/items/cups.webp'

/**
 * A string matches any part of a button's name, so 添加 would also find 添加成员. The last match is
 * taken because a sheet or a newer page usually stands after what it covers.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click()

/**
 * Goes straight to the API, so rows that need a proven name do not depend on the form that another
 * row tests.
 */
async function proveName({ page, token }: User) {
  const proof = { realName: '苏晚晴', idNumber: '330106199003071427', idType: '身份证' }
  await api(page, token, '/client/mine/profile/realname/auth/submit', proof)
}

/** In a company that the server has looked up at once. */
async function proveIdentity({ page, phone, token }: User) {
  const guide = (path: string, data?: object) => api(page, token, `/client/personal/guide/${path}`, data)
  // Takes the first role of the tree and its first child; which one it is does not matter to the
  // rows, but the tree must not be empty.
  const [role] = await guide('identity/dict/tree')
  const identity = { personIdentityDictId: Number(role.children[0].id), organizationName: '青砚陶瓷' }
  // Read from the inside out: the identity is selected first, and the server's answer to that is
  // the body of the request to verify it.
  await guide('verify/submit', await guide('identity/select', identity))
  // Stands in for the person who would look at the papers. It comes last, since there has to be
  // something submitted to decide on.
  await page.request.post('/sandbox/control/review', { data: { phone } })
}

/**
 * One after the other and not at once: the identity is asked for by somebody whose name is already
 * proven.
 */
export async function proveAll(user: User) {
  await proveName(user)
  await proveIdentity(user)
}

/**
 * Also needed by the record of a job offered by a company, which then reads the company's id from
 * the user's identities.
 */
export async function becomeRecruiter({ page, token }: User) {
  const recruiter = { identityName: '老板', position: '老板', organizationName: '晚晴茶业', files: [{ url: PICTURE, size: 1 }] }
  await api(page, token, '/client/zhaopin/user/submitEnterpriseAuth', recruiter)
}

/** A company whose credit file the user keeps. Its id is the user's number. */
export async function keepCompany({ page, phone }: User) {
  // The id can be the number because a user has just one such company here; addresses can thus
  // name it as `{phone}` without `prepare` answering anything.
  const companies = [{ esId: phone, companyName: '宁波拾器日用品有限公司' }]
  await page.request.post('/sandbox/control/credit', { data: { phone, companies } })
}

/** Whoever has beans can see in their wallet how many they have spent. */
const BEANS = 50
/**
 * Spread into the rows that cost beans. What was bought leaves no text to look for, so the wallet
 * is read instead, and a second payment shows as more beans gone.
 */
const spend = {
  prepare: ({ page, token }: User) => giveBeans(page, token, BEANS),
  there: '/pay/wallet/get',
  // With 50 beans given, a balance of 5000 means that 0 are spent, and one of 4900 that 1 is. This
  // holds because the user is new and has no other beans. A price other than one bean would make a
  // single purchase count as more than 1.
  count: ({ balance }: Told) => BEANS - balance / 100,
}

/**
 * Shared with the records, so that both files ask the same part of the server.
 */
export const CREDIT = '/client/creditinvestigation'
/**
 * Only `name` is filled in here. `{phone}` has no dollar sign and stays in the text until the user
 * is known.
 */
export const creditPage = (name: string) => `packageCreditInfo/pages/${name}/${name}?enterpriseEsId={phone}`

/** A plan of the user, which runs once there is a task in it. */
export const makePlan = async ({ page, phone }: User, task?: string): Promise<Record<string, string>> =>
  (await (await page.request.post('/sandbox/control/plan', { data: { phone, task } })).json()).data

/**
 * Chooses the file through the button and returns only when no notice of an upload is left.
 * Sending earlier would leave the picture out, as its address comes with the end of the upload.
 */
async function addPicture(page: Page, name: string | RegExp = '点击上传') {
  await chooseFile(page, () => press(page, name), PICTURE)
  // Two wordings are in use on the pages. Waiting for "hidden" also succeeds when the notice has
  // already gone.
  await page.getByText(/正在上传|上传中/).waitFor({ state: 'hidden' })
}

/**
 * Grouped by the package of the page. A row without `count` needs TEXT in a field or the text in
 * `fill`, since its entries are counted by the words in them; a row that types none needs `words`
 * as well, so that the form can be recognised.
 */
export const ROWS: Row[] = [
  // packageBenefactor
  {
    what: 'a post',
    page: 'packageBenefactor/benefactor/freeRelease/freeRelease',
    fields: { 此刻感想感受: TEXT },
    press: '发布',
    sends: '/noble/circle/item/add',
    there: '/client/my/noble/circle/item/list?pageNum=1&pageSize=10',
  },
  {
    what: 'a comment on a post',
    page: 'packageBenefactor/benefactor/freeReleaseDetails/freeReleaseDetails?id=303',
    open: ['说说你的想法'],
    fields: { '说说你的想法...': TEXT },
    press: '发消息',
    sends: '/circle/comment/add',
    there: '/client/noble/circle/comment/list?id=303&pageNum=1&pageSize=50',
  },
  {
    what: 'an offer of help',
    page: 'packageBenefactor/benefactor/helpingPublish/helpingPublish',
    fields: { 我的资源和关系: TEXT, 我能帮忙的范围: '修船' },
    press: '发布',
    sends: '/helpother/add',
    there: '/client/my/noble/helpother/list?pageNum=1&pageSize=10',
  },
  {
    what: 'a request for help',
    page: 'packageBenefactor/benefactor/seekingPublish/seekingPublish',
    fields: { 标题: TEXT, 说明: '修船' },
    press: '发布',
    sends: '/needhelp/add',
    there: '/client/my/noble/needhelp/list?pageNum=1&pageSize=10',
  },
  {
    what: 'a request for an introduction',
    page: 'packageBenefactor/benefactor/resourceRightsApply/resourceRightsApply',
    fields: { 资源对接意向企业: TEXT },
    press: '提交',
    sends: '/resource/create',
    there: '/client/resource/list?page=1&limit=10',
  },

  // packageChat
  {
    what: 'a business card',
    page: 'packageChat/pages/myBusinessCard',
    fields: { 姓名: TEXT, 手机号: '13912345678' },
    press: '保存名片',
    sends: '/contact-card/save',
    there: '/client/mine/profile/detail',
  },
  {
    what: 'a request for friendship',
    page: 'packageChat/pages/addFriend',
    // Each filling makes a new person, since a request for friendship goes to somebody in
    // particular. The steps follow the page: the field for the greeting comes only after the
    // search and 添加.
    fill: async (page, text) => {
      await page.getByPlaceholder('请输入手机号搜索好友').fill(await newPerson(page))
      await press(page, '搜索')
      await press(page, '添加')
      await page.getByLabel('招呼语').fill(text)
    },
    press: '发送申请',
    sends: '/im/friend/requests',
    there: '/client/im/my/requests/get?userId={phone}',
  },
  {
    what: 'a group',
    // The friend has to be there to be ticked. `void` drops the answer, because `prepare` may only
    // return names for addresses or nothing.
    prepare: async ({ page, phone }) => void (await makeFriend(page, phone)),
    page: 'packageChat/pages/selectFriend?mode=group',
    // Nothing is typed, so the tick is what could be lost; the line in `words` shows that it is
    // still there.
    fill: page => page.getByRole('checkbox').first().click(),
    words: '已选择 1 人',
    press: '确定',
    sends: '/im/group/create',
    there: '/client/im/group/list?userId={phone}',
    // A new user is in no group, so the length of the list is the number of groups made.
    count: ({ length }) => length,
  },

  // packageCore
  {
    what: 'a report on something bad',
    page: 'packageCore/pages/report/main?id=1',
    // The reason is chosen before the explanation is typed, and the text in the explanation is
    // what the reports are searched for.
    fill: async (page, text) => {
      await page.getByRole('radio', { name: '其他' }).click()
      await page.getByLabel('补充说明（选填）').fill(text)
    },
    press: '提交举报',
    sends: '/circle/comment/report',
    there: '/control/reports',
  },
  {
    what: 'a report on a task',
    // The plan gets a task, because progress is reported on a task and `{task}` in `there` needs
    // its id.
    prepare: user => makePlan(user, '寄出样品'),
    page: 'packageCore/pages/taskBoard/taskBoard',
    open: ['汇报进度'],
    fields: { 进度描述: TEXT },
    press: '提交汇报',
    sends: '/progressLogs/commitAudit',
    there: '/ai/progressLogs/queryByTaskId?taskId={task}',
  },

  // packageCredit
  {
    what: 'the shareholders of one’s company',
    page: 'packageCredit/pages/shareholderAuth/shareholderAuth',
    fields: { 股东姓名: TEXT, 股东身份: '自然人', 股东资产: '30' },
    press: '保存',
    sends: '/shareholders/batchSaveData',
    there: '/client/credit/shareholders/list',
  },

  // packageCreditInfo
  {
    what: 'a shareholder in a credit file',
    prepare: keepCompany,
    page: creditPage('ciShareholderAdd'),
    fields: { 企业名称或个人姓名: TEXT, '0-100': '30' },
    press: '保存股东',
    sends: `${CREDIT}/shareholderinfo`,
    there: `${CREDIT}/shareholderinfo/list?esId={phone}`,
  },
  {
    what: 'a manager in a credit file',
    prepare: keepCompany,
    page: creditPage('ciExecEdit'),
    fields: { 高管姓名: TEXT, '50字以内，如：20年行业经验': '二十年' },
    // The position is picked from a sheet and not typed, so it cannot stand in `fields`.
    fill: async page => {
      await press(page, '职务')
      await press(page, 'CFO')
    },
    press: '保存高管信息',
    sends: `${CREDIT}/executiveteam`,
    there: `${CREDIT}/executiveteam/list?esId={phone}`,
  },
  {
    what: 'a product in a credit file',
    prepare: keepCompany,
    page: creditPage('ciProductEdit'),
    fields: { '请输入产品/服务名称': TEXT, '例如：工业自动化 · 焊接设备': '日用品' },
    press: '保存产品信息',
    sends: `${CREDIT}/productservice`,
    there: `${CREDIT}/productservice/list?esId={phone}`,
  },
  {
    what: 'a qualification in a credit file',
    prepare: keepCompany,
    page: creditPage('ciQualAdd'),
    fields: { '如：ISO9001、高新技术企业': TEXT },
    press: '保存资质',
    sends: `${CREDIT}/qualificationcertification`,
    there: `${CREDIT}/qualificationcertification/list?esId={phone}`,
  },
  {
    what: 'a milestone in a credit file',
    prepare: keepCompany,
    page: creditPage('ciDeedEdit'),
    fields: { 事迹名称: TEXT },
    // The date is taken as the picker offers it; only confirming it counts as a choice.
    fill: async page => {
      await press(page, '事迹时间')
      await press(page, '确定')
    },
    press: '保存',
    sends: `${CREDIT}/deed`,
    there: `${CREDIT}/image/info?esId={phone}`,
  },

  // packageDetails
  {
    what: 'a comment on an item',
    page: 'packageDetails/details/biddingDetail?id=5007',
    open: ['说说你的想法...'],
    fields: { '说说你的想法...': TEXT },
    press: '发消息',
    sends: '/career/comments/',
    there: '/client/career/comments/pageData?sourceId=5007&parentId=0&pageNum=1&pageSize=50',
  },

  // packageIndustry
  {
    what: 'a résumé',
    page: 'packageIndustry/Preferences/Preferences',
    open: ['离职-积极找工作', '下一步'],
    // By now the buttons in `open` have led past the first step. The file is the only thing that
    // can be lost here, so its name serves as `words`.
    fill: async page => {
      await chooseFile(page, () => press(page, '点击上传简历文件'), 'sandbox/files/产品手册.pdf')
      // The click lands near the left edge and not in the middle, where Playwright would click by
      // default and where the text of the line may hold links.
      await page.getByText('我已阅读并同意').click({ position: { x: 10, y: 8 } })
    },
    words: '产品手册.pdf',
    press: '提交简历',
    sends: '/client/candidate/applications',
    there: '/client/candidate/applications',
    // Résumés are counted by their number, since the text of the round is nowhere in them.
    count: ({ length }) => length,
  },

  // packagePublish
  {
    what: 'an item for the market',
    page: 'packagePublish/publish/information',
    fill: async (page, text) => {
      await chooseFile(page, () => press(page, '添加项目主图'), 'sandbox/files/png1.png')
      await press(page, '新增')
      await page.getByLabel('标签', { exact: true }).fill('行情')
      // Enter turns what was typed into a label; without it the word would only stand in the
      // field.
      await page.keyboard.press('Enter')
      // The upload runs on while the label is written, so it is awaited here and not directly
      // after the file was chosen.
      await page.getByText(/正在上传/).waitFor({ state: 'hidden' })
      await page.getByLabel('标题').fill(text)
    },
    press: '发布',
    sends: '/client/career/consult-imagetexts/',
    there: '/client/career/items/ownRelease',
  },

  // packageQuorvaneProfile
  {
    what: 'something that the AI is to know',
    page: 'packageQuorvaneProfile/pages/profileOther/profileOther',
    open: ['添加类别'],
    fields: { 类别: TEXT, 内容: '苹果' },
    press: '保存',
    sends: '/userPersonalizationSet/create',
    there: '/personalization/userPersonalizationSet/get',
  },

  // packageQuorvaneai
  {
    what: 'a digital human',
    page: 'packageQuorvaneai/pages/editCard/editCard?mode=create',
    // The order follows the editor: a photo first, then the animation made from it, and only then
    // the style of speech on another tab.
    async fill(page, text) {
      await chooseFile(
        page,
        () => page.getByRole('button', { name: '添加一张照片作为数字人头像' }).click(),
        'public/static/logo.png',
      )
      await page.getByRole('button', { name: '3D动画' }).click()
      // The picture has to be finished before the human can be sent, and that takes the server
      // some time.
      await page.getByText('生成成功').waitFor()
      await page.getByRole('tab', { name: '说话风格' }).click()
      await page.getByPlaceholder('请输入说话风格').fill(text)
    },
    press: '开始生成',
    sends: '/digitalhuman/updatedig',
    there: '/client/digitalhuman/detaildig',
    // Each that is made takes the next number.
    count: human => Number(human?.id ?? 0),
  },
  {
    what: 'a text that the digital human knows',
    // A text has to lie in a folder, so the first one of the tree is looked up, and `{folder}` in
    // `there` then lists what it holds.
    prepare: async ({ page, token }) => ({
      folder: (await api(page, token, '/client/knowledge-folder/tree')).folderChildren[0].id,
    }),
    page: 'packageQuorvaneai/pages/manageKnowledgeBase/manageKnowledgeBase',
    open: ['新增文本'],
    fields: { 知识库内容: TEXT },
    press: '保存',
    sends: '/knowledge/save',
    there: '/client/knowledge-file/list?parentId={folder}',
  },
  {
    what: 'a folder in the cloud',
    page: 'packageQuorvaneai/pages/cloudSpace/cloudSpace',
    open: ['创建文件夹'],
    fields: { 请输入文件夹名称: TEXT },
    press: '确定',
    sends: '/knowledge-folder/create',
    there: '/client/knowledge-folder/tree',
  },
  {
    what: 'more quota for the AI',
    ...spend,
    page: 'packageQuorvaneai/pages/rechargeQuota/rechargeQuota',
    offer: '立刻支付',
    words: '充值用量',
    press: '确定',
    sends: '/exchangeToken',
  },

  // packageSettings
  {
    what: 'a nickname',
    page: 'packageSettings/pages/updataName',
    fields: { 昵称: TEXT },
    press: '确认',
    sends: '/nickname/save',
    there: '/client/mine/profile/detail',
  },
  {
    what: 'the agent’s name',
    page: 'packageSettings/pages/settings/editAgentName',
    fields: { 智能体名称: TEXT },
    press: '保存',
    sends: '/updateAiName',
    there: '/ai/setting/getAIPersonalDate',
  },
  {
    what: 'a real name',
    page: 'packageSettings/my/Account/RealNameAuth',
    fields: { 真实姓名: TEXT, 证件号码: '330106199003071427' },
    // Agreeing is part of the form, and the click keeps to the left edge of the line, 10 pixels
    // in.
    fill: page => page.getByText('我已阅读并知晓了').click({ position: { x: 10, y: 8 } }),
    press: '确认',
    sends: '/realname/auth/submit',
    there: '/client/my/getRealname',
  },
  {
    what: 'an identity',
    prepare: proveName,
    page: 'packageSettings/my/Identity/addIdentity',
    open: ['其他'],
    fields: { 请输入您的身份: '策展人' },
    // The second step of the form has the field for the institution, so the text can be typed only
    // after 下一步. The picture comes last and is awaited, so that the proof is complete when it is
    // sent.
    fill: async (page, text) => {
      await press(page, '下一步')
      await page.getByLabel('机构名称').fill(text)
      await addPicture(page)
    },
    press: '提交认证',
    sends: '/identity/select',
    there: '/client/mine/identity/item/list',
  },
  {
    what: 'the institution where somebody works',
    prepare: proveName,
    page: 'packageSettings/pages/bindUnit/bindUnit',
    fields: { 单位名称: TEXT },
    // The rank opens a sheet of its own, and only then does the form go on to the step that asks
    // for a proof. There a link to an article is given, and part of it serves as `words`, because
    // the name typed before is no longer on the screen.
    fill: async page => {
      await press(page, '行政级别')
      await page.getByText('处级').click()
      await press(page, '下一步')
      await page.getByPlaceholder('请输入新闻报道链接').fill('https://news.example.com/1')
    },
    words: 'news.example.com',
    press: '提交认证',
    sends: '/verify/submit',
    there: '/client/mine/identity/item/list',
    // Identities are listed before they are verified, so those still marked 未认证 are left out. One
    // entry with that mark and one under review count as 1.
    count: ({ itypelist }) => itypelist.filter(({ verifyStatus }) => verifyStatus !== '未认证').length,
  },
  {
    what: 'a team of friends',
    page: 'packageSettings/my/myTeam/createTeam',
    fields: { 团队名称: TEXT },
    press: '创建',
    sends: '/my/createTeam',
    there: ['/client/my/myTeams', { currentPage: 1, pageSize: 10 }],
  },
  {
    what: 'a team for a plan',
    // Two things are needed: a friend who can be chosen, and a plan whose id fills `{plan}` in the
    // address. The plan has no task, so it does not run yet.
    prepare: async user => {
      await makeFriend(user.page, user.phone)
      return makePlan(user)
    },
    page: 'packageSettings/my/myTeam/createTeamNew?itemId={plan}',
    fields: { 团队名称: TEXT },
    fill: async page => {
      await page.getByRole('button', { name: '添加成员' }).first().click()
      await page.getByRole('checkbox').first().click()
      // A pattern and not the full name, because the number of people chosen follows.
      await press(page, /^确定选择/)
    },
    press: '确定',
    sends: '/ai/work/createTeam',
    there: ['/client/my/myTeams', { currentPage: 1, pageSize: 10 }],
  },
  {
    what: 'a line about somebody in the news',
    prepare: proveAll,
    page: 'packageSettings/pages/SocialProfile/SocialProfile',
    open: ['添加'],
    fields: { '新增新闻报道/采访': TEXT },
    press: '确定',
    sends: '/profile/news/add',
    there: '/client/mine/social/profile/detail',
  },
  {
    what: 'a request to join a company',
    page: 'packageSettings/pages/joinEnterprise/joinEnterprise',
    // Not that of the ready account, whose notices other flows read.
    fields: { 请输入企业名称: '江苏恒铝' },
    // The company is picked from the results of the search that `fields` has typed. The text goes
    // into the applicant's name, which the search does not give back, so the row counts by the
    // flag instead.
    fill: async (page, text) => {
      await page.getByRole('radio', { name: '江苏恒铝' }).first().click()
      await press(page, '申请加入')
      await page.getByPlaceholder('请输入申请人姓名').fill(text)
      await page.getByPlaceholder('请输入您的职位').fill('采购经理')
    },
    press: '提交加入申请',
    sends: '/guide/join/apply',
    there: '/client/enterprise/guide/join/search?keyword=江苏恒铝',
    // The flag becomes 1 or 0, so two requests to the same company could not be told from one. The
    // search has to find the company, or there is no first entry to read.
    count: ({ list }) => Number(list[0]!.pendingJoinApply),
  },
  {
    what: 'a company',
    page: 'packageSettings/pages/createEnterprise/createEnterprise',
    // The form has several steps, and each 下一步 needs what was filled in before it. The text is
    // part of the company's name: for "abc" the search is for "abc有限公司", and the result is found
    // again by "abc".
    fill: async (page, text) => {
      await page.getByPlaceholder('请输入企业名称').fill(`${text}有限公司`)
      await page.getByRole('radio', { name: text }).click()
      await press(page, '创建企业')
      await addPicture(page, '点击上传营业执照')
      await press(page, '下一步')
      // One by one, since each call waits for its own upload; started together, the choosers and
      // notices of the three could not be told apart.
      for (const name of ['身份证正面', '身份证反面', '手持身份证照片']) await addPicture(page, name)
      await press(page, '下一步')
      await page.getByLabel('手机号').fill('13912345678')
      await press(page, '发送验证码')
      // The code is typed only after the page says that it was sent, as the server accepts none
      // that it has not issued.
      await page.getByText('验证码已发送').waitFor()
      await page.getByLabel('验证码').fill(SMS_CODE)
      await press(page, '下一步')
      await page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })
    },
    press: '提交认证',
    sends: '/guide/cert/submit',
    there: '/client/account/identity/list',
  },
  {
    what: 'the proof of an entrepreneur',
    page: 'packageSettings/pages/entrepreneurCertify/entrepreneurCertifyFull',
    fields: { 企业名称: TEXT, 职务: '总经理' },
    // Two pictures are asked for, and both buttons have the same name. The second call starts when
    // the first upload is over.
    fill: async page => {
      await addPicture(page)
      await addPicture(page)
    },
    press: '提交认证',
    sends: '/member/apply/submit',
    there: '/client/entrepreneur/member/apply/detail',
  },
  {
    what: 'a word to the customer service',
    page: 'packageSettings/pages/customerService/customerService',
    fields: { 请输入内容: TEXT },
    press: '发送',
    sends: '/kefu-message/send',
    there: '/promotion/kefu-message/list?limit=20',
  },
  {
    what: 'an opinion on a help article',
    page: 'packageSettings/pages/helpArticleDetail/helpArticleDetail?id=100',
    open: ['已解决'],
    fields: { 说明: TEXT },
    press: '确定',
    sends: '/feedback',
    there: '/client/help/articles/100',
    // Both yes and no count as 1; only an article without an opinion gives 0. Comparing with
    // `undefined` matters, as a plain truth test would miss the no.
    count: ({ helpful }) => Number(helpful !== undefined),
  },

  // packageTalent
  {
    what: 'a job for which the AI finds people',
    page: 'packageTalent/pages/candidateJobEditor/candidateJobEditor',
    fields: { 职位名称: TEXT, '公司／团队': '晚晴茶业' },
    press: '发布招聘',
    sends: '/client/candidate/jobs',
    there: '/client/candidate/jobs',
  },
  {
    what: 'a job that a company offers',
    prepare: becomeRecruiter,
    page: 'packageTalent/pages/talentJobPublish/talentJobPublish',
    fields: { 工作地区: TEXT },
    // Position and industry come from lists of their own, so they are picked and not typed. The
    // industry goes from the branch to its part and has to be confirmed with 保存.
    fill: async page => {
      await press(page, /岗位名称/)
      await page.getByPlaceholder('岗位搜索').fill('c++')
      // An exact match, because the search for "c++" may find other positions whose names contain
      // these words.
      await page.getByText('C++ 工程师', { exact: true }).click()
      await press(page, /所属行业/)
      await press(page, '物流仓储')
      await press(page, '冷链物流')
      await press(page, '保存')
    },
    press: '发布',
    sends: '/job/addJob',
    there: ['/client/zhaopin/company/getCompanyJob', {}],
  },
  {
    what: 'what somebody tells recruiters',
    page: 'packageTalent/pages/talentProfileComplete/talentProfileComplete',
    fields: { 意向地区: TEXT },
    press: '保存',
    sends: '/updateResumeInfo',
    there: '/client/zhaopin/resume/getUserResume',
  },

  {
    what: 'a real name for recruiters',
    page: 'packageTalent/pages/identityVerify/identityVerify',
    fields: { 真实姓名: TEXT, 证件号码: '330106199003071427' },
    press: '下一步',
    sends: '/submitRealNameAuth',
    there: '/client/zhaopin/user/getRecruitEntryStatus',
    // The name is proven or it is not: `true` gives 1 and `false` 0, and nothing of the text is
    // needed.
    count: ({ realNameVerified }) => Number(realNameVerified),
  },
  {
    what: 'the company of a recruiter',
    page: 'packageTalent/pages/businessVerify/bussinessVerify',
    fields: { 公司名称: TEXT },
    // The role is a button, and the picture is the proof that goes with it; both have to be there
    // before the next step.
    fill: async page => {
      await press(page, '老板')
      await addPicture(page)
    },
    press: '下一步',
    sends: '/submitEnterpriseAuth',
    there: '/client/mine/identity/item/list',
  },

  // packageWorkPlan
  {
    what: 'a plan that begins',
    // The team is made before the plan, so that there is one to carry it out when the page
    // suggests people. It has two members, the user and somebody new, with the same role.
    prepare: async user => {
      const teamMembers = [user.phone, await newPerson(user.page)].map(userId => ({ userId, roleName: '项目负责人' }))
      await api(user.page, user.token, '/ai/work/createTeam', { teamName: '展会组', teamMembers })
      return makePlan(user)
    },
    page: 'packageWorkPlan/pages/planSpareDetail/planSpareDetail?id={plan}',
    open: [/执行计划/, /AI智能推荐/, '采纳并创建', /执行计划/],
    // Nothing is to be filled in; it is enough that the buttons in `open` have led to the
    // question, where the button to confirm appears.
    fill: page => page.getByRole('button', { name: '确认执行' }).waitFor(),
    words: '展会筹备',
    press: '确认执行',
    sends: '/ai/items/saveSelectTeam',
    there: '/ai/items/infoByTask/{plan}',
    // A plan gets its tasks when it begins, so any number of them counts as one beginning.
    count: ({ tasks }) => Number(tasks.length > 0),
  },
  {
    what: 'paid invitations',
    ...spend,
    page: 'packageWorkPlan/pages/companyDirectory/companyDirectory',
    // Choosing one company is what puts the 1 into the button named in `offer`; with none or two
    // chosen, that name would not match.
    fill: page => press(page, /精密机械有限公司/),
    offer: '发送合作邀约 (1)',
    words: '短信单价',
    press: '确认发送',
    sends: '/sms-outreach/send',
  },
]
