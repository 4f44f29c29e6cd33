import { expect, storeSession, test } from './support'

/** Works on the plan of somebody else. */
const MEMBER = '13800006688'
const PUBLISHER = '13900010006'
const BOARD = '/#/packageCore/pages/taskBoard/taskBoard'

test('a member reports, and the publisher judges it', async ({ page, browser }) => {
  await storeSession(page, MEMBER)
  await page.goto(BOARD)
  await page.getByRole('button', { name: '任务确认' }).click()
  await expect(page.getByText('确定礼盒内的产品和数量')).toBeVisible()

  const task = page.locator('article').filter({ hasText: '寄出型材样品' })
  await task.getByRole('button', { name: '汇报进度' }).click()
  await page.getByRole('button', { name: '提交汇报' }).click()
  await expect(page.getByText('请填写进度描述')).toBeVisible()
  await page.getByLabel('进度描述').fill('样品已经发出')
  await page.getByRole('button', { name: '提交汇报' }).click()
  await expect(task.getByRole('button', { name: '修改汇报' })).toBeVisible()

  const other = await (await browser.newContext()).newPage()
  await storeSession(other, PUBLISHER)
  await other.goto(BOARD)
  await other.getByRole('tab', { name: /我发布的/ }).click()
  const published = other.locator('article').filter({ hasText: '寄出型材样品' })
  await published.getByRole('button', { name: '查看汇报' }).click()
  await expect(other.getByText('样品已经发出')).toBeVisible()
  await other.getByRole('button', { name: '调整进度' }).click()
  await other.getByRole('button', { name: '确认调整' }).click()
  await expect(other.getByText('请填写调整原因')).toBeVisible()
  await other.getByPlaceholder('说明调整进度的原因...').fill('还差两件')
  await other.getByRole('button', { name: '确认调整' }).click()
  await expect(other.getByText('还差两件')).toBeVisible()

  await other.getByRole('button', { name: '调整任务' }).click()
  await other.getByRole('radio', { name: '何静' }).click()
  await other.getByRole('button', { name: '确定' }).click()
  await other.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(other).toHaveURL(/progressDetail/)
  await other.getByRole('tab', { name: '流转记录' }).click()
  await expect(other.getByText('指派')).toBeVisible()
})
