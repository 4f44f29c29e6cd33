import { execFileSync } from 'node:child_process'
import { gzipSync } from 'node:zlib'
import { chromium, type Browser } from '@playwright/test'
import { build, preview } from 'vite'
import { measureChat } from './chat'
import { measureConversation } from './conversation'
import { measureDeck } from './deck'
import { measureMessages } from './messages'
import { measureFeed } from './feed'
import { measureStart } from './start'

/**
 * Prints what the app costs next to a bare Vue page, both built and measured in this run: `npm run bench`, which
 * takes some five minutes. A phone is some four times slower than a desk, so the processor is slowed down as much.
 */
const ROUNDS = 7

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

/** Builds and serves `bench/<name>.html`. */
async function serve(name: string) {
  const outDir = `dist/bench-${name}`
  await build({ logLevel: 'error', build: { outDir, rolldownOptions: { input: `bench/${name}.html` } } })
  const server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1' } })
  return { address: new URL(`/bench/${name}.html`, server.resolvedUrls!.local[0]).href, close: () => server.close() }
}

/** Loads a page until its first field can be used. */
async function measure(browser: Browser, name: string, storage: Record<string, string> = {}) {
  const { address, close } = await serve(name)
  const times: number[] = []
  const bytes = new Map<string, number>()
  let opening = 0
  for (let round = 0; round < ROUNDS; round++) {
    const context = await browser.newContext({ locale: 'zh-CN', viewport: { width: 390, height: 844 } })
    const page = await context.newPage()
    const devtools = await context.newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await page.addInitScript(
      values => Object.entries(values).forEach(([key, value]) => localStorage.setItem(key, value)),
      storage,
    )
    page.on('response', async response => {
      // The last round opens more pages.
      if (round === 0 && response.url().endsWith('.js'))
        bytes.set(response.url(), gzipSync(await response.body().catch(() => '')).length)
    })
    const start = performance.now()
    await page.goto(address, { waitUntil: 'commit' })
    await page.locator('input').first().waitFor()
    times.push(performance.now() - start)
    if (round === ROUNDS - 1) {
      opening = await page.evaluate(async () => {
        const app = window as unknown as { openPage?: (url: string) => void; openAndClose: (url: string) => Promise<number> }
        for (let i = 0; i < 10; i++) app.openPage?.(`/packageAuth/forget/forget?i=${i}`)
        await new Promise(resolve => setTimeout(resolve, 1000))
        const runs: number[] = []
        for (let i = 0; i < 21; i++) runs.push(await app.openAndClose('/packageAuth/forget/forget'))
        return runs.toSorted((a, b) => a - b)[10]!
      })
    }
    await context.close()
  }
  await close()
  return { time: median(times), kilobytes: [...bytes.values()].reduce((sum, size) => sum + size, 0) / 1024, opening }
}

/** What a long answer of the AI costs the main thread while it arrives, in milliseconds. */
async function measureAnswer(browser: Browser) {
  const { address, close } = await serve('answer')
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busyTime = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  }
  const timeOf = async (script: string) => {
    const start = await busyTime()
    await page.evaluate(script)
    return (await busyTime()) - start
  }
  await page.goto(address)
  await page.evaluate('stream(0.01)') // warms the page up
  const first = await timeOf('stream(0.09)')
  await page.evaluate('skip(0.80)')
  await page.evaluate('stream(0.01)') // what was drawn at once has its own aftermath
  const last = await timeOf('stream(0.09)')
  const conversion = await timeOf('convert()')
  const wholeConversion = await timeOf('convertWhole()')
  await page.close()
  await close()
  return { first, last, conversion, wholeConversion }
}

const executablePath = execFileSync('sh', ['-c', 'command -v chromium || command -v google-chrome'], { encoding: 'utf8' }).trim()
const browser = await chromium.launch({ executablePath, args: ['--disable-background-networking', '--disable-component-update'] })

const row = (name: string, value: number, base: number, unit: string, baseName = 'a bare page') =>
  console.log(`${name.padEnd(34)}${value.toFixed(1).padStart(8)} ${unit}${(value / base).toFixed(2).padStart(8)} × ${baseName}`)

const bare = await measure(browser, 'bare')
const app = await measure(browser, 'app', { onboardingState: '"COMPLETED"' })
row('JavaScript before sign-in (gzip)', app.kilobytes, bare.kilobytes, 'KB')
row('Time to the sign-in page', app.time, bare.time, 'ms')
row('Opening a page on a stack of ten', app.opening, bare.opening, 'ms')

const starts = await measureStart(browser, ROUNDS)
row('First picture on a slow line', median(starts.stranger.map(({ painted }) => painted)), 1000, 'ms', 'its goal')
row('Phone field on a slow line', median(starts.stranger.map(({ ready }) => ready)), 2000, 'ms', 'its goal')
row('The same in English', median(starts.english.map(({ ready }) => ready)), 2000, 'ms', 'its goal')
row('AI page of a user on that line', median(starts.user.map(({ ready }) => ready)), 3000, 'ms', 'its goal')

const answer = await measureAnswer(browser)
row('Last tenth of a long answer', answer.last, answer.first, 'ms', 'its first tenth')
row('Converting it after every piece', answer.conversion, answer.wholeConversion, 'ms', 'markdown-it on the whole text')

const { address, close } = await serve('app')
const short = await measureConversation(browser, address, 60)
const long = await measureConversation(browser, address, 5000)
row('Opening 5,000 messages', long.opening, short.opening, 'ms', '60 messages')
row('A frame of scrolling through them', long.scrolling, 1000 / 60, 'ms', 'the time that it has')
const fewTalks = await measureMessages(browser, address, 20, 0)
const manyTalks = await measureMessages(browser, address, 2000, 50)
row('Opening 2,000 conversations', manyTalks.opening, fewTalks.opening, 'ms', '20 conversations')
row('A frame, 50 messages a second', manyTalks.scrolling, 1000 / 60, 'ms', 'the time that it has')
const shortChat = await measureChat(browser, address, 100)
const longChat = await measureChat(browser, address, 3000)
row('Sending below 3,000 messages', longChat.sending, shortChat.sending, 'ms', 'below 100')
row('Hearing one there', longChat.hearing, shortChat.hearing, 'ms', 'below 100')
const someItems = await measureFeed(browser, address, 100)
const manyItems = await measureFeed(browser, address, 1000)
row('A frame of scrolling 1,000 items', manyItems.frame, 1000 / 60, 'ms', 'the time that it has')
row('Memory with them', manyItems.memory, someItems.memory, 'MB', 'with 100')
row('A frame of dragging a person', await measureDeck(browser, address), 1000 / 60, 'ms', 'the time that it has')
await close()

await browser.close()
process.exit(0)
