import type { Page } from '@playwright/test'
import { breakNext, expect, newPhone, storeSession, test } from './support'

const VERIFIED = '13800006688'

/** Opens the page in the way of other pages. */
async function openRealName(page: Page, from: string) {
  await page.goto('/')
  await expect(page).toHaveURL(/longConversation/)
  await page.evaluate(from => (location.hash = `/packageSettings/my/Account/RealNameAuth?from=${from}`), from)
}

test('a newcomer proves their name and goes on to their identity', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await openRealName(page, 'register')
  const confirm = page.getByRole('button', { name: '确认' })
  const [name, number] = [page.getByPlaceholder('请输入真实姓名'), page.getByPlaceholder('请输入证件号码')]
  for (const [idNumber, problem] of [
    ['', '请填写完整信息'],
    ['330106199013071427', '请输入正确的身份证号码'],
    // As it is copied from elsewhere.
    ['330106 19900307 142x', '请先同意服务协议'],
  ] as const) {
    await name.fill('苏晚晴 ')
    await number.fill(idNumber)
    await confirm.click()
    await expect(page.getByText(problem)).toBeVisible()
  }
  // The link opens the agreement and leaves the box as it is.
  await page.getByRole('button', { name: '《实名认证服务协议》' }).click()
  await expect(page.getByText('为什么要实名')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('checkbox')).not.toBeChecked()
  await page.getByText('我已阅读并知晓了').click({ position: { x: 10, y: 8 } })

  await breakNext(page, { path: '/realname/auth/submit', accountId, body: { code: 500, msg: '姓名与证件号码不符' } })
  await confirm.click()
  await expect(page.getByText('姓名与证件号码不符')).toBeVisible()
  await page.route('**/realname/auth/submit', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await confirm.click()
  await expect(page.getByText('提交成功')).toBeVisible()
  await expect(page.getByText('**晴')).toBeVisible()
  await expect(page).toHaveURL(/addIdentity\?fromGuide=true/)
})

test('somebody verified already is sent on without seeing the form', async ({ page }) => {
  await storeSession(page, VERIFIED)
  for (const [from, end] of [
    ['identityAuth', /IdentityAuth\?resumeIdentityAuth=1/],
    ['socialProfile', /SocialProfile\/SocialProfile/],
    // The page was opened alone; otherwise it leads back to where they wanted to publish.
    ['publish', /pages\/home\/home/],
  ] as const) {
    await openRealName(page, from)
    await expect(page).toHaveURL(end)
  }
  await openRealName(page, 'register')
  await expect(page.getByText('**夏')).toBeVisible()
  await page.getByRole('button', { name: '跳过' }).click()
  await expect(page).toHaveURL(/longConversation/)
})

test('an agreement that does not come says so and can be asked for again', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { path: '/promotion/article/get', accountId, body: { code: 200, data: { content: 'of no account' } } })
  await page.goto('/#/packageSettings/pages/agreement/agreementList')
  await page.getByText('隐私协议').click()
  await expect(page.getByText('获取内容失败')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('我们收集什么')).toBeVisible()
})
