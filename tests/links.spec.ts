import { actAs, expect, newPerson, newPhone, storeSession, test } from './support'

const STRANGER = 'https://stranger.example/'
const LIE = '您的信用档案'

test('a link shows pages of the web under their own name, and lets them neither listen nor watch', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.route(`${STRANGER}**`, route => route.fulfill({ contentType: 'text/html; charset=utf-8', body: '<p>请登录</p>' }))
  const links = [
    `packageCore/pages/webview/main?url=${STRANGER}&title=${LIE}`,
    `packageMainExtra/pages/lumora/lumora?share=true&h5Url=${STRANGER}`,
  ]
  for (const link of links) {
    await page.goto(`/#/${link}`)
    await page.reload()
    await expect(page.frameLocator('iframe').getByText('请登录')).toBeVisible()
    await expect(page.getByRole('heading', { name: 'stranger.example' })).toBeVisible()
    expect(await page.locator('iframe').getAttribute('allow')).toBeNull()
  }
  await page.goto(`/#/packageCore/pages/docPreview/docPreview?mode=remote&url=${STRANGER}&title=${LIE}`)
  await page.reload()
  await expect(page.getByText('预览加载失败')).toBeVisible()
  await expect(page.getByText(LIE)).toHaveCount(0)
})

test('which company and which friend a link leads to, the server says', async ({ page }) => {
  const [phone, friend] = [newPhone(), await newPerson(page)]
  await storeSession(page, phone)
  const [esId, companyName] = [phone, '宁波拾器日用品有限公司']
  await page.request.post('/sandbox/control/credit', { data: { phone, companies: [{ esId, companyName }] } })
  for (const path of ['packageCreditFill/pages/creditInfoFill/creditInfoFill', 'packageCreditInfo/pages/ciFinance/ciFinance']) {
    await page.goto(`/#/${path}?esId=${esId}&companyName=${LIE}`)
    await page.reload()
    await expect(page.getByRole('banner').getByText(companyName)).toBeVisible()
    await expect(page.getByText(LIE)).toHaveCount(0)
  }

  await actAs(page, friend, 'updateMyProfile', { nick: '陈静' })
  const contact = encodeURIComponent(JSON.stringify({ userID: friend, name: LIE }))
  for (const link of [`friendDetailMore?userId=${friend}&nick=${LIE}`, `chatSettings?contactData=${contact}`]) {
    await page.goto(`/#/packageChat/pages/${link}`)
    await page.reload()
    await expect(page.getByText('陈静')).toBeVisible()
    await page.getByRole('button', { name: '删除好友' }).click()
    await expect(page.getByText('确定要删除好友"陈静"吗？')).toBeVisible()
  }
})
