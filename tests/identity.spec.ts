import type { Page, Request } from '@playwright/test'
import { api, breakNext, chooseFile, chooseIdentity, expect, newDemoPhone, newPhone, reopen, storeSession, test } from './support'

/** Opens a page of the signed-in user by its address. */
async function openPage(page: Page, route: string) {
  await page.goto('/')
  await expect(page).toHaveURL(/longConversation/)
  await page.evaluate(address => (location.hash = address), `/${route}`)
}

const next = (page: Page) => page.getByRole('button', { name: '下一步' })
const isSave = (request: Request) => request.url().endsWith('/guide/profile/save')
const savedTags = (page: Page) =>
  page.waitForRequest(request => request.url().endsWith('/user-tags/manual')).then(request => request.postDataJSON())

test('a new user fills in the whole profile, which is saved once', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { path: '/nickname/generate', accountId, delay: 1000 })
  await openPage(page, 'packageAuth/guideProfile/guideProfile')

  const nickname = page.getByLabel('请输入你的昵称')
  const suggestion = page.waitForResponse(/nickname\/generate/)
  await expect(nickname).toBeFocused()
  await nickname.fill('   ')
  await nickname.press('Enter')
  await expect(page.getByText('请输入你的昵称')).toBeVisible()
  await nickname.fill('苏晚晴')
  await suggestion
  await expect(nickname).toHaveValue('苏晚晴')
  await next(page).click()

  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByLabel('上传头像').click()])
  await chooser.setFiles('public/static/logo.png')
  const avatar = page.getByLabel('上传头像').locator('img')
  await expect(avatar).toHaveAttribute('src', /storage\/fetch/)
  await next(page).click()

  await expect(page.getByRole('heading', { name: '你在哪个行业？' })).toBeFocused()
  await page.getByText('制造业').click()
  await next(page).click()
  await page.getByText('河北省').click()
  await page.getByText('唐山市').click()
  await next(page).click()

  await next(page).click()
  await expect(page.getByText('请选择身份')).toBeVisible()
  await page.getByText('企业高管').click()
  await next(page).click()
  await page.getByText('招人才').click()
  // Another identity has other goals.
  await page.getByLabel('返回').click()
  await page.getByText('创业者 / 老板').click()
  await next(page).click()
  for (const goal of ['找合伙人', '找钱融资', '发布产品', '招人才']) await page.getByText(goal).click()
  await expect(page.getByText('最多选择3项')).toBeVisible()

  const saves: unknown[] = []
  page.on('request', request => isSave(request) && saves.push(request.postDataJSON()))
  const finish = page.getByRole('button', { name: '完成' })
  await breakNext(page, { path: '/guide/profile/save', accountId, body: { code: 500, msg: '昵称含有敏感词' } })
  await finish.click()
  await expect(page.getByText('昵称含有敏感词')).toBeVisible()
  const tags = savedTags(page)
  await finish.click()
  expect(await tags).toEqual({
    userId: String(accountId),
    industry: '制造业',
    city: '河北省,唐山市',
    identity: '创业者 / 老板',
    currentGoal: '找合伙人,找钱融资,发布产品',
  })

  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/RealNameAuth\?from=register/)
  await page.goBack()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/RealNameAuth\?from=register/)
  expect(saves).toHaveLength(2)
  expect(saves[1]).toEqual({ nickName: '苏晚晴', avatarUrl: expect.stringMatching(/^\/client\/storage\/fetch\//) })
})

test('the questions to a new user wait through a restart, answer one at a time and are not given up unasked', async ({
  page,
}) => {
  await storeSession(page, newPhone())
  await openPage(page, 'packageAuth/guideProfile/guideProfile')
  await page.getByLabel('请输入你的昵称').fill('苏晚晴')
  await next(page).dblclick()
  await expect(page.getByLabel('上传头像')).toBeVisible()
  await page.goto('about:blank')
  await page.goto('/')
  await page.getByLabel('返回').click()
  await expect(page.getByLabel('请输入你的昵称')).toHaveValue('苏晚晴')
  await page.goBack()
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect(page.getByLabel('请输入你的昵称')).toHaveValue('苏晚晴')
})

test('what a new user passes over stays empty', async ({ page }) => {
  await storeSession(page, newPhone())
  await openPage(page, 'packageAuth/guideProfile/guideProfile')
  const nickname = page.getByLabel('请输入你的昵称')
  await expect(nickname).not.toHaveValue('')
  // A suggestion that comes after they have chosen a name themselves is dropped.
  await breakNext(page, { path: '/nickname/generate', delay: 500 })
  const suggestion = page.waitForResponse(/nickname\/generate/)
  await page.getByLabel('换一个昵称').click()
  await nickname.fill('张伟')
  await next(page).click()
  await suggestion
  await expect(page.getByRole('heading', { name: '张伟，请换上您的头像' })).toBeVisible()
  await next(page).click()
  await page.getByText('制造业').click()
  const skip = page.getByRole('button', { name: '跳过' })
  await skip.click()
  await skip.click()
  await page.getByText('企业高管').click()
  await page.route('**/user-tags/manual', route => route.abort(), { times: 1 })
  const [lostTags, save] = [savedTags(page), page.waitForRequest(isSave)]
  await skip.click()
  await lostTags
  expect((await save).postDataJSON()).toMatchObject({ nickName: '张伟' })
  await expect(page.getByText('已跳过')).toHaveCount(3)

  // Nor is a name sent that they began to write.
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByLabel('真实姓名').fill('苏')
  await skip.click()
  await expect(page).toHaveURL(/longConversation/)

  // What was lost on the way goes out when the app begins again.
  const tags = savedTags(page)
  await page.reload()
  expect(await tags).toMatchObject({ industry: '', city: '', identity: '', currentGoal: '' })
})

test('an identity is added with its proof, and the form waits while the user proves their name', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await openPage(page, 'packageSettings/my/Identity/Identity')
  await page.getByRole('button', { name: '增加身份' }).click()
  await page.getByText('其他', { exact: true }).click()
  await expect(next(page)).toBeDisabled()
  await page.getByPlaceholder('请输入您的身份').fill('策展人')
  await next(page).click()

  const send = page.getByRole('button', { name: '提交认证' })
  await send.click()
  await expect(page.getByRole('alert').getByText('请输入机构名称')).toBeVisible()
  await page.getByPlaceholder('请输入所在单位/所属机构名称').fill('苏杭会展')
  await chooseFile(page, () => page.getByRole('button', { name: '点击上传' }).click(), 'public/static/items/profiles.webp')
  await expect(page.getByText(/正在上传/)).toBeHidden()
  await send.click()
  await page.getByRole('button', { name: '去认证' }).click()
  expect((await api(page, token, '/client/mine/identity/item/list')).itypelist).toEqual([])

  await page.getByPlaceholder('请输入真实姓名').fill('苏晚晴')
  await page.getByPlaceholder('请输入证件号码').fill('330106199003071427')
  await page.getByText('我已阅读并知晓了').click({ position: { x: 10, y: 8 } })
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page).toHaveURL(/IdentityAuth$/)
  const form = page.locator('main').last()
  await expect(form.getByLabel('机构名称')).toHaveValue('苏杭会展')
  await expect(form.getByLabel('身份', { exact: true })).toHaveValue('策展人')
  await expect(form.getByRole('button', { name: /^移除/ })).toHaveCount(1)
  await send.last().click()
  await expect(page.getByText('身份认证已提交审核')).toBeVisible()

  // The second try has proved the identity that the first one made.
  await expect(page.getByText(/^(审核中|已认证)$/)).toHaveCount(1)
  await expect(page).toHaveURL(/Identity\/Identity$/)
  const { itypelist } = await api(page, token, '/client/mine/identity/item/list')
  expect(itypelist).toMatchObject([{ organizationName: '苏杭会展', identityName: '策展人' }])
})

test('an identity that was turned down is corrected, and one alone is shown to others', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  const guide = (path: string, body: object) => api(page, token, `/client/personal/guide/${path}`, body)
  const items = async () => (await api(page, token, '/client/mine/identity/item/list')).itypelist
  const realName = { realName: '苏晚晴', idNumber: '330106199003071427', idType: '身份证' }
  await api(page, token, '/client/mine/profile/realname/auth/submit', realName)
  for (const organizationName of ['宁波拾器日用品有限公司', '杭州恒铝型材有限公司', '驳回有限公司']) {
    const { personIdentityItemId } = await guide('identity/select', { personIdentityDictId: 1, organizationName })
    await guide('verify/submit', { personIdentityItemId, organizationName, files: [] })
  }
  await expect.poll(async () => (await items())[2].verifyStatus).toBe('已驳回')

  await openPage(page, 'packageSettings/my/Identity/Identity')
  const shown = page.getByRole('switch', { name: '对外展示' })
  for (const [place, other] of [
    [0, 1],
    [1, 0],
  ] as const) {
    // Another phone is quicker with the second.
    const { personIdentityItemId } = (await items())[place]
    if (place) await api(page, token, '/client/mine/identity/item/display/set', { personIdentityItemId })
    await shown.nth(place).click()
    await expect(shown.nth(place)).toBeChecked()
    await expect(shown.nth(other)).not.toBeChecked()
  }

  await page.getByRole('button', { name: '修改' }).click()
  await expect(page.getByText('（其他身份已对外展示）')).toBeVisible()
  await page.getByPlaceholder('请输入要绑定的企业或学校名称或其他').fill('杭州拾器科技有限公司')
  await page.getByText('企业法人、股东、实控人、高管、员工').click()
  await page.getByRole('button', { name: '企业家' }).click()
  await page.getByRole('switch', { name: '是否对外展示' }).click()
  // Whoever has not heard that it was taken sends it again.
  await page.route(/verify\/submit/, route => route.fetch().then(() => route.abort()), { times: 1 })
  const send = page.getByRole('button', { name: '确认' })
  await send.click()
  await page.waitForEvent('requestfailed')
  await send.click()
  await expect(page.getByText('已重新提交审核')).toBeVisible()
  await expect(page.getByRole('button', { name: '修改' })).toBeHidden()
  expect((await items())[2]).toMatchObject({ organizationName: '杭州拾器科技有限公司', identityName: '企业家' })
  expect((await items()).map(({ displayFlag }: { displayFlag: number }) => displayFlag)).toEqual([1, 0, 1])
})

test('whoever works in an institution says where, and proves it with the news', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  const realName = { realName: '苏晚晴', idNumber: '330106199003071427', idType: '身份证' }
  await api(page, token, '/client/mine/profile/realname/auth/submit', realName)
  await openPage(page, 'packageSettings/pages/bindUnit/bindUnit')
  await page.getByPlaceholder('请输入你的单位名称').fill('杭州市材料研究院')
  await page.getByText('行政级别').click()
  await page.getByText('处级').click()
  await next(page).click()

  const send = page.getByRole('button', { name: '提交认证' })
  const link = page.getByPlaceholder('请输入新闻报道链接')
  await link.fill('news')
  await send.click()
  await expect(page.getByText('请输入正确的新闻链接')).toBeVisible()
  await link.fill('https://news.example.com/1')
  const proof = page.waitForRequest(/verify\/submit/)
  await send.click()
  expect((await proof).postDataJSON().files).toMatchObject([{ fileType: 'link', fileUrl: 'https://news.example.com/1' }])
  await expect(page).toHaveURL(/purpose\/purpose/)
  expect((await api(page, token, '/client/mine/identity/item/list')).itypelist).toHaveLength(1)

  await next(page).click()
  await page.getByRole('radio', { name: '找供应商' }).click()
  await next(page).last().click()
  await expect(page).toHaveURL(/longConversation/)
})

test('what is written for one company waits for it, and stands in no form of another', async ({ page }) => {
  const { token } = await storeSession(page, newDemoPhone())
  const [, own, other] = await api(page, token, '/client/account/identity/list')
  const name = page.getByPlaceholder('昵称')
  const intro = page.getByLabel('企业简介')
  const openFor = async (company: typeof own) => {
    await chooseIdentity(page, token, company)
    await reopen(page, '/packageSettings/pages/EditProfile/EditProfile')
    await page.getByRole('button', { name: '昵称' }).click()
    await expect(name).not.toHaveValue('')
  }
  const openIntro = () => reopen(page, '/packageCredit/pages/interviewAuth/interviewAuth')

  await openFor(own)
  await openIntro()
  await intro.fill('只做北方')
  await page.getByRole('button', { name: '仅保存' }).click()
  await openFor(own)
  await name.fill('北方的我')
  for (const company of [other, own]) {
    await openFor(company)
    const isOwn = company === own
    await (isOwn ? expect(name) : expect(name).not).toHaveValue('北方的我')
    await openIntro()
    await expect(intro).toHaveValue(isOwn ? '只做北方' : '')
  }
})
