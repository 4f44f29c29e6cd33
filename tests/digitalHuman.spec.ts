import { chooseFile, expect, newPhone, storeSession, test } from './support'

test('a user makes a digital human of a photo, changes how it talks, and meets it', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageQuorvaneai/pages/editCard/editCard')
  const save = page.getByRole('button', { name: '开始生成' })
  await save.click()
  await expect(page.getByText('请先上传头像')).toBeVisible()
  await chooseFile(page, () => page.getByRole('button', { name: '添加一张照片作为数字人头像' }).click(), 'public/static/logo.png')
  await expect(page.getByText('上传成功，请选择风格')).toBeVisible()
  await page.getByRole('button', { name: '3D动画' }).click()
  await expect(page.getByText('生成成功')).toBeVisible()
  await page.getByRole('tab', { name: '说话风格' }).click()
  await page.getByPlaceholder('请输入说话风格').fill('先说结论')
  const isSaved = page.waitForResponse(/updatedig/)
  await save.click()
  await isSaved

  await page.goto('/#/packageQuorvaneai/pages/editDigitalHuman/editDigitalHuman')
  await expect(page.getByText('暂无知识库内容')).toBeVisible()
  await page.getByRole('tab', { name: '说话风格' }).click()
  await expect(page.getByPlaceholder('请输入说话风格')).toHaveValue('先说结论')

  await page.goto('/#/packageMainExtra/pages/lumora/lumora')
  await expect(page.frameLocator('iframe').getByText('的数字人')).toBeVisible()
})

test('what the AI is told about a user is kept', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageQuorvaneProfile/pages/aiProfile/aiProfile')
  await page.getByLabel('年龄').fill('36')
  await page.getByRole('button', { name: '行业' }).click()
  for (const level of ['农、林、牧、渔业', '农业', '谷物种植'])
    await page.getByRole('menuitemradio', { name: level, exact: true }).click()
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('已保存')).toBeVisible()
  await expect(page.getByRole('button', { name: '行业 谷物种植' })).toBeVisible()
  await page.getByRole('tab', { name: '偏好设置' }).click()
  await page.getByText('回复风格').click()
  await page.getByRole('radio', { name: '轻松口语' }).click()
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByRole('button', { name: '回复风格 轻松口语' })).toBeVisible()
})
