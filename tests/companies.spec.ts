import {
  ask,
  breakNext,
  closeConversationGuide,
  expect as expectSoon,
  openConversation,
  recharge,
  reopen,
  storeSession,
  test,
} from './support'

/** A report takes its time. */
const expect = expectSoon.configure({ timeout: 20_000 })
test.describe.configure({ timeout: 90_000 })

const PAGE = '/#/packageQuorvaneai/pages/longConversation/longConversation'

test('a report is paid with beans, made again after a failure, and found with its company later', async ({ page }) => {
  await openConversation(page)
  const main = page.getByRole('main')
  await ask(page, '查供应链的征信')
  await expect(main.getByRole('button', { name: /的企业信用信息/ })).toBeVisible()

  await ask(page, '查深圳融合供应链的征信')
  const unlock = main.getByRole('button', { name: '解锁完整报告（98.00 金豆）' }).last()
  await unlock.click()
  await expect(page.getByRole('dialog', { name: '金豆不足' })).toContainText('98.00 金豆')
  // Whoever comes back with the beans is asked at once.
  await recharge(page)
  await expect(page.getByText(/当前余额：1\d\d.00 金豆/)).toBeVisible()
  await breakNext(page, { path: 'generateFile', body: { code: 500, msg: '服务繁忙，请稍后重试' } })
  await page.getByRole('button', { name: '确认生成' }).click()
  await expect(page.getByText('服务繁忙')).toBeVisible()
  await unlock.click()
  await expect(page.getByText(/当前余额：1\d\d.00 金豆/)).toBeVisible()
  await page.getByRole('button', { name: '确认生成' }).click()
  // Wherever the company stands, its report does.
  await expect(main.getByText('该企业正在变更登记')).toHaveCount(2)
  await main.getByRole('button', { name: '重新生成' }).last().click()
  await expect(main.getByRole('button', { name: '查看详情' })).toHaveCount(2)

  await page.reload()
  await page.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByRole('button', { name: /^查供应链的征信/ }).click()
  await expect(main.getByRole('button', { name: '查看详情' })).toHaveCount(2)
  await main
    .getByRole('button', { name: /完整征信报告/ })
    .last()
    .click()
  await expect(page.frameLocator('iframe').getByText('统一社会信用代码')).toBeVisible()

  // Nor is another one sold without a word.
  await reopen(page, '/packageCredit/pages/creditDetail/creditDetail?companyName=深圳融合供应链管理有限公司')
  await expect(page.getByText('深圳融合供应链管理有限公司完整征信报告')).toBeVisible()
  await page.getByRole('button', { name: /^确认支付/ }).click()
  await expect(page.getByText('您已购买过这家企业的完整征信报告')).toBeVisible()
})

test('a company that may be the user’s is asked about until they have answered', async ({ page }) => {
  // The register knows all numbers that end so.
  await storeSession(page, `13${String(Date.now()).slice(-4)}10003`)
  const isFound = page.waitForResponse(/claim\/popup\/list/)
  await page.goto(PAGE)
  const sheet = page.getByRole('dialog').filter({ hasText: '您的手机号与以下企业工商登记信息匹配' })
  await isFound
  await closeConversationGuide(page)
  await expect(sheet).toContainText('成都启明智能装备有限公司')
  await sheet.getByText('分享给他人代为填写').click()
  await sheet.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('邀请链接已复制')).toBeVisible()
  await expect(sheet).toContainText('驳回原因：营业执照照片不清晰')
  const isDeferred = page.waitForRequest(/popup\/defer/)
  await sheet.getByRole('button', { name: '关闭' }).click()
  await isDeferred
  await page.reload()
  await closeConversationGuide(page)
  await expect(sheet).toBeHidden()
})
