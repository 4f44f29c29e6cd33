import { api, endPayment, expect, newPhone, signInByCode, storeSession, test } from './support'

/** A line may swallow an answer without a word, and a server refuse in its own way: nobody is left waiting for that. */
const STATS = '/#/packageBenefactor/benefactor/engineStats/engineStats'
const never = () => new Promise<void>(() => undefined)

test('a page whose answer never comes can be asked again', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.route('**/rights/stat', never, { times: 1 })
  await page.goto(STATS)
  await page.getByRole('button', { name: '重试' }).click({ timeout: 25_000 })
  await expect(page.getByText('内容加载失败')).toBeHidden()
  await expect(page.getByText('推荐次数')).toBeVisible()
})

test('a page whose file does not come says so, and shows it however late it is', async ({ page }) => {
  await storeSession(page, newPhone())
  let release = () => {}
  const isReleased = new Promise<void>(resolve => (release = resolve))
  await page.route(/engineStats.*js/, async route => {
    await isReleased
    await route.continue()
  })
  await page.goto(STATS)
  await expect(page.getByText('页面加载失败')).toBeVisible({ timeout: 25_000 })
  release()
  await expect(page.getByText('推荐次数')).toBeVisible()
})

test('a membership that was paid for comes, though the first request for it is never answered', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.route('**/member/open/wechat', never, { times: 1 })
  await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?level=2&tab=personal')
  await page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })
  await page.getByRole('button', { name: '立刻开通' }).click()
  await page.getByRole('button', { name: '立即下单' }).click()
  await endPayment(page, '支付成功')
  const memberName = async () => (await api(page, token, '/client/account/identity/list'))[0].memberName
  await expect.poll(memberName, { timeout: 45_000 }).toBeTruthy()
})

test('whoever is refused for an expired session is led to the sign-in, and finds their page loaded after it', async ({
  page,
}) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await page.goto('/#/packageSettings/pages/agreement/agreementList')
  // Both tell of it in their own words, with HTTP 200.
  await page.route(/\/(rights\/stat|clientInfo)$/, route => route.fulfill({ json: { code: 401, msg: '登录已过期，请重新登录' } }))
  await page.goto(STATS)
  await page.getByRole('button', { name: '去登录' }).click()
  await page.unrouteAll()
  await signInByCode(page, phone)
  await expect(page).toHaveURL(/engineStats/)
  await expect(page.getByText('推荐次数')).toBeVisible()
  await expect(page.getByRole('button', { name: '重试' })).toBeHidden()
})
