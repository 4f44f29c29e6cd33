import { api, breakNext, chooseFile, comeBack, expect, giveBeans, newPhone, storeSession, test } from './support'

const HUB = '/#/packageSettings/pages/mysetting/mysetting'
const LOGIN = /packageAuth\/login/

test('the user tells who they are, one field at a time', async ({ page }) => {
  const { accountId, token } = await storeSession(page, newPhone())
  await page.goto(HUB)
  await page.getByText('编辑资料').click()
  await expect(page.getByText('暂无对外展示的身份')).toBeVisible()

  await page.getByText('昵称', { exact: true }).click()
  const name = page.getByPlaceholder('昵称')
  await name.fill('苏#晚晴Lily2026')
  await expect(page.getByText('不支持特殊符号')).toBeVisible()
  await expect(name).toHaveValue('苏晚晴Lily202')
  await breakNext(page, { path: '/nickname/save', accountId, body: { code: 500, msg: '昵称已被使用' } })
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('昵称已被使用')).toBeVisible()
  await name.fill('苏晚晴')
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('苏晚晴')).toBeVisible()

  await page.getByText('性别', { exact: true }).click()
  await page.getByText('女', { exact: true }).click()
  await page.getByRole('button', { name: '完成' }).click()
  await page.getByText('年龄', { exact: true }).click()
  const age = page.getByPlaceholder('请输入你的年龄')
  for (const wrong of ['', '0', '121']) {
    await age.fill(wrong)
    await page.getByRole('button', { name: '确认' }).click()
    await expect(page.getByText('请输入1-120的整数年龄')).toBeVisible()
  }
  await age.fill('36')
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('36', { exact: true })).toBeVisible()
  expect(await api(page, token, '/client/mine/profile/detail')).toMatchObject({ nickName: '苏晚晴', gender: '女', birthYear: 36 })

  await page.getByText('头像', { exact: true }).click()
  const upload = () => chooseFile(page, () => page.getByRole('button', { name: '上传新头像' }).click(), 'sandbox/files/png1.png')
  await breakNext(page, { path: '/avatar/save', accountId, body: { code: 500, msg: '图片不合规' } })
  await upload()
  await expect(page.getByText('图片不合规')).toBeVisible()
  await upload()
  await expect(page.getByText('已更新头像')).toBeVisible()
  await expect(page.getByRole('button', { name: '头像' }).locator('img')).toHaveAttribute('src', /client\/storage\/fetch/)
})

test('the user names their agent', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/settings/agentProfile')
  await page.getByText('智能体昵称').click()
  await page.getByPlaceholder('请输入智能体名称').fill('小助手')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('heading', { name: '智能体形象' })).toBeVisible()
  await expect(page.getByText('小助手')).toBeVisible()
  expect(await api(page, token, '/ai/setting/getAIPersonalDate')).toMatchObject({ aiName: '小助手' })
})

test('whoever logs out is asked first, leaves nothing behind and gets no more notifications there', async ({ page }) => {
  const phone = newPhone()
  const notify = async () => (await page.request.post('/sandbox/control/push', { data: { phone, title: '报价到了' } })).json()
  await storeSession(page, phone)
  await page.goto(HUB)
  await expect.poll(notify).toMatchObject({ code: 200 })
  const leave = page.getByRole('main').getByRole('button', { name: '退出登录' })
  await leave.click()
  await page.getByRole('button', { name: '取消' }).click()
  await leave.click()
  await breakNext(page, { path: '/client/login/saveCid', status: 502 })
  await page.getByRole('dialog').getByRole('button', { name: '退出登录' }).click()
  await expect(page).toHaveURL(LOGIN)
  expect(await page.evaluate(() => [localStorage.authToken, localStorage.clientInfo])).toEqual([undefined, undefined])
  // The server is told again what it has not heard.
  expect(await notify()).toMatchObject({ code: 200 })
  await comeBack(page)
  await expect.poll(notify).toMatchObject({ code: 500 })
})

test('an account is deleted once its user knows what goes with it', async ({ page }) => {
  const { accountId, token } = await storeSession(page, newPhone())
  await giveBeans(page, token, 30)
  const chat = '/#/packageChat/pages/chatDetail?conversationID=C2C13800006688&userID=13800006688'
  await page.goto(chat)
  await page.locator('textarea').fill('我的银行卡号是 6222')
  await page.goto(HUB)
  const start = page.getByRole('button', { name: '注销账号' })
  await breakNext(page, { path: '/pay/wallet/get', accountId, status: 500 })
  await start.click()
  await expect(page.getByText('账户数据加载失败，请重试')).toBeVisible()

  await start.click()
  const dialog = page.getByRole('dialog', { name: '确认注销账号？' })
  await expect(dialog).toContainText('30.00 把金豆')
  await expect(dialog).not.toContainText('补充用量')
  const confirm = dialog.getByRole('button', { name: '仍要注销' })
  await expect(confirm).toBeDisabled()
  await breakNext(page, { path: '/deleteuser', accountId, body: { code: 500, msg: '还有进行中的订单' } })
  await confirm.click()
  await expect(page.getByText('还有进行中的订单')).toBeVisible()
  await expect(dialog).toBeHidden()

  await start.click()
  await confirm.click()
  await expect(page.getByText('账号已注销')).toBeVisible()
  await expect(page).toHaveURL(LOGIN)
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('6222')
  expect((await page.request.get('/sandbox/client/mine/summary', { headers: { satoken: token } })).status()).toBe(401)
})
