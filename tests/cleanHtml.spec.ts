import { expect, test } from '@playwright/test'
import { build, type Rolldown } from 'vite'

declare const cleaner: typeof import('@/components/cleanHtml')

/** Only a real browser reads broken markup as browsers do. */
const CASES = [
  ['<img src="x" onerror="alert(1)">甲<script>alert(1)</script>', '<img>甲'],
  ['<svg><style><img src=x onerror=alert(1)></style></svg>乙', '<img>乙'],
  ['<a href="javascript:alert(1)">甲</a>', '<a>甲</a>'],
  ['<a href=" JaVaScRiPt:alert(1)">甲</a>', '<a>甲</a>'],
  ['<a href="mailto:a@a.example">甲</a>', '<a href="mailto:a@a.example">甲</a>'],
  ['<p constructor="1" toString="1">甲</p>', '<p>甲</p>'],
  ['<img src="data:image/svg+xml,x" alt="图">', '<img alt="图">'],
  // Nothing lays itself over the app, by a style of its own or by the app's classes.
  ['<div class="fixed inset-0" style="position:fixed">甲</div>', '<div>甲</div>'],
  ['<div class="qz-x fixed inset-0">甲</div>', '<div>甲</div>'],
  ['<ol class="qz-max-ol" start="3"><li>甲</li></ol>', '<ol class="qz-max-ol" start="3"><li>甲</li></ol>'],
  ['<iframe src="https://a.example"></iframe><form><input name="password"></form>甲', '甲'],
] as const

test('HTML from outside keeps its form and loses what could run, lead astray or cover the app', async ({ page }) => {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'error',
    build: { write: false, lib: { entry: 'src/components/cleanHtml.ts', formats: ['iife'], name: 'cleaner' } },
  })) as Rolldown.RolldownOutput[] as [Rolldown.RolldownOutput]
  await page.addScriptTag({ content: output[0].code })
  const cleaned = await page.evaluate(cases => cases.map(([html]) => cleaner.cleanHtml(html)), CASES)
  expect(cleaned).toEqual(CASES.map(([, clean]) => clean))

  const styled = '<p style="color: #f00; position: fixed; background: url(https://a.example); text-align:center">甲</p>'
  expect(await page.evaluate(html => cleaner.cleanHtml(html, { styled: true }), styled)).toBe(
    '<p style="color: #f00; text-align:center">甲</p>',
  )

  const pictures = '<p><img src="https://own.example/1">甲<img src="https://a.example/?said=2" alt="图"></p>'
  const offerPicture = () =>
    page.evaluate(
      html => cleaner.cleanHtml(html, { offerPicture: address => (address.includes('own') ? undefined : '显示') }),
      pictures,
    )
  expect(await offerPicture()).toBe(
    '<p><img src="https://own.example/1">甲<span class="qz-picture" role="button" tabindex="0" data-picture="https://a.example/?said=2">显示</span></p>',
  )
})
