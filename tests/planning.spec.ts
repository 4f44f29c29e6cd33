import type { Page } from '@playwright/test'
import { api, breakNext, expect, newPhone, storeSession, test } from './support'

const PAGE = '/#/packagePublish/publish/humanMachine'
const field = (page: Page) => page.getByLabel('请输入您想要咨询的问题').filter({ visible: true }).last()
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

test('a goal becomes a project with its team and tasks, and is found again in the history', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.addInitScript(() => {
    if (!localStorage.getItem('left')) localStorage.setItem('humanMachinePlanInitialMessage', '"在苏州做出储能样板，预算300万"')
    localStorage.setItem('left', 'true')
  })
  await page.goto(PAGE)
  await expect(page.getByText('目标明确了')).toBeVisible()
  await press(page, '快速上线')
  await expect(page.getByText('确认需求 -> 直接打样 -> 批量交付')).toBeVisible()
  // What is being written stays.
  await field(page).fill('另外')
  await press(page, '选择此方案')
  await expect(page.getByRole('button', { name: '组建团队' })).toBeVisible()
  await expect(field(page)).toHaveValue('另外')
  await page.getByText('选择团队', { exact: true }).click()
  await press(page, '华东市场组')
  await press(page, '生成任务')
  await expect(page.getByText('我选择的团队是华东市场组')).toBeVisible()
  await expect(page.getByRole('button', { name: '确认生成' })).toBeVisible()

  // Whoever comes back by the history goes on there.
  const reopen = async () => {
    await press(page, '历史对话')
    await page.getByRole('button', { name: /^在苏州/ }).click()
    await expect(page).toHaveURL(/humanMachine/)
  }
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await reopen()
  await press(page, '确认生成')
  await breakNext(page, { accountId, path: '/ai/work/processNext', body: { code: 500, msg: '流程繁忙' } })
  await press(page, '下一步')
  await expect(page.getByText('流程繁忙')).toBeVisible()
  await press(page, '下一步')
  await expect(page.getByText('创建项目', { exact: true })).toBeVisible()
  await press(page, '查看计划详情')
  await expect(page).toHaveURL(/planSpareDetail\?id=\d+/)
  // Its team is at work, and the plan shows who does what.
  const team = page.locator('section').filter({ hasText: '关联团队' })
  await expect(team).toContainText('华东市场组')
  await expect(team).toContainText('宋怀瑾')
  await expect(page.getByRole('button', { name: '3项任务' })).toBeVisible()
  await press(page, '查看任务进展')
  await expect(page).toHaveURL(/taskBoard/)

  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.reload()
  await reopen()
  await expect(page.getByText('我选择的团队是华东市场组')).toBeVisible()
  await expect(field(page)).toHaveCount(0)
})

test('a team that is built on the way can be chosen at once, and a draft finds its team and tasks later', async ({ page }) => {
  const { accountId, token } = await storeSession(page, newPhone())
  await page.goto(PAGE)
  await field(page).fill('在苏州做出储能样板')
  await press(page, '发送')
  await press(page, '选择此方案')
  await expect(page.getByRole('button', { name: '组建团队' })).toBeVisible()
  const teamMembers = [{ userId: '13900010006', roleName: '执行' }]
  await api(page, token, '/ai/work/createTeam', { teamName: '样板先锋', teamMembers })
  await page.getByText('选择团队', { exact: true }).click()
  await press(page, '样板先锋')
  await press(page, '生成任务')
  await expect(page.getByRole('button', { name: '确认生成' })).toBeVisible()
  await expect(page.getByText('生成任务')).toHaveCount(0)

  // Without a goal there is no more than a draft.
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.reload()
  await page.goto(PAGE)
  await field(page).fill('创建项目')
  await press(page, '发送')
  await press(page, '查看计划详情')

  // With a team the AI finds the tasks, which go out to its members.
  await press(page, '▶ 执行计划 — AI自动拆解任务')
  await page.getByRole('button', { name: /AI智能推荐/ }).click()
  await press(page, '采纳并创建')
  await breakNext(page, { accountId, path: '/ai/items/selectTeam', body: { code: 500, msg: '拆解服务繁忙' } })
  await press(page, '▶ 执行计划 — AI自动拆解任务')
  await expect(page.getByText('拆解服务繁忙')).toBeVisible()
  await press(page, '▶ 执行计划 — AI自动拆解任务')
  await page.getByRole('button', { name: /^删除 .*复盘并交付成果/ }).click()
  await press(page, '删除')
  await press(page, '添加任务')
  await page.getByLabel('任务名称').fill('通知园区')
  await page.getByLabel('预计耗时').fill('30分')
  await press(page, '保存')
  await expect(page.getByText('通知园区')).toBeVisible()
  await press(page, '确认执行')
  await expect(page).toHaveURL(/planList/)
  await page.getByRole('button', { name: /进行中.*5项任务/ }).click()
  await expect(page.getByRole('heading', { name: '通知园区' })).toBeVisible()
  await expect(page.getByText('0/2')).toBeVisible()
})

test('thoughts stay hidden, and an answer without marks shows once it is whole', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(PAGE)
  await field(page).fill(`复述：${'先比较几种方案的投入，再看速度。'.repeat(5)}`)
  await press(page, '发送')
  const answer = page.getByText(/^先比较几种方案/)
  await expect(page.getByText('正在思考中')).toBeVisible()
  await expect(answer).toHaveCount(0)
  await expect(answer).toBeVisible()
  await field(page).fill('在苏州做出储能样板')
  await press(page, '发送')
  await expect(page.getByText('好的，按')).toBeVisible()
  await expect(page.getByText('思考过程')).toHaveCount(0)
})
