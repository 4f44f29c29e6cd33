import type { Page } from '@playwright/test'
import { usePhone } from './phone'
import {
  agree,
  askForCode,
  breakNext,
  comeBack,
  expect,
  newPerson,
  newPhone,
  signInByCode,
  SMS_CODE,
  storeSession,
  test,
  writeAs,
} from './support'

const submit = (page: Page) => page.getByRole('button', { name: '验证码登录' })

async function openSignIn(page: Page) {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await expect(page.getByText('欢迎使用VelmoQuorvane')).toBeVisible()
}

const stored = (page: Page) => page.evaluate(() => ({ ...localStorage }) as Record<string, string>)

test('a stranger who leaves the sign-in page finds it again', async ({ page }) => {
  await openSignIn(page)
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '去登录' }).click()
  await expect(submit(page)).toBeVisible()
})

test('a code is sent only after consent, and only counts for its phone', async ({ page }) => {
  const phone = newPhone()
  await openSignIn(page)

  await page.getByLabel('手机号').fill('139 1234')
  await expect(page.getByText('请输入正确的11位手机号')).toBeVisible()
  await page.getByLabel('手机号').fill(phone)
  // Consent given in the dialog only ticks the box.
  await page.getByText('获取验证码').click()
  await page.getByRole('button', { name: '《用户服务协议》' }).click()
  await expect(page.getByRole('heading', { name: '智能体' })).toBeVisible()
  await page.goBack()
  const accept = page.getByRole('button', { name: '同意' })
  // The styles that came with the dialog count in it, and leave the page as it was.
  await expect(accept).toHaveCSS('border-radius', '0px')
  await accept.click()
  await expect(page.getByRole('checkbox')).toBeChecked()
  await expect(submit(page)).toHaveCSS('background-color', 'rgb(43, 82, 230)')
  await expect(page.getByText('获取验证码')).toBeEnabled()
  await askForCode(page, phone)

  await page.getByLabel('验证码', { exact: true }).fill('9999')
  await submit(page).click()
  await expect(page.getByText('验证码错误')).toBeVisible()

  // The code belongs to the phone that it was sent to.
  await page.getByLabel('手机号').fill(newPhone())
  await submit(page).click()
  await expect(page.getByText('请先获取验证码')).toBeVisible()
})

test('whoever agrees before the question has come is not asked any more', async ({ page }) => {
  let deliver = () => {}
  const delivered = new Promise<void>(resolve => (deliver = resolve))
  await page.route(/\/assets\/questions-.*\.js/, async route => {
    await delivered
    await route.continue()
  })
  await openSignIn(page)
  const wechat = page.getByRole('button', { name: '微信' })
  await wechat.click()
  await expect(page.getByText('登录即代表阅读并同意')).toHaveClass(/text-danger/)
  await agree(page)
  const question = page.waitForResponse(/questions-/)
  deliver()
  await question
  // It would stand over the box now.
  await page.waitForTimeout(300)
  await agree(page)
  await wechat.click()
  await expect(page.getByRole('dialog', { name: '提示' })).toBeVisible()
})

test('a code signs in once, however often the button is pressed', async ({ page }) => {
  const phone = newPhone()
  const requests: string[] = []
  page.on('request', request => request.url().endsWith('/auth/login') && requests.push(request.postData() ?? ''))
  await openSignIn(page)
  await agree(page)
  await askForCode(page, phone)
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  // From here on the user hears of their background tasks.
  const tasks = page.waitForEvent('websocket', socket => /common\/\d+\/99$/.test(socket.url()))
  await submit(page).evaluate((button: HTMLButtonElement) => {
    button.click()
    button.click()
  })
  await expect(page).toHaveURL(/guideProfile/)
  await tasks
  expect(requests.map(body => JSON.parse(body))).toEqual([
    { username: phone, phone, code: SMS_CODE, oceanengineDevice: { platform: 'android', oaid: '' } },
  ])

  // The phone closes the app over the wizard, and the session has ended by then.
  await page.getByLabel('请输入你的昵称').fill('北程小林')
  await breakNext(page, { path: '/client/login/clientInfo', status: 401 })
  await page.reload()
  await signInByCode(page, phone)
  await expect(page.getByLabel('请输入你的昵称')).toHaveValue('北程小林')
})

test('whoever stops waiting is not signed in behind their back', async ({ page }) => {
  await openSignIn(page)
  await agree(page)
  await askForCode(page, newPhone())
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  const answered = page.waitForResponse(/auth\/login$/)
  await page.route(/auth\/login$/, async route => {
    await new Promise(resolve => setTimeout(resolve, 4000))
    await route.continue()
  })
  await submit(page).click()
  await page.goBack()
  await page.getByRole('button', { name: '停止等待' }).click()
  await answered
  await expect(submit(page)).toBeEnabled()
  expect(await page.evaluate(() => localStorage.getItem('authToken'))).toBeNull()
})

test('a password signs in; several identities ask for a choice first', async ({ page }) => {
  await openSignIn(page)
  await page.getByRole('tab', { name: '账号登录' }).click()
  await agree(page)
  const logIn = page.getByRole('button', { name: '登录', exact: true })
  await page.getByLabel('请输入密码').fill('velmo 2026')
  for (const [phone, password, answer] of [
    [newPhone(), 'velmo2026', '该手机号未注册，请使用验证码登录'],
    ['13800006688', 'wrong1', '手机号或密码错误'],
  ] as const) {
    await page.getByLabel('手机号').fill(phone)
    await page.getByLabel('请输入密码').fill(password)
    await logIn.click()
    await expect(page.getByText(answer)).toBeVisible()
  }
  await page.getByLabel('请输入密码').fill('velmo 2026')
  await logIn.click()
  const company = page.getByText('北程科技（杭州）有限公司')
  await page.route('**/identity/switch', route => route.fulfill({ json: { code: 500, msg: '该企业已停用' } }), { times: 1 })
  await company.click()
  await expect(page.getByText('该企业已停用')).toBeVisible()
  expect((await stored(page)).currentIdentity).toBeUndefined()
  await company.click()
  await expect(page).toHaveURL(/longConversation/)
  expect(JSON.parse((await stored(page)).currentIdentity!)).toMatchObject({ identityType: 'COMPANY', identityId: 70001 })
})

test('a session that ends before an identity was chosen leads back to the form', async ({ page }) => {
  await openSignIn(page)
  await page.getByRole('tab', { name: '账号登录' }).click()
  await agree(page)
  await page.getByLabel('手机号').fill('13800006688')
  await page.getByLabel('请输入密码').fill('velmo2026')
  const logIn = page.getByRole('button', { name: '登录', exact: true })
  await logIn.click()
  const company = page.getByText('北程科技（杭州）有限公司')
  for (const path of ['**/identity/switch', '**/login/clientInfo'])
    await page.route(path, route => route.fulfill({ status: 401, json: { code: 401, message: '登录已过期，请重新登录' } }))
  await company.click()
  await expect(company).toBeHidden()
  await expect(logIn).toBeEnabled()
})

test('whoever goes back to their form before the sign-in has led anywhere stays there', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await page.goto('/#/packageBenefactor/benefactor/resourceRightsApply/resourceRightsApply')
  const company = page.getByLabel('资源对接意向企业')
  await company.fill('映川设计')
  await breakNext(page, { path: '/client/login/clientInfo', status: 401 })
  await comeBack(page)
  await page.getByRole('button', { name: '去登录' }).click()
  const [asked, answered] = [page.waitForRequest(/identity\/item\/list/), page.waitForResponse(/identity\/item\/list/)]
  await page.route(/identity\/item\/list/, route => setTimeout(() => void route.continue(), 1500))
  await signInByCode(page, phone)
  await asked
  await page.goBack()
  await company.fill('映川设计工作室')
  await answered
  await page.waitForTimeout(300)
  await expect(company).toHaveValue('映川设计工作室')
  await expect(page).toHaveURL(/resourceRightsApply/)
})

test('a slow version check does not take a user away who signed in meanwhile', async ({ page }) => {
  let letAnswer = () => {}
  const mayAnswer = new Promise<void>(resolve => (letAnswer = resolve))
  await page.route('**/login/isupdate*', route => mayAnswer.then(() => route.continue()))
  await openSignIn(page)
  await page.getByRole('tab', { name: '账号登录' }).click()
  await agree(page)
  await page.getByLabel('手机号').fill('13800006688')
  await page.getByLabel('请输入密码').fill('velmo2026')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  const chooser = page.getByText('您有多个身份，请选择登录的身份')
  await expect(chooser).toBeVisible()

  const checked = page.waitForResponse(/isupdate/)
  letAnswer()
  await checked
  await page.waitForTimeout(1500)
  await expect(chooser).toBeVisible()
})

test('nothing of an account is left for the next one on the phone', async ({ page }) => {
  const first = newPhone()
  const { accountId, token } = await storeSession(page, first)
  await page.addInitScript(() => {
    if (localStorage.getItem('currentIdentity') || localStorage.getItem('visited')) return
    localStorage.setItem('visited', 'true')
    for (const key of ['currentIdentity', 'refreshToken', 'zhaopintoken', 'userInfo']) localStorage.setItem(key, '"of the first"')
  })
  await breakNext(page, { path: '/client/login/clientInfo', accountId, status: 401 })
  await page.goto('/')
  await expect(submit(page)).toBeVisible()
  const headers: Record<string, string>[] = []
  page.on('request', request => request.url().includes('/client/') && headers.push(request.headers()))
  await signInByCode(page, newPhone())
  await expect(page).toHaveURL(/guideProfile/)

  const left = JSON.stringify([await stored(page), headers])
  for (const trace of [first, token, `"clientAccountId":${accountId}`, 'of the first']) expect(left).not.toContain(trace)
})

test('the browser leads nobody back to the pages of an earlier user', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageCredit/pages/companySearch/companySearch')
  await expect(page.getByPlaceholder('请输入企业名称')).toBeVisible()
  await page.goto('/#/packageSettings/pages/agreement/agreementList')
  await page.goto('/#/packageSettings/pages/mysetting/mysetting')
  await page.getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '退出登录' }).click()
  await signInByCode(page, await newPerson(page))
  await expect(page).toHaveURL(/longConversation/)
  const goBack = () => page.evaluate(() => history.back())
  await goBack()
  await expect(page).toHaveURL(/home\/home/)
  await goBack()
  await expect(page).toHaveURL('about:blank')
})

test('WeChat signs in once a phone stands behind it', async ({ page }) => {
  const phone = newPhone()
  const wechat = page.getByRole('button', { name: '微信' })
  await openSignIn(page)
  await agree(page)

  await wechat.click()
  await page.getByText('取消', { exact: true }).click()
  await expect(page.getByText('取消登录')).toBeVisible()
  await wechat.click()
  await page.getByText('授权失败', { exact: true }).click()
  await expect(page.getByText('微信授权失败，请重新授权')).toBeVisible()

  await wechat.click()
  await page.getByText('同意授权').click()
  await page.getByRole('button', { name: '去绑定' }).click()
  const binding = page.locator('form').filter({ hasText: '绑定并登录' })
  await expect(binding).toBeVisible()
  // The phone may close the app while its user reads the code.
  await page.reload()
  await binding.getByText('获取验证码').click()
  await expect(page.getByText('请输入正确的手机号')).toBeVisible()
  await binding.getByLabel('手机号').fill(phone)
  await binding.getByText('获取验证码').click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await binding.getByLabel('验证码', { exact: true }).fill('9999')
  await binding.getByText('绑定并登录').click()
  await expect(page.getByText('验证码错误')).toBeVisible()
  await binding.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await binding.getByText('绑定并登录').click()
  await expect(page).toHaveURL(/guideProfile/)
  expect(JSON.parse((await stored(page)).clientInfo!).clientInfo.username).toBe(phone)
})

test('a link binds no stranger’s WeChat to the user, who would share the account from then on', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const answer = await page.request.post('/sandbox/client/account/auth/wechat/app/login', { data: { code: 'stranger.1' } })
  const { bindToken } = (await answer.json()).data
  await page.goto('/')
  await expect(page).toHaveURL(/longConversation/)
  await page.evaluate(token => {
    location.hash = `/packageAuth/bindWechat/bindWechat?source=account&bindToken=${token}`
  }, bindToken)
  await expect(page.getByLabel('手机号')).toHaveValue(phone)
  await page.getByText('获取验证码').click()
  await expect(page.getByText('绑定凭证缺失，请重新授权')).toBeVisible()
})

test('a user who comes back from WeChat without deciding can go on at once', async ({ page }) => {
  let asked = 0
  await page.exposeFunction('noteQuestion', () => asked++)
  await usePhone(page, ({ signIn }) => {
    signIn!.wechat = () => new Promise(() => Reflect.get(globalThis, 'noteQuestion')())
  })
  const timesAsked = () => asked
  const wechat = page.getByRole('button', { name: '微信' })
  await openSignIn(page)
  await agree(page)

  await wechat.click()
  await wechat.click()
  await expect.poll(timesAsked).toBe(1)
  await comeBack(page)
  await wechat.click()
  await expect.poll(timesAsked).toBe(2)
  await comeBack(page)
  await expect(page.locator('form .van-loading')).toBeHidden()
  await wechat.click()
  await expect.poll(timesAsked).toBe(3)
  await expect(page.getByRole('alert')).toHaveText('')
})

test('what ends or begins in one window does so in all, and none shows the account of another', async ({ page, context }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const [friend, other] = [await newPerson(page), await newPerson(page)]
  await page.goto('/#/packageSettings/my/myTeam/createTeamNew')
  const team = page.getByPlaceholder('设置团队名称')
  await team.fill('写了一半')
  const beside = await context.newPage()
  const signIn = async (phone: string) => {
    const answer = await beside.request.post('/sandbox/client/account/auth/login', { data: { phone, code: SMS_CODE } })
    await beside.evaluate(
      session => {
        localStorage.clear()
        const { satoken: authToken, im } = session
        const brought = { authToken, im, clientInfo: session }
        for (const [name, value] of Object.entries(brought)) localStorage.setItem(name, JSON.stringify(value))
      },
      await answer.json(),
    )
  }

  await beside.goto('/#/packageSettings/pages/mysetting/mysetting')
  await beside.getByRole('button', { name: '退出登录' }).click()
  await beside.getByRole('dialog').getByRole('button', { name: '退出登录' }).click()
  await expect(page.getByText('登录已过期，请重新登录')).toBeVisible()
  await signIn(phone)
  await expect(page.getByText('登录已过期，请重新登录')).toBeHidden()
  await expect(team).toHaveValue('写了一半')

  await expect(async () => {
    await writeAs(page, friend, phone, '只给一个人的话')
    await expect(page.getByText('只给一个人的话').first()).toBeVisible({ timeout: 1000 })
  }).toPass()
  await signIn(other)
  await expect(team).toHaveValue('')
  expect(JSON.stringify(await stored(page))).not.toContain('只给一个人的话')
})
