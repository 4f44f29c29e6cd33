import type { Page } from '@playwright/test'
import { breakNext, chooseFile, expect, newPhone, storeSession, test } from './support'

const COMPANY = '宁波拾器日用品有限公司'

/** A company whose credit file the user keeps alone. */
async function keepCompany(page: Page) {
  const phone = newPhone()
  const session = await storeSession(page, phone)
  const esId = phone
  await page.request.post('/sandbox/control/credit', { data: { phone, companies: [{ esId, companyName: COMPANY }] } })
  return { ...session, esId }
}

/** A page that slides away still holds the same cards. */
const card = (page: Page, text: string) => page.locator('section').filter({ hasText: text }).last()

test('whoever keeps the credit file of a company adds, changes and deletes what it says, and makes it public', async ({
  page,
}) => {
  const { esId } = await keepCompany(page)
  await page.goto(`/#/packageCreditInfo/pages/creditHub/creditHub?enterpriseEsId=${esId}&companyName=${COMPANY}`)
  await expect(page.getByText('0/6个模块已完成')).toBeVisible()
  const isPublic = page.getByRole('switch', { name: '公开股东信息' })
  await isPublic.click()
  await expect(page.getByText('请先填写该模块信息')).toBeVisible()

  await page.getByText('股东名称 · 持股比例').click()
  await page.getByRole('button', { name: '添加股东' }).click()
  await page.getByPlaceholder('企业名称或个人姓名').fill('启程 & 创投 100%')
  await page.getByPlaceholder('0-100').fill('100.5')
  await page.getByRole('button', { name: '保存股东' }).click()
  await expect(page.getByText('持股比例需在0-100之间')).toBeVisible()
  await page.getByRole('button', { name: '增加1%' }).click()
  await page.getByRole('button', { name: '知名投资' }).click()
  await breakNext(page, { path: 'shareholderinfo', status: 500 })
  await page.getByRole('button', { name: '保存股东' }).click()
  await expect(page.getByText('服务器开小差了')).toBeVisible()
  await page.getByRole('button', { name: '保存股东' }).click()

  const shareholder = card(page, '启程 & 创投 100%')
  await expect(shareholder.getByText('待审核')).toBeVisible()
  // The form that slides away is gone by then.
  await expect(page.getByPlaceholder('0-100')).toHaveCount(0)
  await shareholder.click()
  await expect(page.getByPlaceholder('企业名称或个人姓名')).toHaveValue('启程 & 创投 100%')
  await page.getByPlaceholder('0-100').fill('30')
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await expect(shareholder.getByText('30%')).toBeVisible()

  await page.getByRole('button', { name: '返回' }).last().click()
  await expect(page.getByText('1/6个模块已完成')).toBeVisible()
  await breakNext(page, { path: 'info/public', status: 500 })
  await isPublic.click()
  await expect(isPublic).not.toBeChecked()
  await isPublic.click()
  await expect(isPublic).toBeChecked()

  await page.getByText('股东名称 · 持股比例').click()
  await shareholder.getByRole('button', { name: '删除' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('暂无股东信息')).toBeVisible()
})

test('a credit file is filled step by step, and its verification paid for', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const { esId } = await keepCompany(page)
  const wizard = `/#/packageCreditFill/pages/creditInfoFill/creditInfoFill?esid=${esId}&companyName=${COMPANY}`
  await page.goto(wizard)
  await expect(page.getByRole('main').getByText(COMPANY)).toBeVisible()
  await page.getByRole('button', { name: '邀请他人协助填写' }).click()
  await expect(page.getByText('邀请链接已复制')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain(`&esId=${esId}&`)
  await page.getByRole('button', { name: '下一步' }).click()

  // What is half-written neither leaves the step nor gets lost.
  const save = page.getByRole('button', { name: '保存修改' })
  await page.getByPlaceholder('填写后后期可自动核验').fill('GR2026')
  await save.click()
  await expect(page.getByText('请填写资质名称')).toBeVisible()
  await page.getByRole('tab', { name: '高管团队' }).click()
  await page.getByPlaceholder('高管姓名').fill('周一恒')
  await page.getByRole('tab', { name: '资质认证' }).click()
  await page.getByPlaceholder('如：ISO9001').fill('高新技术企业')
  await page.getByRole('button', { name: '暂存' }).click()
  await expect(page.getByText('部分暂存失败')).toBeVisible()

  await page.reload()
  await expect(page.getByPlaceholder('如：ISO9001')).toHaveValue('高新技术企业')
  await page.getByRole('tab', { name: '企业形象' }).click()
  await breakNext(page, { path: '/client/creditinvestigation/image', status: 500, times: 3 })
  await chooseFile(page, () => page.getByRole('button', { name: '点击上传' }).click(), 'public/static/items/cups.webp')
  await expect(page.getByText('企业照片（1/9）')).toBeVisible()
  await expect(page.getByText('照片还没有保存')).toBeVisible()
  await page.getByRole('button', { name: '暂存' }).click()
  await expect(page.getByText('部分暂存失败')).toBeVisible()
  await page.getByRole('button', { name: '下一步' }).click()
  await expect(page.getByText('照片还没有保存')).toBeVisible()
  await page.getByRole('button', { name: '下一步' }).click()

  await page.getByPlaceholder('请输入', { exact: true }).first().fill('二期厂房投产')
  await page.getByText('事迹时间').click()
  // Over the whole page, not inside its card.
  await expect.poll(() => page.getByRole('dialog').evaluate(sheet => innerHeight - sheet.getBoundingClientRect().bottom)).toBe(0)
  await page.getByRole('button', { name: '确定' }).click()
  await save.click()
  await page.getByRole('dialog', { name: '信用核验' }).getByRole('button', { name: '立即支付' }).click()
  await page.getByRole('button', { name: '立即下单' }).click()
  await page.getByRole('dialog').getByText('支付成功', { exact: true }).click()
  await expect(page.getByText('材料已提交，核验中')).toBeVisible()
  await expect(page.getByRole('main').getByText(COMPANY)).toBeVisible()

  // It is not sold a second time.
  await page.goto(`${wizard}&step=8`)
  await save.click()
  await expect(page.getByText('材料已提交，核验中')).toBeVisible()

  await page.goto(`/#/packageCreditInfo/pages/ciImage/ciImage?enterpriseEsId=${esId}`)
  await expect(card(page, '二期厂房投产')).toBeVisible()
  await expect(page.getByText('企业照片（1/9）')).toBeVisible()
})
