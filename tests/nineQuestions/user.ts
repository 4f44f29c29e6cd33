import type { Page, Request, Route } from '@playwright/test'
import { expect, newPerson, newPhone, signInByCode, storeSession } from '../support'
import { TEXT, type Row } from './rows'

/** A short name of Chinese characters alone, which every field takes. */
export const newText = () =>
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
export function watchRequests(page: Page) {
  const running = new Set<Request>()
  let last = 0
  const begin = (request: Request) => {
    if (request.resourceType() !== 'xhr') return
    running.add(request)
    last = Date.now()
  }
  const end = (request: Request) => {
    if (running.delete(request)) last = Date.now()
  }
  page.on('request', begin)
  page.on('requestfinished', end)
  page.on('requestfailed', end)
  // What a closed page has asked for gets no answer.
  page.on('domcontentloaded', () => running.clear())
  return (held = 0) =>
    expect.poll(() => running.size <= held && Date.now() - last > 150, { intervals: [50], timeout: 5000 }).toBe(true)
}

/** Somebody who fills in the row's page and sends it, and what comes of that. */
export async function useRow(page: Page, row: Row) {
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
            element => (element.value || element.firstChild?.nodeValue)?.includes(words) && !element.closest('[inert]'),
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
        const press = element?.click({ timeout: 1000 }).then(() => true)
        if (await press?.catch(() => false)) break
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

    /** From now on nothing that the user asks for gets through before the line is free. */
    async holdAll(free: Promise<void>) {
      await page.unrouteAll()
      const isOwn = (request: Request) => request.headers().satoken === token
      await page.route(/\/sandbox\//, (route, request) => (isOwn(request) ? free.then(() => route.fallback()) : route.fallback()))
    },

    /** Signs out, and hands the phone to somebody else. Answers what goes out in their name of what the user has written. */
    async handOver(): Promise<string[]> {
      await page.goto('/#/packageSettings/pages/mysetting/mysetting')
      const leave = page.getByRole('button', { name: '退出登录' })
      // Whoever keeps several companies is asked there for one.
      await leave.last().dispatchEvent('click')
      await page.getByRole('dialog').getByRole('button', { name: '退出登录' }).click()
      const sent: string[] = []
      page.on('request', request => {
        const isOthers = ![token, undefined].includes(request.headers().satoken)
        if (isOthers && (isSending(request) || request.postData()?.includes(text))) sent.push(request.url())
      })
      await signInByCode(page, await newPerson(page))
      return sent
    },
  }
  return user
}
export type User = Awaited<ReturnType<typeof useRow>>
