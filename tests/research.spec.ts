import type { Page } from '@playwright/test'
import { expect, newPhone, storeSession, test } from './support'

const PAGE = '/#/packagePublish/publish/researchDebate'
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const report = (page: Page) => page.getByText('如果你想要深入了解本方案的决策')

test('research goes from a question to a report, and on the next day it is a new one', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.clock.install()
  await page.goto(PAGE)
  await page.getByLabel('请输入您想要咨询的问题').first().fill('储能市场还有机会吗')
  await press(page, '发送')
  await press(page, '继续沟通')
  await expect(page.getByText('继续补充', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '分析报告' })).toHaveCount(2)
  await press(page, '分析报告')
  await expect(report(page)).toBeVisible()

  // Whoever goes back finds it again, report and all.
  await press(page, '返回')
  await page.goto(PAGE)
  await expect(report(page)).toBeVisible()
  await press(page, '返回')
  await page.clock.setSystemTime(Date.now() + 25 * 3_600_000)
  await page.goto(PAGE)
  await expect(page.getByText('Ai智囊团')).toBeVisible()
  await expect(report(page)).toHaveCount(0)
})

test('a stored research goes on to its debate, until the user begins anew', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await press(page, '历史对话')
  await page.getByRole('button', { name: /^自建仓库/ }).click()
  await expect(page).toHaveURL(/researchDebate/)
  await press(page, '分析报告')
  await report(page).click()
  await expect(page).toHaveURL(/debate\/debate/)
  await press(page, '返回')
  const debate = page.getByRole('button', { name: '决策PK' })
  await expect(debate).toBeVisible()
  await press(page, '新建会话')
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('新会话已创建')).toBeVisible()
  await expect(report(page)).toHaveCount(0)
  await expect(debate).toHaveCount(0)
})
