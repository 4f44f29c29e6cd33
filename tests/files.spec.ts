import { type Page } from '@playwright/test'
import { breakNext, expect, newPhone, storeSession, test } from './support'

const PARTNER = 'https://partner.example'

/** A web page that writes down what the app answers. */
const partnerPage = (request: object) => `
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width" />
  <button onclick='parent.postMessage(${JSON.stringify([request])}, "*")'>继续</button>
  <a href="${PARTNER}/next">下一篇</a>
  <pre></pre>
  <script>addEventListener('message', event => document.querySelector('pre').append(JSON.stringify(event.data)))</script>`

async function openWebPage(page: Page, address: string, html: string) {
  await storeSession(page, newPhone())
  await page.route(`${new URL(address).origin}/**`, (route, request) =>
    request.url().startsWith(address) || address.startsWith(PARTNER)
      ? route.fulfill({ contentType: 'text/html', headers: { 'access-control-allow-origin': '*' }, body: html })
      : route.fallback(),
  )
  await page.goto(`/#/packageCore/pages/webview/main?url=${encodeURIComponent(address)}`)
  return page.frameLocator('iframe')
}

test('a web page gets the file that the user chooses, or the reason why not', async ({ page }) => {
  const frame = await openWebPage(page, `${PARTNER}/apply`, partnerPage({ type: 'chooseImage' }))
  const choose = async () => {
    const chooser = page.waitForEvent('filechooser')
    await frame.getByRole('button', { name: '继续' }).click()
    await (await chooser).setFiles({ name: '合同 1.txt', mimeType: 'text/plain', buffer: Buffer.from('甲方') })
  }
  await choose()
  await expect(frame.locator('pre')).toContainText(/"uploadSuccess","url":"[^"]+\.txt".*"fileName":"合同 1.txt"/)

  await breakNext(page, { path: 'webUpload', accountId: undefined, status: 500, body: { msg: '空间已满' } })
  await choose()
  await expect(frame.locator('pre')).toContainText('{"type":"uploadError","message":"空间已满","fileName":"合同 1.txt"}')
})

test('a web page hands a file over under a name that stays a name', async ({ page }) => {
  const dataUrl = `data:text/plain;base64,${Buffer.from('hello').toString('base64')}`
  const request = { type: 'downloadFileData', fileName: '../报价?.txt', dataUrl }
  const frame = await openWebPage(page, `${PARTNER}/price`, partnerPage(request))
  const download = page.waitForEvent('download')
  await frame.getByRole('button', { name: '继续' }).click()
  expect((await download).suggestedFilename()).toBe('_报价_.txt')
})

test('only the page that was opened is heard', async ({ page }) => {
  const request = { type: 'downloadFileDataError', message: '您已中奖' }
  const frame = await openWebPage(page, `${PARTNER}/news`, partnerPage(request))
  await page.route('https://other.example/**', route =>
    route.fulfill({ contentType: 'text/html', body: `<h1>别处</h1>${partnerPage(request)}` }),
  )
  await frame.getByRole('button', { name: '继续' }).click()
  await expect(page.getByText('您已中奖')).toBeVisible()
  await expect(page.getByText('您已中奖')).toBeHidden()

  await frame.locator('a').evaluate(link => ((link as HTMLAnchorElement).href = 'https://other.example/'))
  await frame.getByText('下一篇').click()
  await expect(frame.getByText('别处')).toBeVisible()
  await frame.getByRole('button', { name: '继续' }).click()
  await page.waitForTimeout(500)
  await expect(page.getByText('您已中奖')).toBeHidden()
})

test('an address from outside runs nothing inside the app', async ({ page, baseURL }) => {
  const attack = `<script>try { parent.document.title = 'taken' } catch { document.write('refused') }</script>`
  const frame = await openWebPage(page, `${baseURL}/upload.html`, attack)
  await expect(frame.getByText('refused')).toBeVisible()
  for (const address of [`javascript:parent.document.title='taken'`, 'data:text/html,x', 'file:///etc/hosts']) {
    await page.goto(`/#/packageCore/pages/webview/main?url=${encodeURIComponent(address)}`)
    await expect(page.getByText('没有可显示的网页')).toBeVisible()
  }
  expect(await page.title()).not.toBe('taken')
})

test('the way back leads out of a web page in which the user followed links', async ({ page }) => {
  const frame = await openWebPage(page, `${PARTNER}/news`, partnerPage({}))
  await frame.getByText('下一篇').click()
  await page.waitForTimeout(500)
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page).not.toHaveURL(/webview/)
})
