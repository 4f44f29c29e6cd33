import type { Page } from '@playwright/test'
import { api, breakNext, chooseFile, expect, newPhone, reopen, signInByCode, SMS_CODE, storeSession, test } from './support'

const PAGES = '/#/packageSettings/pages'
const PICTURE = 'public/static/items/profiles.webp'
const newCompany = () => `杭州${newPhone().slice(3)}新材料有限公司`
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

async function upload(page: Page, ...names: string[]) {
  for (const name of names) await chooseFile(page, () => press(page, name), PICTURE)
  await expect(page.getByText('上传中...')).toBeHidden()
}

test('a company is founded and certified, and its founder lets somebody in', async ({ page, browser }) => {
  const company = newCompany()
  await storeSession(page, newPhone())
  await page.goto(`${PAGES}/createEnterprise/createEnterprise`)
  await page.getByPlaceholder('请输入企业名称').fill(company)
  await page.getByRole('radio', { name: company }).click()
  await expect(page.getByText('该企业尚未被注册，您可以直接创建')).toBeVisible()
  await press(page, '创建企业')
  await upload(page, '点击上传营业执照')
  await press(page, '下一步')
  await upload(page, '身份证正面', '身份证反面', '手持身份证照片')
  await press(page, '下一步')
  await page.getByLabel('手机号').fill('13912345678')
  await press(page, '发送验证码')
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await page.getByLabel('验证码').fill('9999')
  await press(page, '下一步')
  await expect(page.getByText('验证码错误')).toBeVisible()
  await page.getByLabel('验证码').fill(SMS_CODE)
  await press(page, '下一步')
  await page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })
  await breakNext(page, { path: 'cert/submit', body: { code: 500, msg: '系统繁忙' } })
  await press(page, '提交认证')
  await expect(page.getByText('系统繁忙')).toBeVisible()
  await press(page, '提交认证')
  await expect(page.getByText('认证材料已提交')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('已切换到企业身份')).toBeVisible()
  await press(page, '返回企业页')
  await page.getByRole('button', { name: '企业认证审核中' }).click()
  await expect(page.getByRole('heading', { name: '认证审核中' })).toBeVisible()
  await page.goBack()
  await press(page, '编辑企业资料')
  await page.getByLabel('行业标签').fill('铝材, 模具，，出口 ')
  await press(page, '保存')
  await expect(page.getByText('铝材、模具、出口')).toBeVisible()

  const other = await (await browser.newContext()).newPage()
  const { token: othersToken } = await storeSession(other, newPhone())
  await other.goto(`${PAGES}/joinEnterprise/joinEnterprise`)
  await other.getByPlaceholder('请输入企业名称').fill(company)
  await other.getByRole('radio', { name: company }).click()
  // What is still being looked for no longer matters.
  await breakNext(other, { path: 'join/search', delay: 1000 })
  await other.getByPlaceholder('请输入企业名称').fill(`${company}分`)
  const late = other.waitForResponse(/join\/search/)
  await other.waitForRequest(/join\/search/)
  await press(other, '申请加入')
  await late
  await other.getByPlaceholder('请输入申请人姓名').fill('苏晚晴')
  await other.getByPlaceholder('请输入您的职位').fill('采购经理')
  await press(other, '提交加入申请')
  await expect(other.getByRole('heading', { name: '申请已提交' })).toBeVisible()
  await other.context().close()

  await page.goto('/#/packageChat/pages/systemMessage')
  await press(page, '去审核')
  await press(page, '拒绝')
  await press(page, '确认拒绝')
  await expect(page.getByText('请选择或填写拒绝原因')).toBeVisible()
  await press(page, '取消')
  await press(page, '通过')
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('审核时间')).toBeVisible()
  await expect(page.getByRole('button', { name: '通过', exact: true })).toBeHidden()
  const identities = await api(page, othersToken, '/client/account/identity/list')
  expect(identities).toContainEqual(expect.objectContaining({ mainTitle: company, subTitle: '员工' }))
})

/** A company that the user has claimed, and the address at which they certify it. */
async function claim(page: Page, token: string) {
  const companyName = newCompany()
  const [{ enterpriseEsId }] = await api(
    page,
    token,
    `/client/enterprise/guide/create/search?keyword=${encodeURIComponent(companyName)}`,
  )
  const { claimTaskId } = await api(page, token, '/client/enterprise/claim/start-by-enterprise', { enterpriseEsId })
  const query = new URLSearchParams({ companyName, enterpriseEsId, claimTaskId }).toString()
  return { companyName, enterpriseEsId, address: `${PAGES}/enterpriseCertify/enterpriseCertify?${query}` }
}

test('papers are not handed in for whoever has stopped waiting, to replace one', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  const { enterpriseEsId, address } = await claim(page, token)
  const papers = ['businessLicense', 'idCardFront', 'idCardBack', 'idCardHandheld'].map(name => [
    `${name}FileUrl`,
    '/static/a.webp',
  ])
  await api(page, token, '/client/enterprise/guide/cert/draft/save', { enterpriseEsId, ...Object.fromEntries(papers) })
  await reopen(page, address)
  const sent: string[] = []
  page.on('request', request => sent.push(...(/draft\/(save|submit)/.exec(request.url())?.slice(1) ?? [])))
  await breakNext(page, { path: 'draft/save', delay: 2000 })
  await press(page, '提交审核')
  await page.goBack()
  await press(page, '停止等待')
  await page.waitForResponse(/draft\/save/)
  await press(page, '提交审核')
  await expect(page.getByText('提交成功')).toBeVisible()
  expect(sent).toEqual(['save', 'save', 'submit'])
})

test('a certification that was begun is handed over, and goes on where it stood', async ({ page, browser }) => {
  const { token, accountId } = await storeSession(page, newPhone())
  const { companyName, enterpriseEsId, address } = await claim(page, token)
  await breakNext(page, { path: 'draft/detail', accountId, status: 500 })
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await reopen(page, address)
  await press(page, '重试')
  await upload(page, '点击上传营业执照', '点击上传身份证人像面')
  // Somebody else works on the same draft.
  await api(page, token, '/client/enterprise/guide/cert/draft/save', {
    enterpriseEsId,
    idCardBackFileUrl: '/static/items/park.webp',
  })
  await press(page, '暂存草稿')
  await expect(page.getByText('待上传')).toHaveCount(1)
  await page.evaluate(() => (navigator.clipboard.write = () => Promise.reject(new Error('not allowed'))))
  await press(page, '邀请他人认证')
  await page.getByRole('dialog').filter({ hasText: 'inviteCertify' }).getByRole('button', { name: '复制' }).click()
  await expect(page.getByText('邀请链接已复制')).toBeVisible()
  const link = await page.evaluate(() => navigator.clipboard.readText())
  await press(page, '继续认证')
  await press(page, '提交审核')
  await expect(page.getByText('已邀请他人协助填写，当前不可修改')).toBeVisible()

  const invited = await (await browser.newContext()).newPage()
  await invited.goto(link)
  await expect(invited.getByRole('heading', { name: companyName })).toBeVisible()
  const othersPhone = newPhone()
  await invited.getByRole('textbox', { name: '手机号' }).fill(othersPhone)
  await press(invited, '获取验证码')
  await expect(invited.getByText('验证码已发送')).toBeVisible()
  await invited.getByLabel('验证码').fill(SMS_CODE)
  await press(invited, '登录/注册')
  await expect(invited.getByText('请先阅读并同意协议')).toBeVisible()
  await invited.getByRole('checkbox').click({ position: { x: 10, y: 20 } })
  await breakNext(invited, { path: 'claim/share/bind', status: 401 })
  await press(invited, '登录/注册')
  await signInByCode(invited, othersPhone)
  await expect(invited.getByText('刚才没有提交成功，请再试一次')).toBeVisible()
  await press(invited, '登录/注册')
  await expect(invited.getByText('任务已绑定至您的账号')).toBeVisible()

  await invited.goto('/#/packageQuorvaneai/pages/longConversation/longConversation')
  await press(invited, '跳过')
  await invited.getByRole('dialog', { name: companyName }).getByRole('button', { name: '继续认证' }).click()
  await expect(invited.getByRole('button', { name: '重新上传' })).toHaveCount(3)
  await press(invited, '提交审核')
  await expect(invited.getByText('请补全认证材料')).toBeVisible()
  await upload(invited, '点击上传手持身份证')
  await press(invited, '提交审核')
  await expect(invited.getByText('提交成功')).toBeVisible()
  await invited.context().close()
})
