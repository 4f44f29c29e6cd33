import { existsSync, readFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Browser } from '@playwright/test'
import { build, preview, type Plugin } from 'vite'
import { signIn } from './phone'

const FOLDER = 'dist/bench-start'
const TYPES: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css' }

/** Compresses what is served, as every web server does and Vite's does not. */
const compressed: Plugin = {
  name: 'compressed',
  configurePreviewServer({ middlewares }) {
    middlewares.use(({ url = '' }, response, next) => {
      const file = join(FOLDER, url === '/' ? 'index.html' : new URL(url, 'http://app').pathname)
      const type = TYPES[extname(file)]
      if (!type || !existsSync(file)) return next()
      response.writeHead(200, { 'content-type': type, 'content-encoding': 'gzip' })
      response.end(gzipSync(readFileSync(file)))
    })
  },
}

const VISITS = {
  stranger: { locale: 'zh-CN', ready: 'input[type=tel]' },
  english: { locale: 'en-US', ready: 'input[type=tel]' },
  /** Enters the AI's main page. */
  user: { locale: 'zh-CN', ready: 'textarea', phone: '13900000000' },
}

/** Visits with a plain phone on a bad line: when there is something to see, and when the first field stands. */
export async function measureStart(browser: Browser, rounds: number) {
  await build({ logLevel: 'error', build: { outDir: FOLDER } })
  const server = await preview({
    logLevel: 'error',
    plugins: [compressed],
    build: { outDir: FOLDER },
    preview: { host: '127.0.0.1' },
  })
  const address = server.resolvedUrls!.local[0]!
  const visit = async ({ locale, ready, phone }: { locale: string; ready: string; phone?: string }) => {
    const context = await browser.newContext({ locale, viewport: { width: 390, height: 844 } })
    const page = await context.newPage()
    await page.addInitScript(
      values => Object.entries(values).forEach(([key, value]) => localStorage.setItem(key, JSON.stringify(value))),
      { onboardingState: 'COMPLETED', ...(phone && (await signIn(page, address, phone))) },
    )
    // The page looks itself: asking it from outside costs a slow processor a tenth of a second. A text, as `tsx` rewrites functions.
    await page.addInitScript(`(function look() {
      if (document.querySelector('${ready}')?.checkVisibility()) window.readyAt = performance.now()
      else requestAnimationFrame(look)
    })()`)
    const devtools = await context.newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 562,
      downloadThroughput: 1_440_000 / 8,
      uploadThroughput: 675_000 / 8,
    })
    await page.goto(address, { waitUntil: 'commit' })
    await page.waitForFunction('window.readyAt', undefined, { polling: 250 })
    const times = await page.evaluate(() => ({
      painted: performance.getEntriesByName('first-contentful-paint')[0]!.startTime,
      ready: (window as unknown as { readyAt: number }).readyAt,
    }))
    await context.close()
    return times
  }
  const runs = { stranger: [], english: [], user: [] } as Record<keyof typeof VISITS, { painted: number; ready: number }[]>
  for (let round = 0; round < rounds; round++)
    for (const kind of Object.keys(VISITS) as (keyof typeof VISITS)[]) runs[kind].push(await visit(VISITS[kind]))
  await server.close()
  return runs
}
