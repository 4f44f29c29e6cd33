import type { Page } from '@playwright/test'
import { api, askAndStop, expect, newPhone, storeSession, test } from './support'

const PAGE = '/#/packageQuorvaneai/pages/completeEnterpriseInfo/completeEnterpriseInfo'

/** From now on the user keeps the credit file of this company. */
const keepFile = (page: Page, phone: string, esId: string, companyName: string) =>
  page.request.post('/sandbox/control/credit', { data: { phone, companies: [{ esId, companyName }] } })

test('the AI leads through a company’s credit file, step by step, up to its verification', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await keepFile(page, phone, '70001', '北程科技（杭州）有限公司')
  await page.goto(PAGE)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await expect(page.getByText('接下来我将通过对话帮您完善')).toBeVisible()
  await press('继续')
  await press('有资质认证')
  await expect(page.getByText('高新技术企业证书')).toBeVisible()
  await press('确认')
  // The list grows shorter for a moment before the answer comes.
  await expect(page.getByText('接下来了解贵公司的股东信息')).toBeInViewport()

  await press('修改')
  await expect(page.getByPlaceholder('企业名称或个人姓名').first()).toHaveValue('林知夏')
  await page.getByPlaceholder('企业名称或个人姓名').first().fill('林知夏女士')
  await press('保存修改')
  await expect(page.getByText('请您确认股东信息～')).toBeVisible()
  // On the card that was changed, and on the agent's next one.
  await expect(page.getByText('林知夏女士')).toHaveCount(2)
  // The card is there again for whoever stops the answer.
  await askAndStop(page, phone, () => press('确认'))
  await press('确认')
  await expect(page.getByText('接下来了解贵公司的高管团队')).toBeVisible()

  // The user may go ahead.
  await page.getByRole('textbox', { name: '请输入您想要咨询的问题' }).fill('公司照片')
  await press('发送')
  await expect(page.getByText('接下来了解贵公司的企业照片')).toBeVisible()
  await press('确认')
  await expect(page.getByText('接下来了解贵公司的企业事迹')).toBeVisible()

  await press('上传佐证')
  await page.getByPlaceholder('https://...').fill('https://example.com/report')
  await press('添加')
  await expect(page.getByText('报道链接（B层）')).toBeVisible()
  await press('查看信用信息概览')
  await expect(page.getByText('以下是企业信用信息概览')).toBeInViewport()
  await press('确认无误，提交核验')
  await expect(page.getByRole('dialog')).toBeVisible()
})

test('without a company the steps can be tried out, and what was entered is stored only if the user wants it', async ({
  page,
}) => {
  const phone = newPhone()
  const { token } = await storeSession(page, phone)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await page.goto(PAGE)
  await press('先试填一遍，不会提交')
  await press('暂时没有')
  await page.getByPlaceholder('企业名称或个人姓名').fill('周一恒')
  await page.getByPlaceholder('0-100').fill('100')
  await press('完成')
  await expect(page.getByText('股东信息整理如下：')).toBeVisible()
  await press('确认')
  for (const words of ['请完善高管信息：', '请完善产品/服务信息：', '完全选填，可随时跳过', '最后一个部分！']) {
    await expect(page.getByText(words)).toBeVisible()
    await press('跳过')
  }
  await expect(page.getByText('暂无高管', { exact: true })).toBeVisible()
  await press('认证企业后提交')
  await expect(page.getByRole('heading', { name: '创建企业' })).toBeVisible()

  const esId = `es-${phone}`
  await keepFile(page, phone, esId, '苏州澄一新材料有限公司')
  const stored = () => api(page, token, `/client/creditinvestigation/shareholderinfo/list?esId=${esId}`)
  await page.goBack()
  await expect(page.getByRole('heading', { name: '保存到信用档案？' })).toBeVisible()
  expect(await stored()).toEqual([])
  // The question waits for its answer, whatever else is talked about.
  await page.getByRole('textbox', { name: '请输入您想要咨询的问题' }).fill('高管团队')
  await press('发送')
  await expect(page.getByText('内容由AI生成，仅供参考')).toBeVisible()
  await page.goBack()
  await press('继续填写')
  // The server takes it, but its answer is lost.
  await page.route(
    url => url.pathname.endsWith('/shareholderinfo'),
    async route => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await press('保存')
  await expect(page.getByText('保存失败，请重试')).toBeVisible()
  await press('保存')
  await expect(page.getByRole('button', { name: '确认无误，提交核验' })).toBeVisible()
  expect(await stored()).toMatchObject([{ name: '周一恒', proportion: 100 }])
})

test('a question that is quicker than the search for the company waits for it, also when that has to begin anew', async ({
  page,
}) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await keepFile(page, phone, 'es-20417', '苏州澄一新材料有限公司')
  await page.route('**/enterprise/home/header', async route => {
    await new Promise(resolve => setTimeout(resolve, 2000))
    await route.continue()
  })
  await page.goto(PAGE)
  await page.getByRole('textbox', { name: '请输入您想要咨询的问题' }).fill('股东信息')
  await page.getByRole('button', { name: '发送', exact: true }).click()
  await expect(page.getByText('您好！我是VelmoAI助手')).toBeAttached()
  await expect(page.getByText('暂无股东信息')).toBeVisible()

  await page.route('**/enterprise/home/header', route => route.abort(), { times: 1 })
  await page.reload()
  await expect(page.getByText('内容加载失败')).toBeVisible()
  await page.getByRole('textbox', { name: '请输入您想要咨询的问题' }).fill('股东信息')
  await page.getByRole('button', { name: '发送', exact: true }).click()
  await expect(page.getByText('暂无股东信息')).toBeVisible()
})
