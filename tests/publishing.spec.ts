import { basename } from 'node:path'
import type { Page } from '@playwright/test'
import { api, breakNext, chooseFile, expect, newPhone, reopen, storeSession, swipe, test } from './support'

const PICTURE = 'sandbox/files/png1.png'
const FILM = 'public/static/loading.mp4'

const formUrl = (form: string) => `/#/packagePublish/publish/${form}`

/** Waits until a chosen file has reached the server. */
async function upload(page: Page, open: () => Promise<void>, file: string) {
  const chosen = page.getByRole('button', { name: `移除 ${basename(file)}` })
  const before = await chosen.count()
  await chooseFile(page, open, file)
  await expect(chosen).toHaveCount(before + 1)
  await expect(page.getByText(/正在上传/)).toHaveCount(0)
}

async function addCover(page: Page, choice = '上传项目主图', file = PICTURE) {
  const add = page.getByRole('button', { name: /添加项目主图|上传项目主图|上传推广视频/ })
  const hasChoice = (await add.textContent())?.includes('视频')
  if (hasChoice) await add.click()
  await upload(page, () => (hasChoice ? page.getByText(choice, { exact: true }) : add).click(), file)
  await expect(page.getByText(choice, { exact: true })).toBeHidden()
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
  kind: string
  name: string
  /** What has to be filled in beside cover, name and tag. */
  more?: (page: Page) => Promise<void>
  /** What the form sends of its own. */
  sends: object
  /** What its page says of that at once. */
  shows?: RegExp
}

const address = expect.stringContaining('png1.png')
const person = expect.any(String)
const moment = expect.stringMatching(/^\d{4}-\d\d-\d\d 09:00:00$/)

const FORMS: FormCase[] = [
  {
    form: 'financing',
    kind: '投融资',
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
    kind: '政府招商',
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
    kind: '招标采购',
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
    kind: '找合伙',
    name: '请输入合伙项目名称',
    more: page => upload(page, () => page.getByRole('button', { name: '添加图片' }).click(), PICTURE),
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
    kind: '产品交易',
    name: '请输入产品(项目)名称',
    more: async page => {
      await upload(page, () => page.getByRole('button', { name: '添加图片' }).first().click(), PICTURE)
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
    shows: /^采购价格\s*36\.5\s*元$/,
  },
  {
    form: 'service',
    kind: '服务交易',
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
  { form: 'information', kind: '行业资讯', name: '请输入标题', sends: { content: '' } },
  {
    form: 'corporateInvestment',
    kind: '企业招商',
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
    kind: '培训招生',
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
    kind: '短视频',
    name: '请输入标题',
    more: page => addCover(page, '上传推广视频', FILM),
    sends: { videoPath: expect.stringContaining('loading.mp4') },
  },
  {
    form: 'meetingCourtship',
    kind: '会展招商',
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

for (const { form, kind, name, more, sends, shows } of FORMS) {
  test(`${form}: an item is published, read, taken down and changed`, async ({ page }) => {
    test.slow()
    await storeSession(page, newPhone())
    const sent = countSent(page)
    await page.goto(formUrl(form))
    const title = `${form.slice(0, 6)} ${Date.now() % 1e7}`
    await more?.(page)
    await addTag(page, '现货')
    await addCover(page)
    // Last: whoever scrolls on from here gets more tags.
    await page.getByPlaceholder(name).fill(title)
    await page.getByRole('button', { name: '发布', exact: true }).click()
    await expect(page.getByText('提交审核中')).toBeVisible()

    await page.getByRole('heading', { name: title }).click()
    await expect(page.getByText(title).last()).toBeVisible()
    if (shows) await expect(page.locator('div').filter({ hasText: shows })).toBeVisible()

    await page.goto('/#/pages/my/my')
    await page.getByRole('tab', { name: kind }).click()
    const own = page.getByRole('link').filter({ hasText: title })
    await own.getByRole('button', { name: '更多' }).click()
    await page.getByRole('button', { name: '下架', exact: true }).click()
    await expect(own.getByText('已下架')).toBeVisible()
    await own.getByRole('button', { name: '更多' }).click()
    await page.getByRole('button', { name: '编辑', exact: true }).click()
    await expect(page.getByPlaceholder(name)).toHaveValue(title)
    await page.getByPlaceholder(name).fill(`${title}改`)
    await page.getByRole('contentinfo').getByRole('button', { name: '编辑', exact: true }).click()
    await expect(page.getByText('编辑成功')).toBeVisible()
    await page.goto('/#/pages/my/my')
    await page.getByRole('tab', { name: kind }).click()
    await expect(own.filter({ hasText: `${title}改` }).getByText('已下架')).toBeVisible()

    const item = { name: title, labels: '现货', thumbnailPath: address, ...sends }
    expect(sent).toEqual([item, { ...item, name: `${title}改`, status: 1 }])
  })
}

/** Counts what the form sends to the market. */
function countSent(page: Page) {
  const sent: Record<string, unknown>[] = []
  page.on('request', request => {
    if (request.method() === 'POST' && /\/client\/career\/[a-z-]+\/\d*$/.test(request.url())) sent.push(request.postDataJSON())
  })
  return sent
}

async function fillNews(page: Page, title: string) {
  await addTag(page, '行情')
  await addCover(page)
  await page.getByPlaceholder('请输入标题').fill(title)
}

test('a new form is never left without a word, and its draft keeps everything', async ({ page }) => {
  test.slow()
  const { accountId, token } = await storeSession(page, newPhone())
  const sent = countSent(page)
  await page.goto('/#/packagePublish/publish/selectPublishType')
  for (const [kind, leave] of [
    ['行业资讯', () => page.goBack()],
    ['短视频', () => swipe(page, [0.02, 0.5], [0.9, 0.5])],
  ] as const) {
    const verified = { code: 200, data: { realName: '林知夏', idNumber: '330102199001011234' } }
    await breakNext(page, { accountId, path: '/getRealname', body: verified })
    await page.getByRole('button', { name: kind }).click()
    await page.getByRole('button', { name: '发布', exact: true }).click()
    await expect(page.getByPlaceholder('请输入标题')).toBeVisible()
    await page.getByRole('button', { name: '返回' }).last().click()
    await expect(page.getByText('是否需要存草稿？')).toBeVisible()
    // The question wants an answer.
    await page.goBack()
    await page.getByRole('button', { name: '存稿', exact: true }).click()
    await expect(page.getByText('请填写标题')).toBeVisible()

    await fillNews(page, `草稿 ${kind}`)
    if (kind === '短视频') await addCover(page, '上传推广视频', FILM)
    await leave()
    await page.getByRole('button', { name: '存稿', exact: true }).click()
    await expect(page.getByText('存稿成功')).toBeVisible()
    await expect(page.getByPlaceholder('请输入标题')).toBeHidden()
  }
  expect(sent.map(({ name, status }) => [name, status])).toEqual([
    ['草稿 行业资讯', 2],
    ['草稿 短视频', 2],
  ])
  const own = await page.request.get('/sandbox/client/career/items/ownRelease', { headers: { satoken: token } })
  expect((await own.json()).rows).toHaveLength(2)
})

test('what stands in a new form outlives the app, until the user gives it up', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packagePublish/publish/selectPublishType')
  await page.goto(formUrl('information'))
  const title = page.getByPlaceholder('请输入标题')
  await title.fill('铝价周报')
  await addCover(page)
  await page.reload()
  await expect(title).toHaveValue('铝价周报')
  await expect(page.getByRole('button', { name: '移除 png1.png' })).toBeVisible()
  await page.getByRole('button', { name: '返回' }).last().click()
  await page.getByRole('button', { name: '不存稿' }).click()
  await expect(title).toBeHidden()
  await page.goto(formUrl('information'))
  await expect(title).toHaveValue('')
})

test('a refusal loses nothing, and two taps publish one item', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  const sent = countSent(page)
  await page.goto(formUrl('information'))
  await breakNext(page, { accountId, path: '/client/storage/upload', status: 500 })
  await chooseFile(page, () => page.getByRole('button', { name: '添加项目主图' }).click(), PICTURE)
  await expect(page.getByRole('alert').getByText('上传失败').first()).toBeVisible()
  await breakNext(page, { accountId, path: '/client/storage/upload', delay: 1000 })
  await page.getByRole('button', { name: '重试' }).click()
  const publish = page.getByRole('button', { name: '发布', exact: true })
  await publish.click()
  await expect(page.getByText('请等待文件上传完成')).toBeVisible()
  await expect(page.getByText(/正在上传/)).toHaveCount(0)

  await addTag(page, '行情')
  const title = `铜价 ${Date.now() % 1e7}`
  await page.getByPlaceholder('请输入标题').fill(title)
  await breakNext(page, { accountId, path: '/client/career/consult-imagetexts/', body: { code: 500, msg: '标题含有敏感词' } })
  await publish.click()
  await expect(page.getByText('标题含有敏感词')).toBeVisible()
  await expect(page.getByPlaceholder('请输入标题')).toHaveValue(title)
  await breakNext(page, { accountId, path: '/client/career/consult-imagetexts/', delay: 800 })
  await publish.dblclick()
  await expect(page.getByRole('heading', { name: title })).toHaveCount(1)
  expect(sent).toHaveLength(2)
})

test('an item whose answer was lost stands there once, as it was sent last', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(formUrl('information'))
  await addTag(page, '行情')
  const title = `铝价 ${Date.now() % 1e7}`
  const publish = page.getByRole('button', { name: '发布', exact: true })
  await addCover(page)
  // Keyboards leave a blank behind a word.
  await page.getByPlaceholder('请输入标题').fill(`${title} `)
  await page.route('**/client/career/consult-imagetexts/', async route => (await route.fetch(), route.abort()), { times: 1 })
  await publish.click()
  await expect(page.getByText('可能已经完成')).toBeVisible()
  await page.getByPlaceholder('请输入标题').fill(`${title} 更正`)
  await publish.click()
  await expect(page.getByRole('heading', { name: title })).toHaveText([`${title} 更正`])
})

test('an item keeps what its form does not ask for, and says when it is not public', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  const told = { name: '铜箔扩产', labels: '铜箔', financingAmount: '500', thumbnailPath: '/static/items/copper.webp', status: 1 }
  const more = {
    policy: '年化 8% 回购',
    fetchText: 'PHA+5Lqn57q/PC9wPg==',
    landImgPath: '/static/items/gears.webp',
    inBrief: '扩产',
  }
  const { id } = await api(page, token, '/client/career/financings/', { ...told, ...more })
  const item = await api(page, token, `/client/career/financings/${id}`)
  await reopen(page, `${formUrl('financing')}?mode=edit&id=${id}`)
  await page.getByLabel('融资金额').fill('600')
  await page.getByRole('contentinfo').getByRole('button', { name: '编辑', exact: true }).click()
  await expect(page.getByText('上架后别人才能看到')).toBeVisible()
  expect(await api(page, token, `/client/career/financings/${id}`)).toMatchObject({ ...item, financingAmount: '600' })
})

test('an item that does not load is not overwritten', async ({ page }) => {
  const { accountId, token } = await storeSession(page, newPhone())
  const headers = { satoken: token }
  const data = { name: '旧标题', labels: '行情', content: '正文', thumbnailPath: '/client/storage/fetch/png1.png' }
  const created = await page.request.post('/sandbox/client/career/consult-imagetexts/', { headers, data })
  const { id } = (await created.json()).data
  const sent = countSent(page)
  await breakNext(page, { accountId, path: `/consult-imagetexts/${id}`, status: 500 })
  await reopen(page, `${formUrl('information')}?mode=edit&id=${id}`)
  await expect(page.getByText('内容加载失败')).toBeVisible()
  await expect(page.getByRole('button', { name: '编辑', exact: true })).toBeDisabled()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByPlaceholder('请输入资讯内容')).toHaveValue('正文')
  expect(sent).toEqual([])
  // Changes are left without a question.
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByPlaceholder('请输入标题')).toBeHidden()
})

test('a picture of the AI stands alone, and is gone everywhere when the user removes it', async ({ page }) => {
  await storeSession(page, newPhone())
  const sent = countSent(page)
  await page.addInitScript(() => {
    const media = { url: '/client/storage/fetch/png2.png', mediaType: 'image' }
    if (!localStorage.getItem('prefilled')) localStorage.setItem('executeRecordPublishPrefill', JSON.stringify(media))
    localStorage.setItem('prefilled', '1')
  })
  await page.goto(formUrl('corporateInvestment'))
  const add = page.getByRole('button', { name: '添加图片' })
  const remove = page.getByRole('button', { name: '移除 png2.png' })
  await expect(remove).toHaveCount(2)
  await expect(add).toBeHidden()
  await remove.last().click()
  await expect(add).toBeVisible()

  await page.getByLabel('合作投资预算').fill('1')
  await addTag(page, '冷链')
  await page.getByPlaceholder('请简单描述您的招商项目及需求').fill('城市合伙人')
  await page.getByRole('button', { name: '发布', exact: true }).click()
  await expect(page.getByText('提交审核中')).toBeVisible()
  expect(sent).toMatchObject([{ thumbnailPath: '/client/storage/fetch/png2.png', imgPaths: '', landImgPath: null }])
})

test('a photo is cut to the shape of a cover', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(formUrl('information'))
  await chooseFile(page, () => page.getByRole('button', { name: '添加项目主图' }).click(), 'sandbox/files/型材库存.webp')
  await page.getByText('调整主图').waitFor()
  await page.goBack()
  await expect(page.getByText('调整主图')).toBeHidden()
  await chooseFile(page, () => page.getByRole('button', { name: '添加项目主图' }).click(), 'sandbox/files/型材库存.webp')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '查看 型材库存.jpg' }).click()
  const shown = page.locator('.van-image-preview img')
  await expect
    .poll(() => shown.evaluate(({ naturalWidth, naturalHeight }: HTMLImageElement) => [naturalWidth, naturalHeight]))
    .toEqual([1280, 720])
})

test('what the AI has written fills the form that it is for', async ({ page }) => {
  await storeSession(page, newPhone())
  const open = (form: string, data: object) =>
    reopen(page, `${formUrl(form)}?data=${encodeURIComponent(JSON.stringify({ isAiPublish: true, ...data }))}`)
  const chosen = page.locator('[aria-pressed=true]')

  await open('supply', {
    name: '铝型材',
    labels: '现货, 定制,',
    type: '3',
    minimumPrice: 0,
    model: '[{"spec":"4040","price":36}]',
    // Too long to be shown in the address.
    introduction: '铝'.repeat(200),
  })
  await page.reload()
  await expect(page.getByPlaceholder('请输入产品(项目)名称')).toHaveValue('铝型材')
  await expect(chosen).toHaveText('农业')
  await expect(page.getByPlaceholder('请输入规格')).toHaveValue('4040')
  await expect(page.getByLabel('单价')).toHaveValue('36')
  await expect(page.getByRole('button', { name: /^(现货|定制)$/ })).toHaveCount(2)

  await open('corporateInvestment', { name: '冷链', type: '1', investmentAmount: 5000 })
  await expect(page.getByText('AI数据已自动填充')).toBeVisible()
  await expect(chosen).toHaveText('招代理')
  await expect(page.getByLabel('合作投资预算')).toHaveValue('5000')

  await open('tendering', { isAiPublish: undefined, name: '电缆' })
  await expect(page.getByPlaceholder('请简单描述您的招标项目及需求')).toHaveValue('')

  await open('supply', { name: '紫铜排', price: 68 })
  await expect(page.getByLabel('单价')).toHaveValue('68')

  await open('meetingCourtship', { potentialTenants: '铝型材企业' })
  await expect(page.getByPlaceholder('请输入招商对象')).toHaveValue('铝型材企业')

  await open('studentRecruitment', { introduction: '简介', briefRegulations: '小班 30 人', registrationStartDate: '2027-03-01' })
  await expect(page.getByPlaceholder('请输入简章')).toHaveValue('小班 30 人')
  await expect(page.getByRole('button', { name: '开始时间' })).toBeVisible()
})

test('a page stays where it is while Chinese is written at the end of a long text', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(formUrl('service'))
  const text = page.getByPlaceholder('请输入介绍')
  await text.fill('一行介绍\n'.repeat(40))
  await text.press('Control+End')
  const place = () => page.locator('main').evaluate(main => main.scrollTop)
  const before = await place()
  const keyboard = await page.context().newCDPSession(page)
  for (const word of ['铜箔', '样品', '检测']) {
    await keyboard.send('Input.imeSetComposition', { text: word, selectionStart: 2, selectionEnd: 2 })
    await keyboard.send('Input.insertText', { text: word })
    await expect(text).toHaveValue(new RegExp(`${word}$`))
    expect(await place()).toBe(before)
  }
})

test('a page that scrolls to the field in which the user writes takes no letter away', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(formUrl('financing'))
  await page.getByLabel('项目名称').fill('厂房改造')
  const amount = page.getByLabel('融资金额')
  await amount.click()
  // The keyboard covers the field until its first letter.
  await page.setViewportSize({ width: 390, height: 500 })
  await page.keyboard.type('5,000,000', { delay: 80 })
  await expect(amount).toHaveValue('5000000')
})

test('tags are found once, when the user scrolls on from the title', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto(formUrl('studentRecruitment'))
  await page.getByPlaceholder('请输入课程名称').fill('设备操作培训')
  await breakNext(page, { accountId, path: '/tag-suggestions', delay: 500 })
  // The page scrolls to what is missing; that is no sign of the user's going on.
  const refusal = page.getByText('请添加至少一个标签')
  await page.getByRole('button', { name: '发布', exact: true }).click()
  await page.waitForTimeout(600)
  await expect(refusal).toBeVisible()
  await expect(refusal).toBeHidden()
  await page.getByRole('button', { name: '新增' }).click()
  await page.getByLabel('标签', { exact: true }).fill('持证上岗')
  await page.mouse.move(200, 400)
  await page.mouse.wheel(0, 200)
  await expect(page.getByText('标签自动生成中')).toBeVisible()
  await expect(page.getByText('标签已自动生成，可自行修改')).toBeVisible()
  await page.getByPlaceholder('请输入课程名称').click()
  await expect(page.getByRole('button', { name: '移除 持证上岗' })).toBeVisible()
  const tag = page.getByRole('button', { name: '移除 诚信经营' })
  await tag.click()
  await page.mouse.wheel(0, 200)
  await page.waitForTimeout(300)
  await expect(tag).toHaveCount(0)
})
