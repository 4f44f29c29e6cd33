import { ask, closeConversationGuide, expect, openConversation, test } from './support'

test('a decision is analysed, weighed anew with another assumption, and found again', async ({ page }) => {
  await openConversation(page)
  await page.getByRole('button', { name: '决策场景' }).click()
  await page.getByRole('option', { name: '市场决策' }).click()
  await ask(page, '商务区开第二家咖啡店合适吗')

  await expect(page.getByText('测算单店模型')).toBeVisible()
  await page.getByRole('button', { name: '稍后再看' }).click({ timeout: 20_000 })
  await expect(page.getByText('约 13 个月回本')).toBeInViewport()

  let requests = 0
  page.on('request', request => void (request.url().includes('/adjust/') && requests++))
  const recalculate = page.getByRole('button', { name: '重新计算' })
  await recalculate.click()
  await expect(page.getByText('当前已是该参数对应的版本')).toBeVisible()
  await page.getByRole('slider', { name: '月租金' }).fill('6')
  await recalculate.click()
  await expect(page.getByText('决策分析正在生成中')).toBeVisible()
  await expect(page.getByText('约 13 个月回本')).toBeHidden()
  await expect(page.getByText('暂缓，条件还不够好')).toBeInViewport()
  await expect(page.getByText('v1: 13 个月')).toBeVisible()

  await page.getByRole('slider', { name: '月租金' }).fill('3.2')
  await recalculate.click()
  await expect(page.getByText('已有相同参数的版本')).toBeVisible()
  expect(requests).toBe(1)

  await page.reload()
  await closeConversationGuide(page)
  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByRole('button', { name: /商务区开第二家/ }).click()
  await expect(page.getByRole('button', { name: 'v1 当前' }).first()).toBeVisible()
  await expect(page.getByRole('slider', { name: '月租金' })).toHaveValue('3.2')
})

test('an analysis can be left for another talk, and stopped', async ({ page }) => {
  await openConversation(page)
  await ask(page, '该不该慢慢扩建冷链仓')
  await expect(page.getByText('正在为您分析')).toBeVisible()
  await page.getByRole('button', { name: '新建会话' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await ask(page, '你好')
  await expect(page.getByText('我是您的商务助手')).toBeVisible()

  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByRole('button', { name: /慢慢扩建/ }).click()
  await expect(page.getByText('正在为您分析')).toBeVisible()
  await page.getByRole('button', { name: '停止' }).click()
  await expect(page.getByRole('article').getByText('已停止决策分析')).toBeVisible()
  await ask(page, '你好')
  await expect(page.getByText('我是您的商务助手')).toBeVisible()
})

test('a failed analysis is made again', async ({ page }) => {
  await openConversation(page)
  await ask(page, '失败的项目该不该继续')
  await page.getByRole('button', { name: '重新生成' }).click({ timeout: 20_000 })
  await expect(page.getByText('可以做，先试点三个月')).toBeVisible()
})

test('a report that came as a document is read in the app', async ({ page }) => {
  await openConversation(page)
  await ask(page, '文档版市场决策分析')
  await page.getByRole('button', { name: '稍后再看' }).click({ timeout: 20_000 })
  await page.getByRole('button', { name: '查看详情' }).click()
  await expect(page.getByRole('heading', { name: '市场决策' })).toBeVisible()
  await page.getByRole('button', { name: '点击预览文档' }).click()
  await expect(page.getByText('1 / 3')).toBeVisible({ timeout: 20_000 })
})
