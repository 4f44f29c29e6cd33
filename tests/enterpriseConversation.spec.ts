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
  await press('确认')
  await expect(page.getByText('接下来了解贵公司的高管团队')).toBeVisible()

  // The user may go ahead.
  await page.getByRole('textbox', { name: '请输入您想要咨询的问题' }).fill('公司照片')
  await press('发送')
  await expect(page.getByText('接下来了解贵公司的企业照片')).toBeVisible()
  await press('确认')
  await expect(page.getByText('接下来了解贵公司的企业事迹')).toBeVisible()

  await press('上传佐证')
  await page.getByPlaceholder('https://...').fill('https://example.com/report')
  await press('添加')
  await press('保存佐证')
  await expect(page.getByText('报道链接（B层）')).toBeVisible()
  await press('查看信用信息概览')
  await expect(page.getByText('以下是企业信用信息概览')).toBeVisible()
  await press('确认无误，提交核验')
  await expect(page.getByRole('dialog')).toBeVisible()
})
