import type { Page, Request } from '@playwright/test'
import { breakNext, expect, newPhone, storeSession, test } from './support'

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
const stored = (page: Page, key: string) => page.evaluate(name => JSON.parse(localStorage.getItem(name) ?? 'null'), key)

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

test('what a new user passes over stays empty', async ({ page }) => {
  await storeSession(page, newPhone())
  await openPage(page, 'packageAuth/guideProfile/guideProfile')
  await expect(page.getByLabel('请输入你的昵称')).not.toHaveValue('')
  await next(page).click()
  await next(page).click()
  await page.getByText('制造业').click()
  const skip = page.getByRole('button', { name: '跳过' })
  await skip.click()
  await skip.click()
  await page.getByText('企业高管').click()
  const tags = savedTags(page)
  await skip.click()
  expect(await tags).toMatchObject({ industry: '', city: '', identity: '', currentGoal: '' })
  await expect(page.getByText('已跳过')).toHaveCount(3)
})

test('an identity is added with a title of its group', async ({ page }) => {
  await storeSession(page, newPhone())
  await openPage(page, 'packageSettings/my/Identity/addIdentity?fromGuide=true&from=socialProfile')
  await page.getByText('公务员、事业单位人员').click()
  await page.getByText('职称').click()
  await expect(next(page)).toBeDisabled()
  await page.getByText('副高级').click()
  await next(page).click()
  await expect(page).toHaveURL(/IdentityAuth\?fromGuide=true&from=socialProfile/)
  expect(await stored(page, 'selectedJobTitle')).toBe('副高级')
  expect(await stored(page, 'parentRoleName')).toBe('公务员、事业单位人员')
  expect(await stored(page, 'hasPublicDisplay')).toBe(false)
})
