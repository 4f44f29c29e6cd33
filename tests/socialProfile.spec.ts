import type { Page } from '@playwright/test'
import { api, breakNext, chooseFile, expect, newPhone, storeSession, test } from './support'

const PROFILE = '/#/packageSettings/pages/SocialProfile/SocialProfile'

/** Somebody whose name and identity are proved. */
async function openVerified(page: Page) {
  const session = await storeSession(page, newPhone())
  const call = (path: string, data?: object) => api(page, session.token, `/client/${path}`, data)
  await call('mine/profile/realname/auth/submit', { realName: '苏晚晴', idNumber: '330106199003071427' })
  const [role] = await call('personal/guide/identity/dict/tree')
  const what = { personIdentityDictId: Number(role.children[0].id), organizationName: '青砚陶瓷' }
  await call('personal/guide/verify/submit', await call('personal/guide/identity/select', what))
  await expect.poll(async () => (await call('mine/social/profile/detail')).identityVerifyStatus).toBe(2)
  await page.goto(PROFILE)
  return session
}

test('whoever has proved nothing can present themselves, and is led on to the proof', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.goto(PROFILE)
  await page.getByRole('tab', { name: '社会资料' }).click()
  await expect(page.getByText('身份认证需要您先进行实名认证')).toBeVisible()
  await page.getByPlaceholder('请介绍一下自己').fill('做陶瓷二十年')
  await chooseFile(page, () => page.getByRole('button', { name: '点击上传' }).first().click(), 'sandbox/files/png1.png')
  await expect(page.getByText('成功上传1个图片')).toBeVisible()
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('保存成功')).toBeVisible()
  expect(await api(page, token, '/client/mine/social/profile/detail')).toMatchObject({
    bio: '做陶瓷二十年',
    photoList: [{ fileType: 'image', isMain: 0 }],
  })
  await page.getByRole('button', { name: '去认证' }).click()
  await expect(page).toHaveURL(/RealNameAuth\?from=socialProfile/)
})

test('what others are to read goes through a review, each entry in its place', async ({ page }) => {
  const { accountId, token } = await openVerified(page)
  const write = async (open: string, text: string) => {
    await page.getByRole('button', { name: open }).first().click()
    await page.getByPlaceholder('请输入一句事迹').fill(text)
    await page.getByRole('button', { name: '确定' }).click()
  }
  // It arrives, but not its answer.
  await page.route('**/deed/add', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await write('添加', '烧出第一窑')
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '离开' }).click()
  await write('添加', '入选非遗名录')
  await expect(page.getByText('入选非遗名录')).toBeVisible()
  // A change that breaks off loses nothing.
  await breakNext(page, { path: '/deed/delete', accountId, body: { code: 500, msg: '服务器繁忙' } })
  await write('编辑', '烧出第一窑青瓷')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  const deeds = async () =>
    (await api(page, token, '/client/mine/social/profile/detail')).deedList.map((one: { content: string }) => one.content)
  expect(await deeds()).toEqual(['烧出第一窑', '入选非遗名录', '烧出第一窑青瓷'])

  await page.getByLabel('出生地').fill('景德镇')
  await page.getByRole('button', { name: '提交审核' }).click()
  await expect(page.getByText('已提交审核')).toBeVisible()
  await expect(page.getByRole('button', { name: '审核中' })).toBeDisabled()
  await write('添加', '受邀参加瓷博会')
  await expect(page.getByRole('button', { name: '提交审核' })).toBeVisible()
  // Whoever comes back later can still hand in what is new.
  await page.reload()
  await page.getByRole('button', { name: '提交审核' }).click()
  await expect(page.getByText('社交资料审核中，请勿重复提交')).toBeVisible()
})

test('tags are picked, saved together and taken away one by one', async ({ page }) => {
  const { accountId, token } = await openVerified(page)
  await page.getByRole('tab', { name: '我的标签' }).click()
  await expect(page.getByText('0%')).toBeVisible()
  await page.getByRole('button', { name: '添加' }).first().click()
  const sheet = page.getByRole('dialog').filter({ hasText: '添加标签' })
  await sheet.getByRole('button', { name: '陶瓷' }).click()
  await sheet.getByRole('tab', { name: '兴趣' }).click()
  await sheet.getByRole('button', { name: '茶' }).click()
  await breakNext(page, { path: '/tag/save', accountId, status: 500 })
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(sheet.getByRole('button', { name: '茶' })).toHaveAttribute('aria-pressed', 'true')
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('67%')).toBeVisible()
  const tags = async () => JSON.stringify(await api(page, token, '/client/mine/social/tag/tree'))
  const idOf = async (name: string) => Number((await tags()).match(new RegExp(`"id":(\\d+),"tagName":"${name}"`))![1])
  // Another phone adds one meanwhile.
  const tagIds = await Promise.all(['陶瓷', '茶', '摄影'].map(idOf))
  await api(page, token, '/client/mine/social/tag/save', { tagIds })
  await page.getByRole('button', { name: '移除 茶' }).click()
  await expect(page.getByRole('button', { name: '移除 摄影' })).toBeVisible()
  await expect(page.getByRole('button', { name: '移除 茶' })).toBeHidden()
  expect((await tags()).match(/"selected":true/g)).toHaveLength(2)
})

test('whom one wants to meet is kept, and none of a kind means any', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/SocialSetting/SocialSetting')
  await page.getByRole('button', { name: '向下社交' }).click()
  await expect(page.getByText('V1')).toHaveAttribute('aria-current', 'true')
  const group = page.getByRole('group', { name: '材料' })
  const any = group.getByRole('button', { name: '不限' })
  await expect(any).toHaveAttribute('aria-pressed', 'true')
  await group.getByRole('button', { name: '陶瓷' }).click()
  await expect(any).toHaveAttribute('aria-pressed', 'false')
  await page.getByRole('button', { name: '保存设置' }).click()
  await expect(page.getByText('已保存')).toBeVisible()
  const setting = await api(page, token, '/client/social/profile/filter/setting')
  expect(setting).toMatchObject({ selectedSocialDirection: 'DOWN', selectedTagIds: [expect.any(Number)] })
})

test('what work one looks for is saved whole, with a résumé', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/ResumeInfo/ResumeInfo')
  const save = page.getByRole('button', { name: '保存' })
  const choose = async (row: string, option: string) => {
    await page.getByText(row, { exact: true }).click()
    await page.getByRole('dialog').getByRole('button', { name: option }).click()
  }
  await save.click()
  await expect(page.getByText('请选择期望岗位')).toBeVisible()
  await choose('期望岗位', '产品经理')
  await choose('从事行业', '制造业')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await choose('期望城市', '杭州')
  await page.getByLabel('最低').fill('30')
  await page.getByLabel('最高').fill('20')
  await expect(page.getByText('最低回报不能大于最高回报')).toBeVisible()
  await page.getByLabel('最高').fill('40')
  await choose('求职状态', '在职-考虑机会')
  await chooseFile(page, () => page.getByRole('button', { name: '上传' }).click(), 'tests/fixtures/contract.pdf')
  await expect(page.getByText('contract.pdf')).toBeVisible()
  // The first save arrives, but not its answer.
  await page.route('**/updateUserJobExpectation', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await save.click()
  await expect(page.getByText('可能已经完成')).toBeVisible()
  await save.click()
  await expect(page.getByText('保存成功')).toBeVisible()
  expect(await api(page, token, '/client/my/userJobExpectation/detail')).toMatchObject({
    desiredIndustry: '制造业',
    salaryA: 30,
    salaryB: 40,
    resumeFileList: [{ fileName: 'contract.pdf' }],
  })
})

test('what two phones change, and what is written while a late answer comes, all stays', async ({ page }) => {
  const { accountId, token } = await openVerified(page)
  const SAVE = '/client/mine/social/profile/save'
  const stored = () => api(page, token, '/client/mine/social/profile/detail')
  const save = page.getByRole('button', { name: '保存' })
  const bio = page.getByPlaceholder('请介绍一下自己')
  const edit = () => page.getByRole('tab', { name: '个人信息' }).click()

  await edit()
  await bio.fill('做陶瓷')
  await breakNext(page, { path: SAVE, accountId, delay: 3000 })
  await save.click()
  await page.goBack()
  await page.getByRole('button', { name: '停止等待' }).click()
  await bio.fill('做青瓷二十年')
  await expect.poll(async () => (await stored()).bio).toBe('做陶瓷')
  await expect(page.getByText('可能已经完成')).toBeHidden()
  await expect(bio).toHaveValue('做青瓷二十年')

  // The other phone hides the profile, and stores a picture.
  const photoOf = (fileUrl: string) => ({ fileUrl, fileType: 'image', isMain: 0 })
  await api(page, token, SAVE, { profileVisible: 1, photoList: [photoOf('/static/items/samples.webp')] })
  await chooseFile(page, () => page.getByRole('button', { name: '点击上传' }).first().click(), 'sandbox/files/png1.png')
  await expect(page.getByText('成功上传1个图片')).toBeVisible()
  // What was saved cannot be read again.
  await page.route('**/profile/save', async route => {
    await breakNext(page, { path: '/profile/detail', accountId, status: 500 })
    await route.fallback()
  })
  await save.click()
  await expect(page.getByText('保存成功')).toBeVisible()
  expect(await stored()).toMatchObject({ bio: '做青瓷二十年', profileVisible: 1, photoList: [{}, {}] })

  await edit()
  await page.getByRole('button', { name: '移除' }).first().click()
  await save.click()
  // The reading that fails may be this one.
  await expect.poll(async () => (await stored())?.photoList).toHaveLength(1)
})
