import { expect, storeSession, test } from './support'

test('the AI leads through a company’s credit file, step by step, up to its verification', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto('/#/packageQuorvaneai/pages/completeEnterpriseInfo/completeEnterpriseInfo')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await expect(page.getByText('接下来我将通过对话帮您完善')).toBeVisible()
  await press('继续')
  await press('有资质认证')
  await expect(page.getByText('高新技术企业证书')).toBeVisible()
  await press('确认')
  await expect(page.getByText('接下来了解贵公司的股东信息')).toBeVisible()

  await press('修改股东')
  await expect(page.getByPlaceholder('企业名称或个人姓名').first()).toHaveValue('林知夏')
  await press('保存修改')
  await expect(page.getByText('请您确认股东信息～')).toBeVisible()
  for (const next of ['高管团队', '产品/服务信息', '财务概况', '企业照片', '企业事迹']) {
    await press('确认')
    await expect(page.getByText(`接下来了解贵公司的${next}`)).toBeVisible()
  }
  await press('确认')
  await expect(page.getByText('以下是企业信用信息概览')).toBeVisible()
  await press('确认无误，提交核验')
  await expect(page.getByRole('dialog')).toBeVisible()
})
