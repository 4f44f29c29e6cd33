import type { Page } from '@playwright/test'
import { api, breakNext, expect, newPerson, newPhone, SMS_CODE, storeSession, test } from './support'

async function openPage(page: Page, route: string) {
  await page.goto('/')
  await expect(page).toHaveURL(/longConversation/)
  await page.evaluate(address => (location.hash = address), `/packageSettings/${route}`)
}

test('WeChat is linked, also by way of the phone that it asks for, and taken away with a code', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await openPage(page, 'my/Account/Account')
  await expect(page.getByText(phone.replace(/(.{3}).{4}/, '$1****'))).toBeVisible()

  const link = async () => {
    await page.getByRole('button', { name: '去绑定' }).click()
    await page.getByRole('button', { name: '同意并绑定' }).click()
    await page.getByText('同意授权').click()
  }
  const ticket = await page.request.post('/sandbox/client/account/auth/wechat/app/login', { data: { code: `${phone}.1` } })
  await breakNext(page, { path: 'wechat/bind-current-account', body: { ...(await ticket.json()), code: 500 } })
  await link()
  await expect(page.getByLabel('手机号').last()).toHaveValue(phone)
  // The phone drops the app while the user reads the code.
  await page.reload()
  await page.getByText('获取验证码').click()
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await page.getByText('绑定并登录').click()
  await expect(page.getByText('绑定成功')).toBeVisible()
  await openPage(page, 'my/Account/Account')
  await expect(page.getByText('（已绑定）')).toBeVisible()

  for (const isLast of [false, true]) {
    await page.getByRole('button', { name: '解绑' }).click()
    await page.getByRole('button', { name: '确定解绑' }).click()
    const unlink = page.getByRole('button', { name: '确认解绑' })
    await unlink.click()
    await expect(page.getByText('请获取验证码')).toBeVisible()
    await page.getByRole('button', { name: '获取验证码' }).click()
    await expect(page.getByText('验证码已发送至')).toBeVisible()
    await page.getByLabel('验证码', { exact: true }).fill('9999')
    await unlink.click()
    await expect(page.getByText('验证码错误')).toBeVisible()
    await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
    // The answer may be lost; then the app looks.
    if (isLast) await page.route('**/wechat/unbind', async route => (await route.fetch(), await route.abort()))
    await unlink.click()
    await expect(page.getByText('微信已解绑')).toBeVisible()
    if (isLast) continue
    await link()
    await expect(page.getByText('（已绑定）')).toBeVisible()
  }
  await expect(page.getByRole('button', { name: '去绑定' })).toBeVisible()
})

test('a new password ends the session and opens the next one', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await openPage(page, 'my/Account/ChangePassword')
  await expect(page.getByLabel('手机号')).toHaveValue(phone)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await page.getByPlaceholder('请输入新密码').fill('velmo2027')
  await page.getByPlaceholder('请再次输入新密码').fill('velmo2028')
  const change = page.getByRole('button', { name: '确认修改' })
  await change.click()
  await expect(page.getByText('两次输入的密码不一致').first()).toBeVisible()
  await page.getByPlaceholder('请再次输入新密码').fill('velmo2027')
  await change.click()
  await expect(page).toHaveURL(/login\/login/)
  expect(await page.evaluate(() => localStorage.getItem('authToken'))).toBeNull()
  const answer = await page.request.post('/sandbox/client/account/auth/password/login', {
    data: { phone, password: 'velmo2027' },
  })
  expect(await answer.json()).toMatchObject({ code: 200 })
})

test('the account moves to another phone', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  const next = newPhone()
  await openPage(page, 'my/Account/PhoneNumber')
  await page.getByRole('button', { name: '更换手机号' }).click()
  await page.getByPlaceholder('请输入新手机号').fill(next)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText('验证码发送成功')).toBeVisible()
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await page.getByRole('button', { name: '确认更换' }).click()
  await expect(page.getByText('手机号更换成功')).toBeVisible()
  expect(await api(page, token, '/client/my/getMyUsername')).toMatchObject({ phone: next })
})

test('people leave the lists on which the user has put them', async ({ page }) => {
  const { token } = await storeSession(page, '13800006688')
  const stranger = await newPerson(page)
  await api(page, token, '/client/im/blacklistadd', { fromAccount: '13800006688', toAccount: stranger, msg: '1' })
  await openPage(page, 'pages/Blacklist/Blacklist')
  const unblock = page.getByRole('button', { name: '解除拉黑' })
  await expect(unblock.first()).toBeVisible()
  const before = await unblock.count()
  await unblock.last().click()
  // It is done, but the answer is lost.
  await page.route('**/blacklistdelete', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('已解除拉黑')).toBeVisible()
  await expect(unblock).toHaveCount(before - 1)

  const friends = ['邓雅文', '魏子淳', '韩嘉树'].map((nickName, i) => ({ friendAccountId: 12 + i, nickName }))
  await breakNext(page, { path: 'my/getChat', body: { code: 200, data: friends } })
  await openPage(page, 'my/Privacy/ChatOnly')
  const remove = page.getByRole('button', { name: '移除' })
  await expect(remove).toBeDisabled()
  for (const name of ['韩嘉树', '邓雅文']) await page.getByRole('checkbox', { name }).click()
  const removal = page.waitForRequest(/getChat\/delete/)
  // The removal, and the list after it.
  await breakNext(page, { path: 'my/getChat', body: { code: 200, data: friends.slice(1, 2) }, times: 2 })
  await remove.click()
  expect((await removal).postDataJSON()).toEqual([12, 14])
  await expect(page.getByText('移除成功')).toBeVisible()
  await expect(page.getByText('邓雅文')).toBeHidden()
  await expect(page.getByText('魏子淳')).toBeVisible()

  await openPage(page, 'pages/follow/follow')
  const [first] = (await api(page, token, '/client/my/follows?pageNum=1&pageSize=1')).dataList
  await page.getByRole('button', { name: '已关注' }).first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('取消关注成功')).toBeVisible()
  await expect(page.getByText(first.nickName, { exact: true })).toBeHidden()
})
