import type { Page } from '@playwright/test'
import { expect as expectSoon, newPhone, openConversation, giveBeans, storeSession, test } from './support'

/** Making something takes its time. */
const expect = expectSoon.configure({ timeout: 25_000 })
test.describe.configure({ timeout: 120_000 })

const PAGE = '/#/packageQuorvaneai/pages/generateContent/generateContent'
const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().click()
const field = (page: Page) =>
  page
    .getByLabel(/请输入您想要咨询的问题|任务生成中/)
    .filter({ visible: true })
    .last()
async function wish(page: Page, text: string) {
  await field(page).fill(text)
  await press(page, '发送')
  await press(page, '确认生成')
}

/** Does as if the user followed a link inside the app. */
const go = (page: Page, address: string) => page.evaluate(hash => (location.hash = hash), address.replace('/#', ''))

const WISHES = {
  aiAgentPpt: '做一份园区招商介绍',
  aiAgentImage: '画一张铝型材海报',
  aiAgentVideo: '制作一段车间宣传片',
  aiAgentDocument: '写一份采购说明书',
  aiAgentReport: '写一份铜价走势报告',
  aiAgentProductDesign: '做一个便携储能箱',
}

test('six wishes become six files, though the user goes on to the next one at once', async ({ page }) => {
  await openConversation(page)
  for (const [type, text] of Object.entries(WISHES)) {
    await go(page, `${PAGE}?type=${type}`)
    await wish(page, text)
    await expect(field(page)).toBeDisabled()
  }
  // Each of the open pages shows its own conversation.
  await expect(page.getByText('园区招商介绍').filter({ visible: true })).toHaveCount(0)
  await press(page, '对话·决策')
  await expect(page).toHaveURL(/longConversation/)
  await go(page, '/#/packageQuorvaneai/pages/executeRecords/executeRecords')
  await expect(page.getByText('已完成')).toHaveCount(6)

  // From its record the user finds back to what was said.
  await page.getByText('铝型材海报').last().click()
  await press(page, '继续聊天')
  await expect(page).toHaveURL(/generateContent\?type=aiAgentImage/)
  await expect(page.getByText('画一张铝型材海报')).toBeVisible()
  await expect(page.getByRole('button', { name: '查看详情' })).toBeVisible()
  await wish(page, '再画一张夜景海报')
  await expect(page.getByText('生成中 · 预计').last()).toBeVisible()
  await press(page, '历史对话')
  await page.getByRole('button', { name: /^做一份园区招商/ }).click()
  await expect(page).toHaveURL(/generateContent\?type=aiAgentPpt/)
  await expect(page.getByText('园区招商介绍', { exact: true }).last()).toBeVisible()
})

test('what was offered before a restart of the app can still be confirmed', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(`${PAGE}?type=aiAgentPpt`)
  await field(page).fill('做一份招商介绍')
  await press(page, '发送')
  await expect(page.getByRole('button', { name: '确认生成' })).toBeVisible()
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.reload()
  await press(page, '历史对话')
  await page.getByRole('button', { name: /^做一份招商介绍/ }).click()
  await press(page, '确认生成')
  await expect(page.getByRole('button', { name: '查看详情' })).toBeVisible()
})

test('what has failed is made again, and what the agent asks meanwhile can be answered', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await page.goto(`${PAGE}?type=aiAgentReport`)
  await wish(page, '写一份会失败的调研报告')
  await expect(page.getByText('素材不足')).toBeVisible()
  await expect(field(page)).toBeEnabled()
  await page.getByRole('main').getByRole('button', { name: '重新生成' }).click()
  await expect(field(page)).toBeDisabled()
  const memoryId = await page.evaluate(() => JSON.parse(localStorage.getItem('humanMachineMemoryId')!))
  await page.request.post('/sandbox/control/agent/push', { data: { phone, memoryId, type: 12 } })
  await press(page, '半年')
  await press(page, '确定')
  await expect(page.getByText('希望多久见到效果？: 半年')).toBeVisible()
  await expect(page.getByRole('button', { name: '查看详情' })).toBeVisible()
})

test('stopped by the quota, the work begins once the user has bought more', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await giveBeans(page, token, 20)
  await page.goto(`${PAGE}?type=aiAgentDocument`)
  await wish(page, '写一份储能行业白皮书')
  await press(page, '等刷新再说')
  await press(page, '确认生成')
  await expect(field(page)).toBeEnabled()
  for (const name of ['立即充值', '立刻支付', '确定']) await press(page, name)
  await expect(page.getByText('充值成功')).toBeVisible()
  await page.goBack()
  await press(page, '暂不生成')
  // What has been bought meanwhile is not sold again.
  await press(page, '继续')
  await expect(page.getByRole('button', { name: '查看详情' })).toBeVisible()
})

test('what costs beans waits for them, and keeps nobody from writing', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await giveBeans(page, token, 20)
  await page.goto(`${PAGE}?type=aiAgentImage`)
  await wish(page, '画一张高清铝型材海报')
  await expect(page.getByRole('button', { name: '支付并生成' })).toBeInViewport({ ratio: 1 })
  await press(page, '支付并生成')
  await expect(field(page)).toBeEnabled()
  await press(page, '确认支付 12.00 金豆')
  await expect(field(page)).toBeDisabled()
  await expect(page.getByRole('button', { name: '查看详情' })).toBeVisible()
})

test('sent here for research, the user can question the answer', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.addInitScript(() => localStorage.setItem('quorvaneMode', '"deep-decision"'))
  await page.goto(PAGE)
  await expect(page.getByText('已切换到研究辩论模式')).toBeVisible()
  await field(page).fill('储能市场该不该进？')
  await press(page, '发送')
  await expect(page.getByRole('button', { name: '分析报告' })).toBeVisible()
})
