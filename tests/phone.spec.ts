import type { Locator } from '@playwright/test'
import { openLinkElsewhere, usePhone } from './phone'
import { agree, composer, expect, newPerson, newPhone, openConversation, signInByCode, storeSession, test } from './support'

const SHOP = 'https://www.example.com/h5/#/'

test('a link that arrives while the app runs opens over what the user is writing', async ({ page }) => {
  await usePhone(page)
  await openConversation(page)
  await composer(page).fill('写到一半')
  await openLinkElsewhere(page, `${SHOP}packageSettings/pages/helpCenter/helpCenter`)
  await expect(page).toHaveURL(/helpCenter$/)
  await openLinkElsewhere(page, `${SHOP}packageNone/none`)
  await page.goBack()
  await expect(composer(page)).toHaveValue('写到一半')
})

test('a link that leads a visitor to the sign-in leads them to its page afterwards', async ({ page }) => {
  await usePhone(page)
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/#/packageSettings/pages/agreement/agreementList')
  await expect(page.getByText('隐私协议')).toBeVisible()
  await openLinkElsewhere(page, `${SHOP}packageCredit/pages/creditDetail/creditDetail?companyId=2001`)
  await expect(page).toHaveURL(/login/)
  await signInByCode(page, await newPerson(page))
  await expect(page).toHaveURL(/creditDetail\?companyId=2001/)
  await expect(page.getByText('信用分值')).toBeVisible()
})

test('an invitation that arrives without a page counts when its reader signs in', async ({ page }) => {
  await usePhone(page)
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await expect(page.getByText('欢迎使用VelmoQuorvane')).toBeVisible()
  await openLinkElsewhere(page, `${SHOP}?inviteCode=LIN2027`)
  await expect.poll(() => page.evaluate(() => localStorage.getItem('invitationCode'))).toBe('"LIN2027"')
})

test('a phone without a service says that it failed, and plays nothing', async ({ page }) => {
  await usePhone(page, shell => {
    delete shell.signIn
    delete shell.payments
  })
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await agree(page)
  await page.getByRole('button', { name: '微信' }).click()
  await expect(page.getByText('微信授权失败，请重新授权')).toBeVisible()

  await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/goldBeans/buyGoldBeans')
  await page.reload()
  await page.getByRole('button', { name: '68.00 金豆' }).click()
  await page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })
  await page.getByRole('button', { name: '确认购买金豆' }).click()
  await page.getByRole('button', { name: '立即下单' }).click()
  await expect(page.getByRole('alert').getByText('支付失败')).toBeVisible()
})

test('a web page’s own file is read in the page and saved by the app', async ({ page, baseURL }) => {
  await usePhone(page)
  await storeSession(page, newPhone())
  const html = `<button onclick="parent.postMessage({
    type: 'download', fileName: '报价.txt', url: window.URL.createObjectURL(new Blob(['hello'])) }, '*')">下载</button>`
  await page.route('**/price.html*', route => route.fulfill({ contentType: 'text/html; charset=utf-8', body: html }))
  await page.goto(`/#/packageCore/pages/webview/main?url=${encodeURIComponent(`${baseURL}/price.html`)}`)
  const download = page.waitForEvent('download')
  await page.frameLocator('iframe').getByText('下载').click()
  expect((await download).suggestedFilename()).toBe('报价.txt')
  await expect(page.getByText('准备下载...')).toBeHidden()
})

test('what pages, the history and photos end with stands clear of the home bar and the notch', async ({ page }) => {
  const expectAbove = async (last: Locator, homeBar = 34) => {
    await last.evaluate((element, height) => {
      document.documentElement.style.setProperty('--safe-area-inset-bottom', `${height}px`)
      element.closest('main')?.scrollTo(0, 10_000)
    }, homeBar)
    const { y, height } = (await last.boundingBox())!
    expect(y + height).toBeLessThanOrEqual(page.viewportSize()!.height - homeBar)
  }
  await openConversation(page)
  await page.getByRole('button', { name: '历史对话' }).click()
  await expectAbove(page.getByRole('button', { name: '补充用量' }))
  await page.goto('/#/packageSettings/pages/creditScoreExplain/creditScoreExplain')
  await expectAbove(page.getByText('注：资产信息加密保存，仅用于评级，绝不公开。'))
  await page.goto('/#/packageDetails/details/supplyDetail?id=5012')
  await page.getByRole('button', { name: '查看大图' }).first().click()
  const top = await page.locator('.van-image-preview__close-icon').evaluate(button => {
    document.documentElement.style.setProperty('--safe-area-inset-top', '59px')
    return button.getBoundingClientRect().top
  })
  expect(top).toBeGreaterThan(59)
})
