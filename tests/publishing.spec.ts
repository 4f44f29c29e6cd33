import type { Page } from '@playwright/test'
import { expect, newPhone, storeSession, test } from './support'

const PICTURE = 'sandbox/files/png1.png'
const FILM = 'public/static/loading.mp4'

const formUrl = (form: string) => `/#/packagePublish/publish/${form}`

async function choose(page: Page, open: () => Promise<void>, file: string) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()])
  await chooser.setFiles(file)
}

async function addCover(page: Page, choice = '上传项目主图', file = PICTURE) {
  const add = page.getByRole('button', { name: /添加项目主图|上传项目主图|上传推广视频/ })
  const hasChoice = (await add.textContent())?.includes('视频')
  if (hasChoice) await add.click()
  await choose(page, () => (hasChoice ? page.getByText(choice, { exact: true }) : add).click(), file)
  await expect(page.getByText(/正在上传/)).toHaveCount(0)
}

async function addTag(page: Page, text: string) {
  const tags = page.locator('.van-cell', { hasText: '项目标签' })
  await tags.getByRole('button', { name: '新增' }).click()
  await tags.getByLabel('标签', { exact: true }).fill(text)
  await page.keyboard.press('Enter')
}

const pickMoment = async (page: Page, name: string) => {
  await page.getByText(name, { exact: true }).first().click()
  await page.getByRole('button', { name: '确定' }).click()
}

interface FormCase {
  form: string
  name: string
  /** What has to be filled in beside cover, name and tag. */
  more?: (page: Page) => Promise<void>
  /** What the form sends of its own. */
  sends: object
}

const address = expect.stringContaining('png1.png')
const person = expect.any(String)
const moment = expect.stringMatching(/^\d{4}-\d\d-\d\d 09:00:00$/)

const FORMS: FormCase[] = [
  {
    form: 'financing',
    name: '请简单描述您的融资项目及需求',
    more: async page => {
      await page.getByLabel('融资金额').fill('3000000')
      await page.getByText('上年营收').click()
      await page.getByPlaceholder('请输入', { exact: true }).last().fill('460000')
    },
    sends: {
      mainBodyId: person,
      financingAmount: '3000000',
      revenueType: 1,
      revenueAmount: '460000',
      summary: '',
      imgPaths: '',
      videoPath: null,
      attachmentUrl: '',
    },
  },
  {
    form: 'investment',
    name: '请简单描述您的招商项目及需求',
    more: page => page.getByLabel('投资金额').fill('.5'),
    sends: {
      mainBodyId: person,
      type: 0,
      investmentAmount: 0.5,
      period: 0,
      rateOfReturn: 0,
      introduction: '',
      policy: '',
      imgPaths: '',
      videoPath: '',
      landImgPath: '',
      attachmentUrl: '',
    },
  },
  {
    form: 'tendering',
    name: '请简单描述您的招标项目及需求',
    more: async page => {
      await page.getByLabel('招标的预算总额').fill('50000')
      await page.getByPlaceholder('请输入标段名称').fill('一标段')
      await pickMoment(page, '开标时间')
      await pickMoment(page, '提交投标截止时间')
    },
    sends: {
      mainBodyId: person,
      type: 0,
      budgetAmount: '50000',
      lot: '[{"name":"一标段"}]',
      bidOpeningTime: moment,
      bidOpeningLocation: '',
      submitBidDeadlineTime: moment,
      bidLocation: '',
      introduction: '',
      requirement: '',
      attachmentUrl: '',
    },
  },
  {
    form: 'partnership',
    name: '请输入合伙项目名称',
    more: page => choose(page, () => page.getByRole('button', { name: '添加图片' }).click(), PICTURE),
    sends: {
      mainBodyId: person,
      introduction: '',
      requirement: '',
      treatment: '',
      imgPaths: '',
      videoPath: null,
      landImgPath: address,
    },
  },
  {
    form: 'supply',
    name: '请输入产品(项目)名称',
    more: async page => {
      await choose(page, () => page.getByRole('button', { name: '添加图片' }).first().click(), PICTURE)
      await page.getByPlaceholder('请输入规格').fill(' 4040 ')
      await page.getByLabel('单价').fill('36.5.')
    },
    sends: {
      supplierId: person,
      type: 0,
      price: 0,
      minimumPrice: 0,
      introduction: '',
      model: expect.stringMatching(/^\[\{"imgPath":"[^"]+png1.png","spec":"4040","price":"36.5"\}\]$/),
      imgPaths: '',
      videoPath: '',
      landImgPath: '',
    },
  },
  {
    form: 'service',
    name: '请输入服务名称',
    sends: {
      serviceProviderId: person,
      type: 0,
      price: 0,
      minimumPrice: 0,
      introduction: '',
      imgPaths: '',
      videoPath: null,
      landImgPath: null,
    },
  },
  { form: 'information', name: '请输入标题', sends: { content: '' } },
  {
    form: 'corporateInvestment',
    name: '请简单描述您的招商项目及需求',
    more: page => page.getByLabel('合作投资预算').fill('800000'),
    sends: {
      mainBodyId: person,
      type: 0,
      investmentAmount: 800000,
      introduction: '',
      imgPaths: '',
      videoPath: null,
      landImgPath: null,
      attachmentUrl: '',
    },
  },
  {
    form: 'studentRecruitment',
    name: '请输入课程名称',
    sends: {
      mainBodyId: person,
      course: '',
      faculty: '',
      certificateName: '',
      durationSemester: '',
      studyTime: '',
      registrationStartDate: null,
      registrationEndDate: null,
      trainingCost: null,
      briefRegulations: '',
      imgPaths: '',
      videoPath: '',
      landImgPath: '',
    },
  },
  {
    form: 'videoNews',
    name: '请输入标题',
    more: page => addCover(page, '上传推广视频', FILM),
    sends: { videoPath: expect.stringContaining('loading.mp4') },
  },
  {
    form: 'meetingCourtship',
    name: '请输入会展名称',
    more: async page => {
      await pickMoment(page, '开始时间')
      await pickMoment(page, '结束时间')
    },
    sends: {
      organizeUnitId: person,
      undertakeUnitId: person,
      coOrganizeUnitId: person,
      potentialTenants: person,
      cost: 0,
      startTime: moment,
      endTime: moment,
      registrationStartTime: '',
      registrationEndTime: '',
      introduction: '',
      imgPaths: '',
      videoPath: '',
      landImgPath: '',
      attachmentUrl: '',
    },
  },
]

for (const { form, name, more, sends } of FORMS) {
  test(`${form}: an item is published, stands on the market, and is changed`, async ({ page }) => {
    test.slow()
    const { token } = await storeSession(page, newPhone())
    await page.goto(formUrl(form))
    const title = `${form.slice(0, 6)} ${Date.now() % 1e7}`
    await more?.(page)
    await addTag(page, '现货')
    await addCover(page)
    // Last: whoever scrolls on from here gets more tags.
    await page.getByPlaceholder(name).fill(title)

    const sent = () =>
      page.waitForRequest(request => request.method() === 'POST' && /\/client\/career\/[a-z-]+\/\d*$/.test(request.url()))
    const [created] = await Promise.all([sent(), page.getByRole('button', { name: '发布', exact: true }).click()])
    const item = { name: title, labels: '现货', thumbnailPath: address, ...sends }
    expect(created.postDataJSON()).toEqual(item)
    await expect(page.getByText('提交审核中')).toBeVisible()
    await expect(page.getByRole('heading', { name: title })).toBeVisible()

    const own = await page.request.get('/sandbox/client/career/items/ownRelease', { headers: { satoken: token } })
    const [{ id }] = (await own.json()).rows
    await page.goto(`${formUrl(form)}?mode=edit&id=${id}`)
    await expect(page.getByPlaceholder(name)).toHaveValue(title)
    await page.getByPlaceholder(name).fill(`${title}改`)
    const [changed] = await Promise.all([sent(), page.getByRole('button', { name: '编辑', exact: true }).click()])
    expect(changed.postDataJSON()).toEqual({ ...item, name: `${title}改` })
    await expect(page.getByRole('heading', { name: `${title}改` })).toBeVisible()
  })
}
