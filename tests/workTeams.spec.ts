import { api, breakNext, expect, reopen, storeSession, test } from './support'

/** Has a plan, colleagues and friends. */
const MANAGER = '13700010006'

test('a plan gets a team that the user builds, and changes later', async ({ page }) => {
  // A page that slides away stands before the one in front.
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
  const pick = async (role: string, ...names: string[]) => {
    await page.locator('section').filter({ hasText: role }).getByRole('button', { name: '添加成员' }).click()
    for (const name of names) await page.getByRole('checkbox', { name }).first().click()
    await press(/^确定选择/)
  }

  const { accountId, token } = await storeSession(page, MANAGER)
  const build = async () => {
    await reopen(page, '/packageWorkPlan/pages/planList/planList')
    await press(/华北市场开拓/)
    await press('组建团队')
    await press(/手动创建团队/)
  }
  await build()
  await pick('项目负责人', '赵临川')
  await press('确定')
  await expect(page.getByRole('alert').getByText('请填写团队名称')).toBeVisible()
  await page.getByLabel('团队名称').fill('华北先锋')
  await pick('方案设计', '陈屿')
  await build()
  await pick('方案设计', '赵临川')
  await breakNext(page, { accountId, path: '/ai/work/createTeam', body: { code: 500, msg: '团队太多了' } })
  await press('确定')
  await expect(page.getByText('团队太多了')).toBeVisible()
  await press('确定')
  await expect(page).toHaveURL(/planSpareDetail/)
  await expect(page.getByText('华北先锋')).toBeVisible()
  await expect(page.getByText('2人')).toBeVisible()

  await press('拉人干活')
  await press('添加角色')
  await page.getByPlaceholder('请输入角色名称').fill('客户回访')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await pick('客户回访', '林知夏')
  // Another phone gives a member one more role meanwhile.
  const teamId = page.url().match(/teamId=(\d+)/)![1]!
  const { companyMemberInfos: colleagues } = await api(page, token, `/ai/work/getTeamInfo?teamId=${teamId}`)
  const { id: userId } = colleagues.find(({ name }: { name: string }) => name === '陈屿')
  const data = { teamId, teamLeaderRoleName: '项目负责人', teamMembers: [{ userId, roleName: '方案设计，布展' }] }
  await page.request.put('/sandbox/ai/work/updateTeam', { headers: { satoken: token }, data })
  await press('确定')
  await expect(page).toHaveURL(/planSpareDetail/)
  await expect(page.getByText('3人')).toBeVisible()
  const { members } = await api(page, token, `/ai/work/getTeamInfo?teamId=${teamId}`)
  expect(members.map(({ roleName }: { roleName: string }) => roleName)).toEqual(['项目负责人', '方案设计', '布展', '客户回访'])
})
