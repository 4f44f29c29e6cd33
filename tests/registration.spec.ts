import type { Page } from '@playwright/test'
import { agree, expect, newPhone, SMS_CODE, swipe, test } from './support'

const LONG_CONVERSATION = /#\/packageQuorvaneai\/pages\/longConversation\/longConversation/
const WIZARD = /#\/packageAuth\/guideProfile\/guideProfile/
const SIGN_IN = /#\/packageAuth\/login\/login/

/** Somebody who has the app already. */
async function createAccount(page: Page) {
  const phone = newPhone()
  const answer = await page.request.post('/sandbox/client/account/auth/login', { data: { phone, code: SMS_CODE } })
  const { clientAccountId, satoken } = await answer.json()
  return { phone, id: clientAccountId as number, token: satoken as string, invitationCode: `VQ${clientAccountId}` }
}

async function drawsLeft(page: Page, satoken: string): Promise<number> {
  const answer = await page.request.get('/sandbox/client/key-draw/page-info', { headers: { satoken } })
  return (await answer.json()).data.availableDrawCount
}

/** The bodies of all requests to this path from now on. */
function recordBodies(page: Page, path: string) {
  const bodies: string[] = []
  page.on('request', request => request.url().includes(path) && bodies.push(request.postData() ?? ''))
  return bodies
}

const stored = (page: Page, key: string) => page.evaluate(key => JSON.parse(localStorage.getItem(key) ?? 'null'), key)

/** A field of the page in front. */
const field = (page: Page, label: string) =>
  page
    .locator('input')
    .and(page.getByLabel(label, { exact: label === '验证码' }))
    .last()

async function askForCode(page: Page, phone: string) {
  await field(page, '手机号').fill(phone)
  await page.getByText('获取验证码').last().click()
}

async function fillPhoneAndCode(page: Page, phone: string) {
  await askForCode(page, phone)
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await field(page, '验证码').fill(SMS_CODE)
}

test('a friend registers by invitation link, and the inviter may draw', async ({ page }) => {
  const inviter = await createAccount(page)
  const before = await drawsLeft(page, inviter.token)
  const pushes = recordBodies(page, 'invite-success-push')
  const phone = newPhone()

  await page.goto(`/#/packageAuth/register/register?invitationCode=${inviter.invitationCode}&clientAccountId=${inviter.id}`)
  await expect(page.getByRole('heading', { name: `用户${inviter.phone.slice(-4)}` })).toBeVisible()
  await expect(page.getByText('注册成功后你会获得1次抽奖次数')).toBeVisible()
  await page.getByRole('button', { name: '抽奖' }).click()

  await askForCode(page, inviter.phone)
  await page.getByRole('button', { name: '同意' }).click()
  await page.getByText('获取验证码').click()
  await page.getByRole('button', { name: '换手机号注册' }).click()
  await expect(field(page, '手机号')).toHaveValue('')
  await fillPhoneAndCode(page, phone)
  await page.getByRole('button', { name: '下一步' }).click()

  await expect(page.getByRole('button', { name: '立即下载' })).toBeVisible()
  expect(await drawsLeft(page, inviter.token)).toBe(before + 2)
  expect(pushes.map(body => JSON.parse(body))).toEqual([{ userId: String(inviter.id), dryRun: false }])
  expect(await stored(page, 'userInfo')).toMatchObject({ phone, invitationCode: inviter.invitationCode })

  await page.getByRole('button', { name: '立即下载' }).click()
  await expect(page).toHaveURL(/guideProfile/)
})

test('a registration tells what is wrong, keeps what was typed and ends in the profile wizard', async ({ page }) => {
  const known = await createAccount(page)
  await page.goto('/#/packageAuth/register/register?invitationCode=null')
  await agree(page)
  await askForCode(page, known.phone)
  await expect(page.getByText('该手机号已注册，请直接登录')).toBeVisible()

  const phone = newPhone()
  await fillPhoneAndCode(page, phone.replace(/^(...)(....)/, '$1-$2 '))
  const submit = page.getByRole('button', { name: '完成' })
  const [password, repetition] = [field(page, '请输入密码'), field(page, '再次输入密码')]
  for (const [first, second, problem] of [
    ['', '', '请输入密码'],
    ['velmo', 'velmo', '密码格式不正确，请输入6-16位，包含字母和数字'],
    ['velmo2026', 'velmo2027', '您两次的密码输入不一致，请重新输入'],
  ] as const) {
    await password.fill(first)
    await repetition.fill(second)
    await submit.click()
    await expect(page.getByRole('alert').getByText(problem, { exact: true }).last()).toBeVisible()
  }
  const redLine = page.locator('form, main').locator('p[role=alert]')
  await expect(redLine).toHaveText('您两次的密码输入不一致，请重新输入')
  await repetition.fill('velmo2026')
  await expect(redLine).toBeHidden()
  await field(page, '验证码').fill('9999')
  await submit.click()
  await expect(page.getByText('验证码错误')).toBeVisible()
  await expect(field(page, '手机号')).toHaveValue(phone)

  await field(page, '验证码').fill(SMS_CODE)
  await submit.click()
  await expect(page).toHaveURL(WIZARD)
})

test('a slow press reaches what it is for, though the field that it leaves has an error to tell', async ({ page }) => {
  await page.goto('/#/packageAuth/register/register')
  await field(page, '手机号').fill('1390000')
  await page.getByRole('button', { name: '显示密码' }).first().click({ delay: 300 })
  await expect(page.getByText('请输入完整的11位手机号')).toBeVisible()
  await expect(field(page, '请输入密码')).toHaveAttribute('type', 'text')
})

test('an answer that opens no session leads to the sign-in page', async ({ page }) => {
  await page.route('**/client/account/auth/login', route => route.fulfill({ json: { code: 200, success: true } }))
  await page.goto('/#/packageAuth/registerForm/registerForm')
  await agree(page)
  await fillPhoneAndCode(page, newPhone())
  await page.getByRole('button', { name: '完成' }).click()
  await expect(page).toHaveURL(SIGN_IN)
  expect(await stored(page, 'clientInfo')).toBeNull()
})

test('a channel link shows its poster and registers for the channel alone, without a password', async ({ page }) => {
  const registrations = recordBodies(page, '/auth/login')
  const phone = newPhone()
  await page.goto('/#/packageAuth/registerForm/registerForm?channelH5Code=EXPO2026&invitationCode=VQ10001')
  await page.getByRole('button', { name: '注册' }).click()
  await agree(page)
  await fillPhoneAndCode(page, phone)

  // Blanks around a password do not make it longer.
  await field(page, '请输入密码').fill('velm1 ')
  await field(page, '再次输入密码').fill('velm1 ')
  await page.getByRole('button', { name: '完成' }).click()
  await expect(page.getByText('密码格式不正确，请输入6-16位，包含字母和数字')).toBeVisible()
  await field(page, '请输入密码').fill('')
  await field(page, '再次输入密码').fill('')

  await page.getByRole('button', { name: '完成' }).click()
  await expect(page).toHaveURL(WIZARD)
  expect(registrations.map(body => JSON.parse(body))).toEqual([
    { username: phone, phone, code: SMS_CODE, channelH5Code: 'EXPO2026' },
  ])
})

for (const [poster, code, broken] of [
  ['has nothing to tap', 'PLAIN', undefined],
  ['has lost the picture to tap', 'EXPO2026', '**/posters/expo.png'],
] as const) {
  test(`a poster that ${poster} still lets the visitor in`, async ({ page }) => {
    if (broken) await page.route(broken, route => route.abort())
    await page.goto(`/#/packageAuth/registerForm/registerForm?channelH5Code=${code}`)
    await page
      .getByRole('img')
      .or(page.locator('img[src*="kpbg"]'))
      .first()
      .click({ position: { x: 100, y: 100 } })
    await expect(field(page, '手机号')).toBeVisible()
  })
}

test('a forgotten password is replaced, and the new one signs in', async ({ page }) => {
  const { phone } = await createAccount(page)
  const password = 'a1&b=c+%41'
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await page.getByRole('button', { name: '忘记密码' }).click()
  await expect(field(page, '请输入新密码')).toBeVisible()
  await fillPhoneAndCode(page, phone)
  await field(page, '请输入新密码').fill(password)
  await field(page, '请再次输入新密码').fill(password)
  await page.getByRole('button', { name: '完成' }).click()
  const toast = page.getByText('密码重置成功')
  await expect(toast).toBeVisible()
  // It takes one line however narrow its icon is.
  expect((await toast.boundingBox())!.height).toBe(24)
  await expect(page).toHaveURL(SIGN_IN)

  await page.getByRole('tab', { name: '账号登录' }).click()
  // The form by code has a phone of its own; the password tells that the other one stands.
  await field(page, '请输入密码').fill(password)
  await field(page, '手机号').fill(phone)
  await agree(page)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await expect(page).toHaveURL(LONG_CONVERSATION)
})

test('a first-run slide whose picture fails to load from everywhere tries again', async ({ page }) => {
  let failures = 2
  await page.route('**/static/kpbg1.png', route => (failures-- > 0 ? route.abort() : route.continue()))
  await page.goto('/')
  const isDrawn = () =>
    page.locator('img[src*="kpbg1"]').evaluate((picture: HTMLImageElement) => picture.complete && picture.naturalWidth > 0)
  await expect.poll(isDrawn).toBe(true)
})

test('the welcome slides are shown once', async ({ page }) => {
  const requests = recordBodies(page, '/client/login/banner/list')
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await expect(page).toHaveURL(SIGN_IN)
  const openWelcome = () => page.evaluate(() => (location.hash = '#/packageAuth/welcome/welcome'))

  await openWelcome()
  await expect(page.getByText('1/3')).toBeVisible()
  for (const place of ['2/3', '3/3']) {
    // A finger does not wait, as a click does, until the page stands still.
    await page.getByRole('button', { name: '跳过' }).click({ trial: true })
    await swipe(page, [0.9, 0.4], [0.1, 0.4])
    await expect(page.getByText(place)).toBeVisible()
  }
  await page.getByRole('button', { name: '立即体验' }).click()
  await expect(page).toHaveURL(/aiAgentDemo/)

  await openWelcome()
  await expect(page).toHaveURL(/aiAgentDemo/)
  expect(requests).toHaveLength(1)
})
