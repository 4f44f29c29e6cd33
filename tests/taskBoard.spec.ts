import type { Page } from '@playwright/test'
import { api, expect, newPhone, storeSession, swipe, test } from './support'

const BOARD = '/#/packageCore/pages/taskBoard/taskBoard'
const HE_JING = '13900010006'

/** Somebody new has the AI make a plan, of which the member is to do a task. */
async function publishPlan(page: Page, memberId: number, content = '寄出型材样品') {
  const { token } = await storeSession(page, newPhone())
  await page.goto('/#/packagePublish/publish/humanMachine')
  await page.getByLabel('请输入您想要咨询的问题').fill('创建项目')
  await page.getByRole('button', { name: '发送' }).click()
  await page.getByRole('button', { name: '查看计划详情' }).click()
  await expect(page).toHaveURL(/planSpareDetail\?id=\d+/)
  const itemId = /id=(\d+)/.exec(page.url())![1]
  const teamMembers = [memberId, HE_JING].map(userId => ({ userId, roleName: '执行' }))
  const { teamId } = await api(page, token, '/ai/work/createTeam', { teamName: '展会组', teamMembers })
  // A plan goes to its members by their ids.
  const { members } = await api(page, token, `/ai/work/getTeamInfo?teamId=${teamId}`)
  const colleague = members[0].members.find(({ username }: { username: string }) => username === '何静')
  const days = { startDate: '2026-03-02', planFinishDate: '2026-03-05' }
  const taskDtos = [
    { content, memberId, ...days },
    { content: '预订展位', memberId: colleague.userId, ...days },
  ]
  await api(page, token, '/ai/items/saveSelectTeam', { itemId, teamId, taskDtos })
}

test('a member reports, and the publisher judges it', async ({ page, browser }) => {
  const { accountId } = await storeSession(page, newPhone())
  const other = await (await browser.newContext()).newPage()
  await publishPlan(other, accountId)

  await page.goto(BOARD)
  await page.getByRole('button', { name: '任务确认' }).click()
  const task = page.locator('article').filter({ hasText: '寄出型材样品' })
  await task.getByRole('button', { name: '汇报进度' }).dblclick()
  await page.getByRole('button', { name: '提交汇报' }).click()
  await expect(page.getByText('请填写进度描述')).toBeVisible()
  await page.getByLabel('进度描述').fill('样品已经发出')
  await page.reload()
  await task.getByRole('button', { name: '汇报进度' }).click()
  await expect(page.getByLabel('进度描述')).toHaveValue('样品已经发出')
  // Somebody slips.
  await page.mouse.click(190, 20)
  await page.getByRole('button', { name: '提交汇报' }).click()
  await expect(task.getByRole('button', { name: '修改汇报' })).toBeVisible()

  await other.goto(BOARD)
  await other.getByRole('tab', { name: /我发布的/ }).click()
  const published = other.locator('article').filter({ hasText: '寄出型材样品' })
  await published.getByRole('button', { name: '查看汇报' }).click()
  await expect(other.getByText('样品已经发出')).toBeVisible()
  await other.getByRole('button', { name: '调整进度' }).click()
  await other.getByRole('button', { name: '确认调整' }).click()
  await expect(other.getByText('请填写调整原因')).toBeVisible()
  await other.getByPlaceholder('说明调整进度的原因...').fill('还差两件')
  // The member changes it meanwhile.
  await task.getByRole('button', { name: '修改汇报' }).click()
  await page.getByLabel('进度描述').fill('样品已经全部发出')
  await page.getByRole('button', { name: '更新汇报' }).click()
  await expect(page.getByText('汇报已更新')).toBeVisible()
  await other.getByRole('button', { name: '确认调整' }).click()
  await expect(other.getByText('这条汇报刚刚有变动')).toBeVisible()
  await expect(other.getByText('样品已经全部发出')).toBeVisible()
  await other.getByRole('button', { name: '确认调整' }).click()
  await expect(other.getByText('还差两件')).toBeVisible()

  await other.getByRole('button', { name: '调整任务' }).click()
  await other.getByRole('radio', { name: '何静' }).click()
  await other.getByRole('button', { name: '确定' }).click()
  await other.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(other).toHaveURL(/progressDetail/)
  await other.getByRole('tab', { name: '流转记录' }).click()
  await expect(other.getByText('指派')).toBeVisible()

  const next = await (await browser.newContext()).newPage()
  await storeSession(next, HE_JING)
  await next.goto(BOARD)
  const handedOver = next.locator('article').filter({ hasText: '寄出型材样品' })
  await handedOver.getByRole('button', { name: '汇报进度' }).click()
  await next.getByLabel('进度描述').fill('剩下两件也寄出了')
  await next.getByRole('button', { name: '提交汇报' }).click()
  await handedOver.getByRole('button', { name: '修改汇报' }).click()
  await expect(next.getByLabel('进度描述')).toHaveValue('剩下两件也寄出了')
  await next.getByRole('button', { name: '关闭' }).click()

  await handedOver.getByRole('button', { name: 'AI破局' }).click()
  await next.getByLabel('困难描述').fill('客户要看更多型材')
  await next.getByRole('button', { name: '提交', exact: true }).click()
  // What has been sent is not lost with its sheet.
  const found = next.getByRole('dialog', { name: /^破局/ })
  await found.getByRole('button', { name: '关闭' }).click()
  await expect(found).toBeHidden()
})

test('whoever takes a task over begins with reports of their own', async ({ page, browser }) => {
  const { accountId } = await storeSession(page, newPhone())
  const other = await (await browser.newContext()).newPage()
  const content = `寄出样品 ${accountId}`
  await publishPlan(other, accountId, content)
  await page.goto(BOARD)
  await page.getByRole('button', { name: '任务确认' }).click()
  await page.locator('article').filter({ hasText: content }).getByRole('button', { name: '汇报进度' }).click()
  await page.getByLabel('进度描述').fill('出差，请换人')
  await page.getByRole('button', { name: '提交汇报' }).click()
  await expect(page.getByText('汇报已提交')).toBeVisible()

  await other.goto(BOARD)
  await other.getByRole('tab', { name: /我发布的/ }).click()
  await other.locator('article').filter({ hasText: content }).getByRole('button', { name: '查看汇报' }).click()
  await other.getByRole('button', { name: '调整任务' }).click()
  await other.getByRole('radio', { name: '何静' }).click()
  await other.getByRole('button', { name: '确定' }).click()
  await other.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(other).toHaveURL(/progressDetail/)

  const next = await (await browser.newContext()).newPage()
  await storeSession(next, HE_JING)
  await next.goto(BOARD)
  await next.locator('article').filter({ hasText: content }).getByRole('button', { name: '汇报进度' }).click()
  await expect(next.getByText('暂无历史汇报')).toBeVisible()
  await expect(next.getByLabel('进度描述')).toHaveValue('')
  await next.getByLabel('进度描述').fill('已经接手')
  await next.getByRole('button', { name: '提交汇报' }).click()
  await expect(next.getByText('汇报已提交')).toBeVisible()
})

test('whoever has missed an answer sees what has come of it', async ({ page, browser }) => {
  const { accountId } = await storeSession(page, newPhone())
  const other = await (await browser.newContext()).newPage()
  await publishPlan(other, accountId, '寄出报价')
  const loseAnswer = (to: Page, path: string) =>
    to.route(`**${path}`, async route => (await route.fetch(), await route.abort()), { times: 1 })

  await page.goto(BOARD)
  await page.getByRole('button', { name: '任务确认' }).click()
  await page.getByRole('button', { name: '汇报进度' }).click()
  await page.getByLabel('进度描述').fill('报价已经发出')
  await loseAnswer(page, '/progressLogs/commitAudit')
  await page.getByRole('button', { name: '提交汇报' }).click()
  await expect(page.getByRole('heading', { name: '修改汇报' })).toBeVisible()
  await expect(page.getByLabel('进度描述')).toHaveValue('报价已经发出')
  await page.getByRole('button', { name: '关闭' }).click()

  await other.goto(BOARD)
  await other.getByRole('tab', { name: /我发布的/ }).click()
  await other.locator('article').filter({ hasText: '寄出报价' }).getByRole('button', { name: '查看汇报' }).click()
  await loseAnswer(other, '/progressLogs/audit')
  await other.getByRole('button', { name: '确认通过' }).click()
  await other.getByRole('button', { name: '确认', exact: true }).click()
  await expect(other.getByText('已确认本次汇报进度')).toBeVisible()

  await page.getByRole('button', { name: 'AI破局' }).click()
  await page.getByLabel('困难描述').fill('客户要看更多型材')
  await loseAnswer(page, '/tasks/dissent')
  await page.getByRole('button', { name: '提交', exact: true }).click()
  await expect(page.getByText('该任务已不在您的任务中')).toBeVisible()

  await other.getByRole('button', { name: '调整任务' }).click()
  await other.getByRole('radio', { name: '用户' }).first().click()
  await other.getByRole('button', { name: '确定' }).click()
  await loseAnswer(other, '/tasks/reassign')
  await other.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(other.getByText('改派成功')).toBeVisible()
})

test('a finger that scrolls over a slider leaves the progress as it is', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto('/#/packageCore/pages/taskBoard/updateProgress')
  const slider = page.getByRole('slider').nth(1)
  const progress = await slider.inputValue()
  const placeOf = async () => (await slider.boundingBox())!.y
  const start = await placeOf()
  const height = (start + 22) / page.viewportSize()!.height
  await swipe(page, [0.3, height], [0.32, height - 0.3])
  await expect.poll(placeOf).toBeLessThan(start)
  await expect(slider).toHaveValue(progress)
})
