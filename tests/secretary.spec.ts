import type { Page } from '@playwright/test'
import { api, ask, breakNext, closeConversationGuide, composer, expect, newPhone, storeSession, test } from './support'

const SECRETARY = '/#/packageQuorvaneai/pages/simpleConversation/simpleConversation'
const answers = (page: Page) => page.getByRole('main').getByRole('article')
const reminder = (page: Page, what: string) => page.getByRole('main').getByText(`到时间了：${what}`)

test('the secretary speaks while the user writes, reads on, gets an answer or is elsewhere', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(SECRETARY)
  await ask(page, '提醒我回电话')
  await expect(page.getByRole('button', { name: '再提前十分钟' })).toBeVisible()
  await composer(page).fill('写到一半')
  await expect(reminder(page, '回电话')).toBeVisible()
  await expect(composer(page)).toHaveValue('写到一半')
  await expect(page.getByRole('button', { name: '再提前十分钟' })).toBeVisible()

  // What comes during an answer shows after it, and the answer stays.
  await ask(page, '提醒我看报价')
  await expect(page.getByText('好的，到时候我会告诉您。')).toHaveCount(2)
  await ask(page, `复述：${'长长的回答。'.repeat(150)}完`)
  await expect(answers(page).last()).toHaveText(/完/, { timeout: 20_000 })
  await expect(reminder(page, '看报价')).toBeVisible()
  await expect(page.getByText('长长的回答。')).toHaveCount(2)

  // In another conversation a notification tells it, and leads here.
  await ask(page, '提醒我发合同')
  await expect(page.getByText('好的，到时候我会告诉您。')).toHaveCount(3)
  await page.evaluate(() => (location.hash = '/packageQuorvaneai/pages/generateContent/generateContent?type=aiAgentPpt'))
  await page.getByRole('alert').getByText('到时间了：发合同').click()
  await expect(reminder(page, '发合同')).toBeVisible()

  // The app's main page shows the same talk.
  await ask(page, '提醒我订车票')
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page).toHaveURL(/pages\/home\/home/)
  await page.evaluate(() => (location.hash = '/packageQuorvaneai/pages/longConversation/longConversation'))
  await expect(reminder(page, '订车票')).toBeVisible()
})

/** Opens the AI's main page, which shows her talk, too. Answers how to go from one page to the other. */
async function goOnFromSecretary(page: Page) {
  await storeSession(page, newPhone())
  await page.goto(SECRETARY)
  await ask(page, '提醒我回电话')
  await expect(reminder(page, '回电话')).toBeVisible()
  const go = (path: string) => page.evaluate(to => (location.hash = to), `/packageQuorvaneai/pages/${path}`)
  await go('longConversation/longConversation')
  await closeConversationGuide(page)
  return go
}

test('an analysis in the talk of the secretary comes to its end while she is on the screen, who neither stops it nor waits for it', async ({
  page,
}) => {
  const go = await goOnFromSecretary(page)
  await expect(reminder(page, '回电话')).toBeVisible()
  await ask(page, '该不该扩建冷链仓')
  await expect(page.getByText('正在为您分析')).toBeVisible()
  await go('simpleConversation/simpleConversation')
  await expect(page.getByRole('button', { name: '设置' })).toBeVisible()
  await expect(page.getByRole('button', { name: '停止', exact: true })).toHaveCount(0)
  await ask(page, '复述：我在。')
  await expect(answers(page).last()).toContainText('我在。')
  await page.waitForTimeout(8000)
  await go('longConversation/longConversation')
  await expect(page.getByRole('button', { name: '重新计算' })).toBeVisible()
})

test('the secretary reminds also while agents argue in her talk, and cannot stop them', async ({ page }) => {
  const go = await goOnFromSecretary(page)
  await page.getByRole('button', { name: '深度辩论' }).click()
  await ask(page, '慢慢论证扩产')
  await expect(page.getByRole('button', { name: '停止辩论' })).toBeVisible()
  await go('simpleConversation/simpleConversation')
  await expect(page.getByRole('button', { name: '设置' })).toBeVisible()
  await expect(page.getByRole('button', { name: '停止', exact: true })).toHaveCount(0)
  await ask(page, '提醒我看报价')
  await expect(reminder(page, '看报价')).toBeVisible()
  await go('longConversation/longConversation')
  await expect(page.getByRole('button', { name: '停止辩论' })).toBeVisible()
})

test('whoever leaves a half-written form for the secretary finds back to it', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(SECRETARY)
  await ask(page, '提醒我交 1,200,000 元的报价')
  await expect(page.getByText('好的，到时候我会告诉您。')).toBeVisible()
  await page.evaluate(() => (location.hash = '/packagePublish/publish/supply'))
  await page.getByPlaceholder('请输入产品(项目)名称').fill('铝型材')
  await page.getByRole('alert').getByText('到时间了').click()
  await expect(page.getByRole('main').getByText('提醒我交 1,200,000 元的报价')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).last().click()
  await expect(page.getByPlaceholder('请输入产品(项目)名称')).toHaveValue('铝型材')
})

test("a task's conversation opens, and the secretary answers there; a record that is gone leaves its own talk", async ({
  page,
}) => {
  const { token } = await storeSession(page, '13800006688')
  await page.goto(`${SECRETARY}?executeTaskId=70003&messageid=0`)
  await expect(page.getByText('给型材库存画一张宣传图')).toBeVisible()
  // The secretary only talks: what else the conversation holds is for other pages.
  await expect(page.getByRole('main').getByRole('img')).toHaveCount(0)
  const question = `复述：${Date.now()}`
  await ask(page, question)
  await expect(answers(page).last()).toHaveText(new RegExp(`^${question.slice(3)}`))
  // What was said before it stands above it, and not what the page was opened with.
  await expect(page.getByText('早上好')).toBeVisible()
  await expect(page.getByText('给型材库存画一张宣传图')).toHaveCount(0)
  const talks: { id: string; memoryId: string }[] = await api(page, token, '/ai/conversation-log/list')
  const { id } = talks.find(({ memoryId }) => memoryId === '9999')!
  const { contents } = await api(page, token, `/ai/conversation-log/historySession?id=${id}`)
  expect(contents.at(-2).content).toBe(question)

  await page.goto('about:blank')
  await page.goto(`${SECRETARY}?messageId=0`)
  await expect(page.getByText('会话不存在或已删除')).toBeVisible()
  await expect(page.getByText('早上好')).toBeVisible()
  await ask(page, '查供应链的征信')
  await page
    .getByRole('button', { name: /的企业信用信息/ })
    .first()
    .click()
  await expect(page).toHaveURL(/companySearch\?keyword=/)
})

test('the settings keep every change, also one made while another is being saved', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto(SECRETARY)
  await page.getByRole('button', { name: '设置' }).click()
  const name = page.getByRole('textbox', { name: '称呼' })
  const follows = page.getByRole('switch', { name: '偏好监听' })
  await breakNext(page, { path: 'heartbeat/settings', accountId, delay: 1000 })
  await name.fill('林总')
  await follows.click()
  await expect(follows).not.toBeChecked()
  await page.waitForTimeout(1500)
  await page.evaluate(() => localStorage.removeItem('secretarySettings'))
  await page.reload()
  await expect(name).toHaveValue('林总')
  await expect(follows).not.toBeChecked()
})

test('a talk that did not come says so, and comes with the line', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(SECRETARY)
  await ask(page, '提醒我回电话')
  await expect(reminder(page, '回电话')).toBeVisible()
  await page.route('**/conversation-log/**', route => route.abort())
  await page.reload()
  await expect(page.getByRole('button', { name: '重试' })).toBeVisible()
  await page.unroute('**/conversation-log/**')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(reminder(page, '回电话')).toBeVisible()
})
