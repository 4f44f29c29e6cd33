import {
  breakNext,
  closeConversationGuide,
  comeBack,
  composer,
  expect,
  newPerson,
  newPhone,
  openConversation,
  signInByCode,
  storeSession,
  swipe,
  test,
} from './support'

const LOGIN = /#\/packageAuth\/login\/login/
const LONG_CONVERSATION = /#\/packageQuorvaneai\/pages\/longConversation\/longConversation/

test('a newcomer sees the first-run slides once, then the sign-in page', async ({ page }) => {
  await page.goto('/')
  await expect(page).toHaveURL(/onboarding/)
  for (let slide = 1; slide < 3; slide++) {
    await swipe(page, [0.9, 0.5], [0.1, 0.5])
    await page.waitForTimeout(600)
  }
  await page.getByRole('button', { name: '加入Velmo' }).click()
  await expect(page).toHaveURL(LOGIN)
  await page.goto('about:blank')
  await page.goto('/')
  await expect(page).toHaveURL(LOGIN)
})

test('a stored session enters the long conversation', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/')
  await expect(page).toHaveURL(LONG_CONVERSATION)
})

for (const refusal of [{ status: 401 }, { body: { code: 401, msg: '登录已过期' } }]) {
  test(`a session that the server refuses with ${JSON.stringify(refusal)} ends on the sign-in page`, async ({ page }) => {
    const { accountId } = await storeSession(page, newPhone())
    await breakNext(page, { path: '/client/login/clientInfo', accountId, ...refusal, times: 3 })
    await page.goto('/')
    await expect(page).toHaveURL(LOGIN)
    expect(await page.evaluate(() => localStorage.getItem('authToken'))).toBeNull()
  })
}

test('a silent server does not lock a signed-in user out', async ({ page }) => {
  await page.clock.install()
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { path: '/client/login/clientInfo', accountId, delay: 60_000, times: 9 })
  await page.goto('/')
  await expect(page.locator('video')).toBeVisible()
  await page.clock.runFor(16_000)
  await expect(page).toHaveURL(LONG_CONVERSATION)
})

test('a link opens its page with its query, signed in or not', async ({ page }) => {
  const link = '/#/packageDetails/details/supplyDetail?id=42&from=share'
  await page.goto(link)
  await expect(page).toHaveURL(/supplyDetail\?id=42/)
  await storeSession(page, newPhone())
  await page.goto('about:blank')
  await page.goto(link)
  await expect(page).toHaveURL(/supplyDetail\?id=42/)
})

test('an expired session takes nobody away from what a link has opened', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { path: '/client/login/clientInfo', accountId, status: 401 })
  await page.goto('/#/packageDetails/details/supplyDetail?id=42&invitationCode=VQ10001')
  await expect.poll(() => page.evaluate(() => localStorage.getItem('authToken'))).toBeNull()
  await comeBack(page)
  await page.waitForTimeout(1000)
  await expect(page).toHaveURL(/supplyDetail\?id=42/)
})

test('a link to a private page leads a stranger to the sign-in, which keeps the invitation, and then to its page', async ({
  page,
}) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/#/packageSettings/pages/settings/settings?invitationCode=VQ10001')
  await expect(page).toHaveURL(LOGIN)
  expect(await page.evaluate(() => localStorage.getItem('invitationCode'))).toBe('"VQ10001"')
  await signInByCode(page, await newPerson(page))
  await expect(page).toHaveURL(/settings\/settings/)
  await page.goBack()
  await expect(page).toHaveURL(LONG_CONVERSATION)
})

test('the page of a link that was opened before a session ran out does not open for somebody else', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { path: '/client/login/clientInfo', accountId, status: 401, times: 3 })
  await page.goto('/#/packageSettings/pages/settings/settings')
  await expect(page).toHaveURL(LOGIN)
  await signInByCode(page, await newPerson(page))
  await expect(page).toHaveURL(LONG_CONVERSATION)
  await page.waitForTimeout(500)
  await expect(page).toHaveURL(LONG_CONVERSATION)
})

test('a finger from the left edge drags a page away, unless the phone takes the touch for itself', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await page.getByRole('button', { name: '忘记密码' }).click()
  const bar = page.locator('header').filter({ hasText: '忘记密码' })
  const leftEdge = async () => (await bar.boundingBox())?.x
  await expect.poll(leftEdge).toBe(0)

  await swipe(page, [0.01, 0.5], [0.8, 0.5], 'touchCancel')
  await expect.poll(leftEdge).toBe(0)
  // A thumb that scrolls moves aside, too.
  await swipe(page, [0.01, 0.9], [0.5, 0.1])
  await page.waitForTimeout(500)
  await expect.poll(leftEdge).toBe(0)
  await swipe(page, [0.01, 0.5], [0.8, 0.5])
  await expect(page).toHaveURL(LOGIN)
})

test('a finger leads from the entry page to the tabs', async ({ page }) => {
  await openConversation(page)
  await swipe(page, [0.01, 0.5], [0.8, 0.5])
  await expect(page).toHaveURL(/pages\/home\/home/)
})

test('a back press closes what lies over the entry page, then leads out of the app', async ({ page }) => {
  await openConversation(page)
  const drawer = page.getByRole('tab', { name: '对话记录' })
  const closeDrawer = async () => {
    await page.getByRole('button', { name: '历史对话' }).click()
    await expect(drawer).toBeVisible()
    await page.goBack()
    await expect(drawer).toBeHidden()
    await expect(page).toHaveURL(LONG_CONVERSATION)
  }
  await closeDrawer()
  await page.reload()
  await closeConversationGuide(page)
  await closeDrawer()
  await page.goBack()
  await expect(page).toHaveURL(/pages\/home\/home/)
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('whoever jumps back over several pages is asked before something half-written is lost', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/mysetting/mysetting')
  await page.getByRole('button', { name: '编辑资料' }).click()
  await page.getByRole('button', { name: '昵称' }).click()
  const field = page.getByRole('textbox', { name: '昵称' })
  const jump = async (steps: number) => {
    await field.fill('老周')
    await page.evaluate(count => history.go(count), steps)
    await page.getByRole('button', { name: '继续填写' }).click()
    await expect(field).toHaveValue('老周')
  }
  await jump(-2)
  // The same over pages that a reload has closed, and the next press is heard too.
  await page.reload()
  await jump(-2)
  await jump(-1)
})

test('a page that slides away takes no more input', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await page.getByRole('button', { name: '忘记密码' }).click()
  const field = page.locator('[autocomplete=new-password]').first()
  await field.fill('139')
  const isFocused = await field.evaluate(async input => {
    input.blur()
    history.back()
    await new Promise(resolve => addEventListener('popstate', () => setTimeout(resolve, 50)))
    input.focus()
    return document.activeElement === input
  })
  expect(isFocused).toBe(false)
})

test.describe('in English', () => {
  test.use({ locale: 'en-GB' })
  test('a page that still waits for its texts shows nothing in Chinese', async ({ page }) => {
    let deliver = () => {}
    const delivered = new Promise<void>(resolve => (deliver = resolve))
    // The start has a small file of its own.
    await page.route(/\/assets\/en-US-.*\.js/, async route => {
      const response = await route.fetch()
      if ((await response.body()).length > 50_000) await delivered
      await route.fulfill({ response })
    })
    await storeSession(page, newPhone())
    await page.goto('/#/packageSettings/pages/settings/settings')
    await expect(page.getByRole('button', { name: 'Back' })).toBeVisible()
    await expect(page.locator('#app')).not.toHaveText(/\p{Script=Han}/u)
    deliver()
    await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
  })

  test('the browser’s back and reload follow the open pages', async ({ page }) => {
    await storeSession(page, newPhone())
    await page.goto('/#/pages/my/my')
    const bar = page.getByRole('navigation')
    await expect(bar.getByRole('button', { name: 'Me' })).toHaveAttribute('aria-current', 'page')

    await bar.getByRole('button', { name: 'AI' }).click()
    await expect(page).toHaveURL(LONG_CONVERSATION)
    // From the AI, wherever it was opened, the way back is the first tab.
    await expect(page.getByRole('dialog')).toBeVisible()
    await page.goBack()
    await expect(page).toHaveURL(/pages\/home\/home/)
    await page.goForward()
    await expect(page).toHaveURL(LONG_CONVERSATION)
    await page.reload()
    await expect(page.locator('#splash, video')).toHaveCount(0)
    await expect(page).toHaveURL(LONG_CONVERSATION)
    await page.goBack()
    await expect(bar.getByRole('button', { name: 'Work' })).toBeVisible()
  })
})

test('a page whose files a new release has taken away opens in that release', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/')
  await expect(page).toHaveURL(LONG_CONVERSATION)
  let isReleased = true
  await page.route(/\/assets\/Account-.*\.js/, route => (isReleased ? route.abort() : route.continue()))
  await page.route('/', route => {
    // The app starts again, and finds what belongs together.
    if (route.request().isNavigationRequest()) isReleased = false
    return isReleased ? route.fulfill({ body: '<script type="module" src="/assets/newer.js"></script>' }) : route.continue()
  })
  await page.evaluate(() => (location.hash = '/packageSettings/my/Account/Account'))
  await expect(page.getByText('实名认证')).toBeVisible()
})

test('whoever enters while the line drops the page is told so, and can try again', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.route(/\/assets\/conversation-.*\.js/, route => route.abort())
  await page.goto('/')
  const retry = page.getByRole('button', { name: '重试' })
  await expect(retry).toBeVisible()
  await page.unrouteAll()
  await retry.click()
  await expect(composer(page)).toBeVisible()
})

test('what is pressed before its file has come opens with it, also when the line drops that file at first', async ({ page }) => {
  let dropped = 0
  await page.route(/\/assets\/PublishMenu-.*\.js/, route => (dropped++ < 2 ? route.abort() : route.continue()))
  await openConversation(page)
  await page.getByRole('button', { name: '发布', exact: true }).click()
  await expect(page.getByRole('dialog', { name: '发布' })).toBeVisible()
  expect(dropped).toBeGreaterThan(2)
})
