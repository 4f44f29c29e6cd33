import type { Page, Request, Route } from '@playwright/test'
import { ROWS, TEXT, type Question, type Row } from './fiveQuestions/rows'
import { expect, newPhone, signInByCode, storeSession, test } from './support'

/**
 * What if the user goes back while something is sent, the answer is lost, the button is pressed twice, the session ends, the app
 * restarts? Whatever can be created, sent or paid for has a row in the table, and the answer is always the same: it is there
 * once, nothing typed is gone, and no page opens over the one that the user has gone to.
 */

/** Where the user goes in the end. */
const ELSEWHERE = '/#/packageSettings/pages/agreement/agreementList'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

/** A short name of Chinese characters alone, which every field takes. */
const newText = () =>
  newPhone()
    .slice(3)
    .replace(/\d/g, digit => '甲乙丙丁戊己庚辛壬癸'[Number(digit)]!)

/** How many records hold the text. */
function countRecords(data: unknown, text: string): number {
  if (!data || typeof data !== 'object') return 0
  const values = Object.values(data)
  if (values.some(value => typeof value === 'string' && value.includes(text))) return 1
  return values.reduce((sum: number, value) => sum + countRecords(value, text), 0)
}

/** Waits until nothing is on its way to the server but what the test has `held` back. */
function watchRequests(page: Page) {
  const running = new Set<Request>()
  let last = 0
  const note = (request: Request, isRunning: boolean) => {
    if (request.resourceType() !== 'xhr') return
    running[isRunning ? 'add' : 'delete'](request)
    last = Date.now()
  }
  page.on('request', request => note(request, true))
  page.on('requestfinished', request => note(request, false))
  page.on('requestfailed', request => note(request, false))
  // What a closed page has asked for gets no answer.
  page.on('domcontentloaded', () => running.clear())
  return (held = 0) =>
    expect.poll(() => running.size <= held && Date.now() - last > 150, { intervals: [50], timeout: 5000 }).toBe(true)
}

/** A line on which nothing gets through until it is free. */
function hold() {
  let free = () => {}
  const end = new Promise<void>(resolve => (free = resolve))
  return { end, free }
}

/** Somebody who fills in the row's page and sends it, and what comes of that. */
async function useRow(page: Page, row: Row) {
  const phone = newPhone()
  const { token } = await storeSession(page, phone)
  const places = { phone, ...(await row.prepare?.({ page, phone, token })) }
  const settle = watchRequests(page)
  const button = page.getByRole('button', { name: row.press, exact: true }).last()
  const fillPlaces = (address: string) => address.replace(/{(\w+)}/g, (_, name: keyof typeof places) => places[name])
  const [there, asks] = typeof row.there === 'string' ? [row.there] : row.there
  let text = ''

  /** Some paths tell what there is when they are read. */
  const isSending = (request: Request) => {
    const path = new URL(request.url()).pathname.replace('/sandbox', '')
    return path.endsWith(row.sends) && !(request.method() === 'GET' && there.startsWith(path))
  }

  const user = {
    settle,

    async count(): Promise<number> {
      const method = asks ? 'POST' : 'GET'
      const answer = await page.request.fetch(`/sandbox${fillPlaces(there)}`, { method, headers: { satoken: token }, data: asks })
      const told = await answer.json()
      return row.count ? row.count(told.data) : countRecords(told, row.words ?? text)
    },

    /** Whether the words still stand on the page in front. */
    holdsWords: () =>
      page.evaluate(
        words =>
          [...document.querySelectorAll<HTMLInputElement>('input, textarea, #app *, .van-popup *')].some(
            ({ value, firstChild, closest }, i, all) =>
              (value || firstChild?.nodeValue)?.includes(words) && !closest.call(all[i], '[inert]'),
          ),
        row.words ?? text,
      ),

    /** Opens the page and fills it in. */
    async fill() {
      text = newText()
      // Another address each time: the page opens anew.
      await page.goto(`/#/${fillPlaces(row.page)}${row.page.includes('?') ? '&' : '?'}try=${text}`)
      for (const name of row.open ?? []) await page.getByRole('button', { name }).last().click()
      for (const [name, value] of Object.entries(row.fields ?? {})) {
        const field = page.getByLabel(name, { exact: true }).or(page.getByPlaceholder(name, { exact: true }))
        await field.last().fill(value.replace(TEXT, text))
      }
      await row.fill?.(page, text)
      await user.openOffer()
    },

    /** What is paid for stands on a sheet, which closes when the user no longer waits. */
    async openOffer() {
      if (row.offer) await page.getByRole('button', { name: row.offer, exact: true }).click()
    },

    /** Presses the button, and lets this become of what it sends. */
    async send(become: (route: Route) => Promise<unknown>, press = () => button.click()) {
      let isFirst = true
      await page.unrouteAll()
      await page.route(/\/sandbox\//, (route, request) => {
        if (!isFirst || !isSending(request)) return route.fallback()
        isFirst = false
        return become(route)
      })
      await Promise.all([page.waitForRequest(isSending), press()])
    },

    sendTwice: (become: (route: Route) => Promise<unknown>) => user.send(become, () => button.dblclick()),

    async canSend(): Promise<boolean> {
      const isFree = button.click({ trial: true, timeout: 1000 }).then(() => true)
      return (await isFree.catch(() => false)) && !/loading/.test((await button.getAttribute('class')) ?? '')
    },

    /** Whoever still sees their words presses again. */
    async sendAgain(held = 0) {
      for (let tries = 0; tries < 5 && (await user.holdsWords()); tries++) {
        // The button of this very form: another page may have one of that name.
        const element = await button.elementHandle({ timeout: 200 }).catch(() => null)
        if (
          await element?.click({ timeout: 1000 }).then(
            () => true,
            () => false,
          )
        )
          break
      }
      await settle(held)
    },

    /** Goes back, and gives up waiting, but nothing that is written. */
    async goBack() {
      await page.goBack()
      const answer = page.getByRole('button', { name: /^(停止等待|继续填写)$/ })
      await answer.click({ timeout: 1000 }).catch(() => undefined)
      await user.openOffer()
    },

    signInAgain: () => signInByCode(page, phone),
  }
  return user
}
type User = Awaited<ReturnType<typeof useRow>>

const ASK: Record<Question, (user: User, page: Page, row: Row) => Promise<unknown>> = {
  async unsent(user) {
    const line = hold()
    try {
      await user.send(route => line.end.then(() => route.abort()))
      await user.goBack()
      expect(await user.holdsWords(), 'the words are there').toBe(true)
      expect(await user.canSend(), 'the button answers').toBe(true)
    } finally {
      line.free()
      await user.settle()
    }
    expect(await user.count()).toBe(0)
  },
  async session(user) {
    await user.send(route => route.fulfill({ status: 401, json: { code: 401, message: '登录已过期，请重新登录' } }))
    await user.signInAgain()
    await expect.poll(user.holdsWords, { message: 'the words are there', timeout: 3000 }).toBe(true)
    expect(await user.count()).toBe(0)
  },
  async twice(user) {
    await user.sendTwice(async route => (await route.fetch(), await route.abort()))
    await user.settle()
    expect(await user.count()).toBe(1)
  },
  async lost(user) {
    await user.sendAgain()
    expect(await user.count()).toBe(1)
  },
  async restart(user, page, row) {
    if (row.offer) {
      // Whoever has seen that it is paid may buy the same again.
      const server = hold()
      await user.fill()
      await user.send(route => route.fetch().then(server.free))
      await server.end
    }
    const before = await user.count()
    await page.reload()
    if (row.offer) {
      await user.fill()
      await user.sendAgain()
    }
    await user.settle()
    expect(await user.count()).toBe(before)
  },
  async late(user, page) {
    const line = hold()
    await user.send(async route => {
      const response = await route.fetch()
      await line.end
      await route.fulfill({ response })
    })
    await user.goBack()
    await user.sendAgain(1)
    await page.goto(ELSEWHERE)
    line.free()
    await user.settle()
    expect(await user.count()).toBe(1)
    expect(page.url()).toContain(ELSEWHERE)
  },
}

/**
 * The later questions of a round go on from the ones before. Whoever has had no answer may be asked before they send something again,
 * so the first stands alone.
 */
const ROUNDS: Question[][] = [['unsent'], ['session', 'twice', 'lost', 'restart'], ['late']]

for (const row of ROWS)
  for (const round of ROUNDS)
    test(`${row.what}: ${round.join(', ')}`, async ({ page }) => {
      page.setDefaultTimeout(5000)
      // A busy machine may need longer for a whole page.
      page.setDefaultNavigationTimeout(30_000)
      const user = await useRow(page, row)
      const failed: string[] = []
      let isFilled = false
      for (const question of round) {
        if (!isFilled && !['lost', 'restart'].includes(question)) await user.fill()
        isFilled = question === 'session'
        await ASK[question](user, page, row).catch((error: Error) => {
          isFilled = false
          failed.push(`${question}: ${error.message}`)
        })
      }
      expect(failed).toEqual([])
    })
