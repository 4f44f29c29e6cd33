import { api, breakNext, expect, newDemoPhone, newPhone, storeSession, test } from './support'

/** The account that has companies, teams and things published. */
const DEMO = '13800006688'

// What one flow switches, the next would find.
test.describe.configure({ mode: 'default' })

test('the work tab counts what is known, and never calls a failure nothing', async ({ page }) => {
  await storeSession(page, DEMO)
  await breakNext(page, { path: '/ai/items/pendingExecution', status: 500 })
  await page.goto('/#/pages/work/work')
  await expect(page.getByText('2个团队·6人')).toBeVisible()
  await expect(page.getByRole('button', { name: /执行/ })).toContainText('—')
})

test('whoever acts for a company sees it, and a failed switch changes nothing', async ({ page }) => {
  const { accountId, token } = await storeSession(page, DEMO)
  // Another flow may have left the account acting for its company.
  await page.request.post('/sandbox/client/account/identity/switch', {
    headers: { satoken: token },
    data: { identityType: 'PERSON', identityId: accountId },
  })
  await page.goto('/#/pages/my/my')
  await expect(page.getByText('参观恒铝的挤压车间')).toBeVisible()
  await breakNext(page, { path: '/identity/switch', body: { code: 500, msg: '暂时不能切换' } })
  await page.getByRole('button', { name: '切换身份' }).click()
  await page.getByText('北程科技（杭州）有限公司').click()
  await expect(page.getByText('暂时不能切换')).toBeVisible()
  await expect(page.getByText('编辑企业资料')).toBeHidden()

  await page.getByText('北程科技（杭州）有限公司').click()
  await expect(page.getByText('编辑企业资料')).toBeVisible()
  await expect(page.getByRole('button', { name: /信用信息维护 \d\/6/ })).toBeVisible()

  await breakNext(page, { path: '/enterprise/home/header', status: 500, times: 2 })
  await page.getByRole('button', { name: '切换身份' }).click()
  await page.getByRole('dialog').getByText('长三角先进材料产业创新联合体').first().click()
  await expect(page.getByText('内容加载失败')).toBeVisible()
  await expect(page.getByRole('heading', { name: '北程科技' })).toBeHidden()
  // The company before may still have taken one of the failures.
  await expect(async () => {
    await page.getByRole('button', { name: '重试' }).click()
    await expect(page.getByRole('heading', { name: '长三角先进材料' })).toBeVisible({ timeout: 2000 })
  }).toPass()

  await page.getByRole('button', { name: '切换身份' }).click()
  await page.getByText('林知夏').last().click()
  await expect(page.getByText('编辑企业资料')).toBeHidden()
})

test('an own item is taken down and put back', async ({ page }) => {
  await storeSession(page, DEMO)
  await page.goto('/#/pages/my/my')
  await page.getByRole('tab', { name: '找合伙' }).click()
  const item = page.getByRole('link').filter({ hasText: '跨境独立站找运营合伙人' })
  for (const [action, state] of [
    ['下架', '已下架'],
    ['上架', '已发布'],
  ] as const) {
    await item.getByRole('button', { name: '更多' }).click()
    await page.getByRole('button', { name: action, exact: true }).click()
    await expect(item.getByText(state)).toBeVisible()
  }
})

test('what has been published meanwhile stands in its list as soon as that is opened', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.goto('/#/pages/my/my')
  await page.getByRole('tab', { name: '求帮忙' }).click()
  await expect(page.getByText('还没有发布求帮忙')).toBeVisible()
  await page.getByRole('tab', { name: '来帮忙' }).click()
  const help = { name: '找一家电镀厂', content: '小批量', itemType: '其他', urgencyLevel: 1 }
  await api(page, token, '/client/noble/needhelp/add', help)
  await page.getByRole('tab', { name: '求帮忙' }).click()
  await expect(page.getByText('找一家电镀厂')).toBeVisible()
})

test('whoever has posted a job finds it at once, and a company is needed to post the next', async ({ page }) => {
  const phone = newDemoPhone()
  await storeSession(page, phone)
  await page.goto('/#/pages/benefactor/benefactor')
  await page.getByRole('tab', { name: '职场' }).click()
  await expect(page.getByText('华东渠道经理')).toBeVisible()
  await breakNext(page, { path: '/pause', body: { code: 500, msg: '岗位正在匹配' } })
  await page.getByRole('button', { name: '暂停' }).click()
  await expect(page.getByText('岗位正在匹配')).toBeVisible()
  await page.getByRole('button', { name: '暂停' }).click()
  await expect(page.getByText('已暂停', { exact: true })).toBeVisible()

  await page.getByRole('button', { name: '我在求职' }).click()
  await breakNext(page, { path: '/client/resume/remove', body: { code: 500, msg: '简历正被使用' } })
  await page.getByRole('button', { name: '清空所有信息' }).click()
  await page.getByRole('button', { name: '清空', exact: true }).click()
  await expect(page.getByText('简历正被使用')).toBeVisible()
  await page.getByRole('button', { name: '清空所有信息' }).click()
  await page.getByRole('button', { name: '清空', exact: true }).click()
  await expect(page.getByRole('button', { name: '开始上传简历' })).toBeVisible()

  await page.getByRole('button', { name: '我在招聘' }).click()
  await page
    .getByRole('dialog')
    .getByText(`用户${phone.slice(-4)}`)
    .click()
  await expect(page.getByText('请选择已认证的企业身份')).toBeVisible()
})
