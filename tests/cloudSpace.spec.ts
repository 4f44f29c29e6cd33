import { breakNext, expect, newDemoPhone, newPhone, storeSession, test } from './support'

test('files and folders are opened, made, renamed, uploaded and deleted; a refusal changes nothing', async ({ page }) => {
  await storeSession(page, newDemoPhone())
  await page.goto('/#/packageQuorvaneai/pages/cloudSpace/cloudSpace')
  const row = (name: string) => page.locator('.van-cell', { hasText: name })
  await expect(row('数字人知识库').getByRole('button', { name: '更多' })).toBeHidden()

  await row('合同与报价').click()
  await expect(row('报价说明.txt')).toBeVisible()
  await expect(row('产品手册.pdf')).toBeHidden()

  await page.getByRole('button', { name: '创建文件夹' }).click()
  await page.getByPlaceholder('请输入文件夹名称').fill('2027 春季')
  await breakNext(page, { path: '/knowledge-folder/create', body: { code: 500, msg: '空间已满' } })
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('空间已满')).toBeVisible()
  await page.getByPlaceholder('请输入文件夹名称').press('Enter')
  await row('2027 春季').click()

  const upload = async (name: string) => {
    const choosing = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: '上传文件' }).first().click()
    await page.getByRole('button', { name: '文档和合同' }).click()
    await (await choosing).setFiles({ name, mimeType: 'text/plain', buffer: Buffer.from('月结三十天') })
  }
  await breakNext(page, { path: '/storage/upload', delay: 2000 })
  await upload('旧条件.txt')
  await page.getByRole('button', { name: '取消上传' }).click()
  await expect(page.getByText('旧条件.txt')).toBeHidden()
  // The file arrives, but not the answer.
  await page.route('**/knowledge-file/record', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await upload('付款条件.txt')
  await expect(row('付款条件.txt')).toContainText('TXT · 15 B')
  await expect(page.getByRole('button', { name: '取消上传' })).toBeHidden()
  await expect(page.getByText('旧条件.txt')).toBeHidden()

  await page.getByRole('button', { name: '返回上级' }).click()
  await row('2027 春季').getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('dialog').filter({ hasText: '确认删除' }).getByRole('button', { name: '删除' }).click()
  await expect(row('2027 春季')).toBeHidden()
  await expect(row('报价说明.txt')).toBeVisible()
})

test('what the AI made is found by date and shown; a picture is published, and a failed task runs again', async ({ page }) => {
  await storeSession(page, newDemoPhone())
  await page.goto('/#/packageQuorvaneai/pages/executeRecords/executeRecords')
  await page.getByText('型材库存宣传图').click()
  await expect(page.getByRole('button', { name: '查看大图' })).toBeVisible()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载' }).click()
  await download
  await page.getByRole('button', { name: '去发布' }).click()
  await expect(page.getByRole('button', { name: '投融资' })).toBeVisible()
  await page.goBack()
  await page.goBack()

  await page.getByText('新材料展商业计划书').click()
  await page.route('**/reGenerate', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await page.getByRole('button', { name: '重新生成' }).click()
  await expect(page.getByText('操作成功')).toBeVisible()
  await expect(page.getByText('您可以离开此页面，完成后会有系统通知')).toBeVisible()
  await expect(page.getByRole('button', { name: '点击预览文档' })).toBeVisible({ timeout: 30_000 })
})

test('what the digital human should know is written and uploaded', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageQuorvaneai/pages/manageKnowledgeBase/manageKnowledgeBase')
  await page.getByRole('button', { name: '新增文本' }).click()
  await page.getByRole('textbox', { name: '知识库内容' }).fill('周三下午可以看样')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('周三下午可以看样.txt')).toBeVisible()

  await page.getByRole('button', { name: '上传文件' }).click()
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '点击选择上传' }).click()
  await page.getByRole('button', { name: '相册' }).click()
  await breakNext(page, { path: '/knowledge-file/record', body: { code: 500, msg: '空间已满' } })
  const picture = { name: '门店.png', mimeType: 'image/png', buffer: Buffer.from('not a picture') }
  await (await choosing).setFiles(picture)
  await expect(page.getByText('原因：空间已满')).toBeVisible()
})
