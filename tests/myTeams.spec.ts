/*
 * Walks one team through its whole life in the interface: created with two friends, refused once
 * by the server, enlarged by a third, reduced by a swipe and disbanded. Each step builds on the
 * team that the one before has left, so the order cannot change. The number of members, which
 * includes the user, shows after each step whether it has counted.
 */
import { breakNext, expect, makeFriend, newPhone, storeSession, test } from './support'

test('a team is brought together, changed and disbanded', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const first = await makeFriend(page, phone)
  const second = await makeFriend(page, phone)
  const third = await makeFriend(page, phone)
  // The page that was left may still be sliding out.
  const person = (name: string) => page.getByRole('checkbox', { name }).last()

  await page.goto('/#/packageSettings/my/myTeam/myTeam')
  await page.getByRole('button', { name: '创建团队' }).click()
  await page.getByPlaceholder('设置团队名称').fill(' 展会小组 ')
  await page.getByRole('button', { name: '添加团员' }).click()
  await person(first).click()
  // The number in the button is that of the friends ticked now. It reads 2 in the next round
  // because the first friend is still ticked.
  await page.getByRole('button', { name: '确定选择 (1) 人' }).click()
  await page.getByLabel(first, { exact: true }).fill('布展')
  // Whoever is chosen again keeps the words that were written about them.
  await page.getByRole('button', { name: '添加团员' }).click()
  await person(second).click()
  await page.getByRole('button', { name: '确定选择 (2) 人' }).click()
  // Only the next call fails, so the second press, with nothing typed again, succeeds if the form
  // has kept everything.
  await breakNext(page, { path: 'my/createTeam', body: { code: 500, msg: '团队名称已存在' } })
  await page.getByRole('button', { name: '创建', exact: true }).click()
  await expect(page.getByText('团队名称已存在')).toBeVisible()
  await page.getByRole('button', { name: '创建', exact: true }).click()

  const team = page.locator('section', { hasText: '展会小组' })
  await expect(team).toContainText('3 人')
  await expect(team).toContainText('布展')
  await team.getByRole('button', { name: '添加成员' }).click()
  await person(third).click()
  // For a team that exists, only the newcomers are counted: 1 here, though two friends are in it
  // already.
  await page.getByRole('button', { name: '确定选择 (1) 人' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(team).toContainText('4 人')

  const row = team.getByText(first)
  // A finger does not wait, as a click does, until the cover over the page has faded.
  await row.click({ trial: true })
  // A hidden element has no box; the trial click before has waited until the row is visible and
  // still.
  const { x, y } = (await row.boundingBox())!
  // Playwright's mouse does not make touch events, so the swipe goes through the DevTools
  // protocol, which only Chromium speaks.
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: at === undefined ? [] : [{ x: at, y: y + 8 }] })
  await touch('touchStart', x + 200)
  // The finger goes left in three steps, from x + 200 to x + 180, x + 140 and x + 80, which
  // uncovers the button for removal.
  for (const moved of [20, 60, 120]) await touch('touchMove', x + 200 - moved)
  await touch('touchEnd')
  await team.getByRole('button', { name: '移除' }).first().click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(team).toContainText('3 人')
  await expect(team.getByText(first)).toBeHidden()

  await team.getByRole('button', { name: '解散团队' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('还没有团队')).toBeVisible()
})
