import {
  api,
  breakNext,
  chooseFile,
  closeConversationGuide,
  expect,
  newPhone,
  recharge,
  reopen,
  storeSession,
  test,
} from './support'

const CREDIT = '/#/packageCredit/pages'

test('a report on a company is bought, read, and found again, on another phone too', async ({ page, browser }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await breakNext(page, { path: '/overview/detail', status: 500 })
  await page.goto(`${CREDIT}/creditDetail/creditDetail?companyId=2001`)
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByRole('heading', { name: '苏州澄一新材料有限公司' })).toBeVisible()
  await expect(page.getByText('市级专精特新企业')).toBeHidden()

  await page.getByRole('radio', { name: /决策分析/ }).click()
  const pay = page.getByRole('button', { name: '确认支付 128.00 金豆' })
  await pay.click()
  await expect(page.getByRole('dialog', { name: '金豆不足' })).toContainText('128.00')
  await recharge(page)
  await page.getByRole('button', { name: '返回' }).last().click()
  // Where the beans were missing, with the same report chosen.
  await expect(pay).toBeInViewport()
  await pay.click()
  await page.getByRole('button', { name: '查看报告' }).click()
  await expect(page.frameLocator('iframe').locator('canvas').first()).toBeVisible({ timeout: 30_000 })

  await page.goBack()
  await expect(page.getByText('市级专精特新企业')).toBeVisible()
  await page.reload()
  const [file] = await Promise.all([page.waitForEvent('download'), page.getByText(/信用风险决策报告/).click()])
  expect(file.suggestedFilename()).toBe('苏州澄一新材料有限公司_征信报告.pdf')

  const other = await (await browser.newContext()).newPage()
  await storeSession(other, phone)
  await other.goto(`${CREDIT}/creditDetail/creditDetail?companyId=2001`)
  await Promise.all([other.waitForEvent('download'), other.getByText(/信用风险决策报告/).click()])
  await other.getByRole('button', { name: /^确认支付/ }).click()
  await expect(other.getByText('您已生成过征信报告')).toBeVisible()
})

test('a company is found by name and reviewed, and those asked about before open again', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto('/#/pages/my/my')
  await page.getByText('征信查询历史').click()
  // The oldest: reports on newer ones may still be on their way.
  await page.getByRole('button', { name: '详情' }).last().click()
  await expect(page.getByText('统一社会信用代码')).toBeVisible()
  await page.goto(`${CREDIT}/exportHistory/exportHistory`)
  const [file] = await Promise.all([page.waitForEvent('download'), page.getByRole('button', { name: '下载' }).last().click()])
  expect(file.suggestedFilename()).toBe('司法案件.pdf')

  await page.goto(`${CREDIT}/companySearch/companySearch`)
  await page.getByPlaceholder('请输入企业名称').fill('不存在的公司')
  await expect(page.getByText('未找到相关企业')).toBeVisible()
  const review = page.getByRole('dialog').filter({ hasText: '评价该企业' })
  async function openReview() {
    await page.getByPlaceholder('请输入企业名称').fill('供应链')
    await page.getByText('深圳融合供应链管理有限公司').click()
    await closeConversationGuide(page)
    await page.getByRole('button', { name: '写评价' }).click({ timeout: 30_000 })
  }
  await openReview()
  await review.getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('请填写评价内容')).toBeVisible()
  await review.getByRole('textbox').fill('交付准时')
  // The app is closed over it.
  await reopen(page, `${CREDIT}/companySearch/companySearch`)
  await openReview()
  await expect(review.getByRole('textbox')).toHaveValue('交付准时')
  await review.getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('评价已提交')).toBeVisible()
})

test('a company proves who owns it and where it works', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await reopen(page, `${CREDIT}/creditImprove/creditImprove?companyName=${encodeURIComponent('北程科技')}&score=702`)
  await page.getByText('股东背景定性认证').click()
  // A page that slides away has one, too.
  const save = page.getByRole('button', { name: '保存' }).last()
  await save.click()
  await expect(page.getByText('请填写完整的股东信息')).toBeVisible()
  for (const [name, text] of Object.entries({ 股东姓名: '林知夏', 股东身份: '创始人', 股东资产: '12a.3.4' }))
    await page.getByLabel(name).fill(text)
  await save.click()
  await expect(page.getByText('操作成功')).toBeVisible()
  expect(await api(page, token, '/client/credit/shareholders/list')).toMatchObject([{ name: '林知夏', asset: '12.34' }])

  await page.goBack()
  await page.getByText('核心团队与企业实景认证').click()
  const choose = () => page.getByRole('button', { name: '点击上传' }).click()
  await chooseFile(page, choose, 'public/static/items/park.webp')
  await expect(page.getByText('成功上传1个文件')).toBeVisible()
  await save.click()
  await expect(page.getByText('操作成功')).toBeVisible()
  expect((await api(page, token, '/client/credit/scenerys')).filePath).toMatch(/park\.webp$/)

  // Its services are proved already. The page opens with the products, for which there is nothing to save.
  const proofs = '/client/credit/qualitys'
  await api(page, token, proofs, { type: 1, qualityFilePath: '/static/items/park.webp' })
  await page.goBack()
  await page.getByText('质量信用认证').click()
  await expect(page.getByText('质量体系认证证书')).toHaveCount(2)
  // The page before is out of sight.
  await expect(save).toHaveCount(1)
  await save.click()
  await expect(page.getByText('保存成功')).toBeVisible()
  const [stored] = await api(page, token, proofs)
  expect(stored.type).toBe(1)

  // A colleague proves something else meanwhile.
  await api(page, token, proofs, { ...stored, productFilePath: '/static/items/cups.webp' })
  await page.getByRole('button', { name: '服务', exact: true }).click()
  await chooseFile(page, () => page.getByRole('button', { name: '点击上传' }).first().click(), 'public/static/items/gears.webp')
  await expect(page.getByText('成功上传1个图片')).toBeVisible()
  await save.click()
  const files = {
    qualityFilePath: expect.stringMatching(/park\.webp,.*gears\.webp$/),
    productFilePath: '/static/items/cups.webp',
  }
  await expect.poll(() => api(page, token, proofs)).toMatchObject([files])
})
