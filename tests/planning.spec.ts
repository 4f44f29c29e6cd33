import type { Locator, Page } from '@playwright/test'
import { askAndStop, breakNext, closeConversationGuide, expect, makeFriend, newPhone, storeSession, test } from './support'

const PAGE = '/#/packagePublish/publish/humanMachine'
const field = (page: Page) => page.getByLabel('请输入您想要咨询的问题').filter({ visible: true }).last()
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
/** Taps where the button stands, and a moment later once more. */
async function tapTwice(target: Locator) {
  await target.click({ trial: true })
  await target.evaluate(async button => {
    const { x, y, width, height } = button.getBoundingClientRect()
    const tap = () => (document.elementFromPoint(x + width / 2, y + height / 2) as HTMLElement).click()
    tap()
    await new Promise(resolve => setTimeout(resolve, 150))
    tap()
  })
}

test('a goal becomes a project with its team and tasks, and is found again in the history', async ({ page, browser }) => {
  test.slow()
  const phone = newPhone()
  const { accountId } = await storeSession(page, phone)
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

  // Who is no longer in the team gets none of its tasks.
  await press(page, '修改团队')
  await page.getByRole('button', { name: '移除 孙怡然' }).click()
  await press(page, '确定')
  await expect(page.getByRole('button', { name: '生成任务' })).toBeVisible()
  await expect(page.getByRole('button', { name: '确认生成' })).toBeHidden()
  await press(page, '生成任务')
  await expect(page.getByRole('button', { name: '确认生成' })).toBeVisible()
  await expect(page.getByRole('table').last()).not.toContainText('孙怡然')

  // Whoever comes back by the history goes on there, also after a restart of the app.
  const reopen = async (page: Page) => {
    await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
    await page.reload()
    await press(page, '历史对话')
    await page.getByRole('button', { name: /^在苏州/ }).click()
    await expect(page).toHaveURL(/humanMachine/)
  }
  await reopen(page)
  await expect(page.getByRole('button', { name: '确认生成' })).toBeVisible()
  // Another phone has yet to get the buttons by which it goes on.
  const other = await (await browser.newContext()).newPage()
  await storeSession(other, phone)
  await reopen(other)
  await press(other, '重新生成')
  await expect(other.getByRole('button', { name: '确认生成' })).toBeVisible()
  await reopen(page)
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

  await reopen(page)
  await expect(page.getByText('我选择的团队是华东市场组').last()).toBeVisible()
  await expect(field(page)).toHaveCount(0)
})

test('a team that is built on the way is chosen at once, and a draft finds its team and tasks later', async ({ page }) => {
  const phone = newPhone()
  const { accountId } = await storeSession(page, phone)
  const friend = await makeFriend(page, phone)
  await page.goto(PAGE)
  await field(page).fill('在苏州做出储能样板')
  await press(page, '发送')
  await press(page, '选择此方案')
  await press(page, '组建团队')
  await page.getByLabel('团队名称').fill('样板先锋')
  await page.getByRole('button', { name: '添加成员' }).first().click()
  await page.getByRole('checkbox', { name: friend }).click()
  await press(page, '确定选择 (1) 人')
  await press(page, '确定')
  await expect(page).toHaveURL(/humanMachine/)
  await press(page, '生成任务')
  await expect(page.getByRole('button', { name: '确认生成' })).toBeVisible()
  await expect(page.getByText('生成任务')).toHaveCount(0)

  // A step whose answer was stopped can be taken again.
  await press(page, '确认生成')
  await askAndStop(page, phone, () => press(page, '下一步'))
  await press(page, '下一步')
  await expect(page.getByRole('button', { name: '查看计划详情' })).toBeVisible()

  // Without a goal there is no more than a draft.
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.reload()
  await page.goto(PAGE)
  await field(page).fill('创建项目')
  await press(page, '发送')
  await press(page, '查看计划详情')

  // With a team the AI finds the tasks, which go out to its members.
  await press(page, '执行计划 — AI自动拆解任务')
  await page.getByRole('button', { name: /AI智能推荐/ }).click()
  await press(page, '采纳并创建')
  await breakNext(page, { accountId, path: '/ai/items/selectTeam', body: { code: 500, msg: '拆解服务繁忙' } })
  await press(page, '执行计划 — AI自动拆解任务')
  await expect(page.getByText('拆解服务繁忙')).toBeVisible()
  // What sends the tasks out stands in the same place.
  await tapTwice(page.getByRole('button', { name: '执行计划 — AI自动拆解任务' }))
  await page.getByRole('button', { name: /^删除 .*复盘并交付成果/ }).click()
  await press(page, '删除')
  await press(page, '添加任务')
  await page.getByLabel('任务名称').fill('通知园区')
  await page.getByLabel('预计耗时').fill('30分')
  await press(page, '保存')
  // Nothing takes a changed task along unasked.
  for (const name of ['重新拆解', '拉人干活']) {
    await press(page, name)
    await press(page, '取消')
  }
  await page.reload()
  await expect(page.getByText('通知园区')).toBeVisible()
  await press(page, '确认执行')
  await expect(page).toHaveURL(/planList/)
  await page.getByRole('button', { name: /进行中.*5项任务/ }).click()
  await expect(page.getByRole('heading', { name: '通知园区' })).toBeVisible()
  await expect(page.getByText('0/2')).toBeVisible()
})

test('a goal that did not go out waits on the page for plans', async ({ page, context }) => {
  await storeSession(page, newPhone())
  await page.goto(PAGE)
  // What draws messages comes after the first picture.
  await page.waitForLoadState('networkidle')
  await context.setOffline(true)
  await page.getByLabel('请输入您想要咨询的问题').first().fill('办一场行业论坛')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByText('网络连接不可用')).toBeVisible()
  await context.setOffline(false)
  await page.goto('/#/packageQuorvaneai/pages/longConversation/longConversation')
  await page.reload()
  await closeConversationGuide(page)
  await expect(page.getByText('生活决策')).toBeVisible()
  await expect(page.getByText('办一场行业论坛')).toBeHidden()
  await page.goto(PAGE)
  await expect(page.getByText('这个问题还没有发出去')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('选择此方案')).toBeVisible()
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

test('a goal stays in its field until the planning page has asked about it', async ({ page }) => {
  await storeSession(page, newPhone())
  const open = () => page.goto('/#/packageWorkPlan/pages/planList/planList')
  const goal = page.getByPlaceholder('例如：Q3季度新产品上线计划...')
  await open()
  await press(page, 'AI新建计划')
  await goal.fill('办一场行业论坛')
  await page.reload()
  await open()
  await expect(goal).toHaveValue('办一场行业论坛')
  // One file of the next page is lost.
  await page.route(/humanMachine/, route => route.abort())
  await press(page, '发送')
  await expect(page.getByText('页面加载失败')).toBeVisible()
  await page.goBack()
  await expect(goal).toHaveValue('办一场行业论坛')
  await page.unroute(/humanMachine/)
  await press(page, '发送')
  await expect(page.getByText('选择此方案')).toBeVisible()
  await page.goBack()
  await expect(goal).toHaveValue('')
})
