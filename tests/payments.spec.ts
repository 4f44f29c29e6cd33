import type { Page } from '@playwright/test'
import { breakNext, expect, newPhone, storeSession, test } from './support'

const LEDGER = '/#/packageSettings/pages/goldBeans/goldBeans'

const api = async (page: Page, token: string, path: string, data?: object) => {
  const answer = await page.request.fetch(`/sandbox${path}`, { method: data ? 'POST' : 'GET', headers: { satoken: token }, data })
  return (await answer.json()).data
}

const agree = (page: Page) => page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })

/** What WeChat or Apple does, played by the browser. */
const end = (page: Page, ending: string) => page.getByRole('dialog').getByText(ending, { exact: true }).click()

test('a user buys beans, is charged once however late the answer is, and finds them in the ledger', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.goto(LEDGER)
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByRole('button', { name: '购买', exact: true }).click()

  await page.getByRole('button', { name: '确认购买金豆' }).click()
  await expect(page.getByText('请先阅读并同意《金豆购买及使用协议》')).toBeVisible()
  await agree(page)
  await page.getByLabel('请输入购买金豆数量').fill('20001')
  await page.getByRole('button', { name: '确认购买金豆' }).click()
  await expect(page.getByText('请输入1~20000之间的数量')).toBeVisible()
  await page.getByLabel('请输入购买金豆数量').fill('12.5')
  await page.getByRole('button', { name: '确认购买金豆' }).click()

  const pay = page.getByRole('button', { name: '立即下单' })
  await expect(page.getByText('12.5', { exact: true })).toBeVisible()
  await pay.click()
  await end(page, '支付失败')
  await expect(page.getByRole('alert').getByText('支付失败')).toBeVisible()
  await pay.click()
  await end(page, '支付成功，不通知应用')
  await expect(page.getByText('已完成支付')).toBeVisible({ timeout: 20_000 })
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 1250 })

  await page.getByRole('button', { name: '返回' }).last().click()
  await expect(page.getByText('12.50')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('+12.50')).toBeVisible()
  await page.getByRole('tab', { name: '消耗' }).click()
  await expect(page.getByText('暂无数据')).toBeVisible()
})

test('the ledger goes back to its first row, and shows the days that the user picks', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto(`${LEDGER}?tab=recharge`)
  await expect(page.getByText('+648.00')).toBeVisible()
  await page.getByRole('tab', { name: '全部' }).click()
  await expect(page.getByText('-12.00').first()).toBeVisible()
  for (let i = 0; i < 4; i++) {
    await page.mouse.move(200, 600)
    await page.mouse.wheel(0, 2000)
    await page.waitForTimeout(300)
  }
  await expect(page.getByText('注册奖励')).toBeInViewport()

  await page.getByRole('button', { name: '~' }).click()
  await page.getByText('自定义').click()
  await expect(page.getByRole('heading', { name: '选择开始日期' })).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('heading', { name: '选择结束日期' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', { name: '我的金豆' })).toBeVisible()
})

test.describe('on an iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148' })

  test('a purchase whose check fails is checked again at the next start', async ({ page }) => {
    // Packages are sold in the phone apps alone.
    await page.addInitScript(() => Object.assign(globalThis, { phoneShell: {} }))
    const { token, accountId } = await storeSession(page, newPhone())
    await page.goto('/#/packageSettings/pages/goldBeans/buyGoldBeans')
    await page.getByRole('button', { name: '68.00 金豆' }).click()
    await agree(page)
    await page.getByRole('button', { name: '确认购买金豆' }).click()
    await page.getByText('Apple Pay').click()
    await breakNext(page, { path: '/client/pay/apple/verify', accountId, status: 502 })
    await page.getByRole('button', { name: '立即下单' }).click()
    await end(page, '支付成功')
    await expect(page.getByText('校验失败，请重试')).toBeVisible()
    expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 0 })

    await page.goto('/#/packageSettings/pages/goldBeans/goldBeans')
    await page.reload()
    await expect(page.getByText('支付成功，请等待到账')).toBeVisible()
    expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 7600 })
    expect(await page.evaluate(() => localStorage.getItem('platform:appleTransactions'))).toBe('[]')
  })
})
