import type { Page } from '@playwright/test'
import {
  api,
  breakNext,
  chooseFile,
  closeConversationGuide,
  expect,
  newPhone,
  openConversation,
  storeSession,
  test,
  withMicrophone,
} from './support'

test.use(withMicrophone())

const PAGE = '/#/packagePublish/publish/aiPublish'
const field = (page: Page) => page.getByLabel('请输入您想要咨询的问题').filter({ visible: true }).last()
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

async function tell(page: Page, text: string) {
  await field(page).fill(text)
  await press(page, '发送')
}

/** Leads to the AI, to tell it what the user wants to publish as news. */
async function openNews(page: Page) {
  const { accountId, token } = await storeSession(page, newPhone())
  const verified = { code: 200, data: { realName: '林知夏', idNumber: '330102199001011234' } }
  await breakNext(page, { accountId, path: '/getRealname', body: verified })
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await press(page, '发布')
  await press(page, '行业资讯')
  await expect(page.getByText('您可以直接发送文字、图片或文件')).toBeVisible()
  return token
}

async function addPicture(page: Page) {
  await chooseFile(page, () => press(page, '添加项目主图'), 'sandbox/files/png1.png')
  await expect(page.getByRole('button', { name: '移除 png1.png' })).toBeVisible()
  await expect(page.getByText(/正在上传/)).toHaveCount(0)
}

const WAYS: Record<string, (page: Page) => Promise<void>> = {
  'a typed wish': page => field(page).fill('铜价本周上涨三个点，库存仍在低位'),
  'a spoken wish': async page => {
    await press(page, '听写')
    await expect(field(page)).toHaveValue(/帮我分析/)
  },
  'a document': async page => {
    await press(page, '更多功能')
    await chooseFile(page, () => press(page, '文档和合同'), 'sandbox/files/产品手册.pdf')
    await expect(page.getByRole('button', { name: '移除 产品手册.pdf' })).toBeVisible()
  },
}

for (const [way, say] of Object.entries(WAYS)) {
  test(`${way} ends in a published item`, async ({ page }) => {
    const token = await openNews(page)
    await say(page)
    await press(page, '发送')
    await expect(page.getByPlaceholder('请输入标题')).not.toHaveValue('')
    const title = await page.getByPlaceholder('请输入标题').inputValue()
    await addPicture(page)
    await press(page, '发布')
    await expect(page.getByText('提交审核中')).toBeVisible()
    const own = await page.request.get('/sandbox/client/career/items/ownRelease', { headers: { satoken: token } })
    expect((await own.json()).rows).toMatchObject([{ name: title, itemType: 'consult_imagetext' }])
  })
}

test('nothing opens after a stop, twice is once, and whoever leaves finds the form in the history', async ({ page }) => {
  test.slow()
  const { accountId } = await openConversation(page)
  await page.evaluate(address => (location.hash = address), PAGE.slice(1))
  await press(page, '供产品')
  await expect(page.getByText('您可以直接发送文字、图片或文件')).toBeVisible()
  await breakNext(page, { accountId, path: '/form-suggest/parse', delay: 2000 })
  await tell(page, '紫铜排现货，当日发')
  await tell(page, '还有铝型材')
  await expect(page.getByText('AI正在回复中，请稍后发送')).toBeVisible()
  await expect(field(page)).toHaveValue('还有铝型材')
  await field(page).fill('')
  await press(page, '停止')
  await page.waitForTimeout(3000)
  await expect(page).toHaveURL(/aiPublish/)

  await breakNext(page, { accountId, path: '/form-suggest/parse', body: { code: 500, msg: '文件无法识别' } })
  await tell(page, '紫铜排现货，当日发')
  await expect(page.getByRole('main').getByText('文件无法识别')).toBeVisible()
  await breakNext(page, { accountId, path: '/form-suggest/parse', delay: 6000 })
  await press(page, '重试')
  const reopen = async () => {
    await press(page, '历史对话')
    await page.getByRole('button', { name: /^产品交易 \d/ }).click()
    await expect(page).toHaveURL(/aiPublish/)
  }
  await press(page, '返回')
  await press(page, 'AI')
  await reopen()
  await expect(page.getByText('正在思考中')).toBeVisible()
  // It opens by itself for whoever is back by then.
  const name = page.getByPlaceholder('请输入产品(项目)名称')
  await expect(name).toHaveValue('紫铜排现货')
  await page.goBack()
  await press(page, '不存稿')
  await expect(name).toBeHidden()
  await press(page, '返回')
  await reopen()
  await press(page, '查看表单')
  await expect(name).toHaveValue('紫铜排现货')

  // Later only the words are left, and the talk goes on.
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.reload()
  await press(page, '历史对话')
  await page.getByRole('button', { name: /^产品交易 \d/ }).click()
  await expect(page.getByText('紫铜排现货，当日发').last()).toBeVisible()
  await expect(page.getByText('你想发布什么类型')).toBeHidden()
  await tell(page, '紫铜排，再来一吨')
  await expect(page).toHaveURL(/publish\/supply/)
})

test('what the user has kept as a draft, or published, is what opens from then on', async ({ page }) => {
  const token = await openNews(page)
  await tell(page, '铜价本周上涨三个点，库存仍在低位')
  const title = page.getByPlaceholder('请输入标题')
  await expect(title).not.toHaveValue('')
  await title.fill('铜价回落')
  await addPicture(page)
  await page.goBack()
  await press(page, '存稿')
  await press(page, '查看表单')
  await expect(title).toHaveValue('铜价回落')

  await page.goBack()
  await tell(page, '铝价也涨了')
  await title.fill('铝价上涨')
  await addPicture(page)
  await press(page, '发布')
  await expect(page.getByText('提交审核中')).toBeVisible()
  await press(page, 'AI')
  await closeConversationGuide(page)
  await press(page, '历史对话')
  await page.getByRole('button', { name: /^行业资讯 \d/ }).click()
  await page.getByRole('button', { name: '查看表单' }).last().click()
  await expect(title).toHaveValue('铝价上涨')
  await title.fill('铝价回落')
  await press(page, '编辑')
  await expect(page.getByText('编辑成功')).toBeVisible()
  expect(await api(page, token, '/client/career/items/ownRelease')).toHaveLength(2)
})

test('words that did not get through wait where they were written', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(PAGE)
  await expect(page.getByText('你想发布什么类型')).toBeVisible()
  await page.route('**/form-suggest/parse', route => route.abort(), { times: 1 })
  await tell(page, '紫铜排现货，当日发')
  await expect(page.getByText('抱歉，处理您的请求时出现错误')).toBeVisible()
  await press(page, '返回')
  await page.evaluate(address => (location.hash = address), PAGE.slice(1))
  await press(page, '重试')
  await expect(page.getByText('已收到您发送的信息')).toBeAttached()
  await expect(page).toHaveURL(/publish\/corporateInvestment/)
})

test('a team is chosen and its tasks are confirmed once, in the same conversation', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(PAGE)
  await press(page, '事业融资')
  await expect(page.getByText('您可以直接发送文字、图片或文件')).toBeVisible()
  await tell(page, '冷链软件融资800万，帮我组建团队')
  await expect(page.getByLabel('融资金额')).toBeVisible()
  await page.goBack()
  await press(page, '不存稿')
  await press(page, '生成任务')
  await expect(page.getByRole('alert').getByText('请选择团队')).toBeVisible()
  await page.getByText('选择团队', { exact: true }).click()
  await press(page, '华东市场组')
  await press(page, '生成任务')
  await expect(page.getByRole('cell', { name: '走访 10 家园区' })).toBeVisible()
  await press(page, '确认生成')
  await expect(page.getByText('任务已经下发')).toBeVisible()
  await expect(page.getByRole('button', { name: '确认生成' })).toBeDisabled()
})

test('who may publish nothing is told so, and a failed start can be tried again', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { accountId, path: '/ai/wizard/start', status: 503 })
  await page.goto(PAGE)
  await breakNext(page, { accountId, path: '/ai/wizard/start', body: { code: 200, options: [] } })
  await press(page, '重试')
  await expect(page.getByText('您没有在任何公司名下,无法发布事业!')).toBeVisible()
})
