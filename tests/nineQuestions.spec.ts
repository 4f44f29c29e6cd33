import type { Page, Request } from '@playwright/test'
import { RECORDS, type Kept } from './nineQuestions/records'
import { ROWS, type Question, type Row } from './nineQuestions/rows'
import { newText, useRow, type User } from './nineQuestions/user'
import { api, chooseIdentity, composer, expect, newDemoPhone, newPhone, reopen, storeSession, test } from './support'

/**
 * What if the user goes back while something is sent, the answer is lost, the button is pressed twice, the session ends, the app
 * restarts, somebody else signs in? Whatever can be created, sent or paid for has a row in the first table, and the answer is always
 * the same: it is there once, nothing typed is gone, nothing of it goes out or is shown for the next user, and no page opens over the
 * one that the user has gone to.
 *
 * What if another phone has changed it, it cannot be read again, another company is in use? Whatever users change has a row in the
 * second table: what was saved stays, on whichever phone, and stands with the company that it was written for.
 */

/** Where the user goes in the end. */
const ELSEWHERE = '/#/packageSettings/pages/agreement/agreementList'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

/** A line on which nothing gets through until it is free. */
function hold() {
  let free = () => {}
  const end = new Promise<void>(resolve => (free = resolve))
  return { end, free }
}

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
      // Whoever has had the time to read that it is paid may buy the same again.
      await page.waitForTimeout(1000)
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
  async other(user, page) {
    const line = hold()
    await user.send(route => route.abort())
    await user.settle()
    await user.holdAll(line.end)
    await user.sendAgain(Infinity)
    await user.goBack()
    const sent = await user.handOver()
    await composer(page).waitFor()
    line.free()
    await user.settle()
    expect(sent).toEqual([])
    expect(await user.holdsWords(), 'the next user reads the words').toBe(false)
  },
}

/**
 * The later questions of a round go on from the ones before. Whoever has had no answer may be asked before they send something again,
 * so the first stands alone.
 */
const ROUNDS: Question[][] = [['unsent'], ['session', 'twice', 'lost', 'restart'], ['late'], ['other']]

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

/** Somebody with a record that they can change on their phones. */
async function keep(page: Page, record: Kept) {
  page.setDefaultTimeout(5000)
  const phone = record.isCompanys ? newDemoPhone() : newPhone()
  const { token } = await storeSession(page, phone)
  const [, own, other] = await api(page, token, '/client/account/identity/list')
  if (record.isCompanys) await chooseIdentity(page, token, own)
  const places = { phone, ...(await record.prepare?.({ page, phone, token })) }
  const fillPlaces = (address: string) => address.replace(/{(\w+)}/g, (_, name: keyof typeof places) => places[name])
  const holds = async (text: string) => !!JSON.stringify(await api(page, token, fillPlaces(record.there)))?.includes(text)
  return {
    phone,
    holds,
    /** Until it is saved. */
    held: (text: string) => expect.poll(() => holds(text)).toBe(true),
    open(on = page) {
      const address = fillPlaces(record.page)
      return reopen(on, `/${address}`)
    },
    save: (on = page) => on.getByRole('button', { name: record.press, exact: true }).last().click(),
    actForOther: () => chooseIdentity(page, token, other),
  }
}

for (const record of RECORDS)
  test(`${record.what}: elsewhere, unread${record.isCompanys ? ', company' : ''}`, async ({ page, browser }) => {
    const { phone, open, save, holds, held, actForOther } = await keep(page, record)
    const [changeOne, changeOther] = record.changes
    const [one, elsewhere, later, last] = [newText(), newText(), newText(), newText()] as const
    const reads = new Set<string>()
    const nameOf = (request: Request) => `${request.method()} ${new URL(request.url()).pathname}`
    const note = (request: Request) => reads.add(nameOf(request))
    page.on('request', note)
    await open()

    // Changed elsewhere while the page is open.
    const otherPhone = await (await browser.newContext()).newPage()
    await storeSession(otherPhone, phone)
    await open(otherPhone)
    await changeOther(otherPhone, elsewhere)
    await save(otherPhone)
    await held(elsewhere)
    page.off('request', note)
    await changeOne(page, one)
    await save()
    await held(one)
    expect(await holds(elsewhere), 'what the other phone has saved').toBe(true)

    // Saved, and not read again: only what the page has read is out of reach.
    await page.route(/\/sandbox\//, (route, request) => (reads.has(nameOf(request)) ? route.abort() : route.fallback()))
    await open()
    const changeLater = () => changeOther(page, later).then(() => save())
    page.setDefaultTimeout(1000)
    await changeLater().catch(() => undefined)
    page.setDefaultTimeout(5000)
    await page.unrouteAll()
    if (!(await holds(later))) await open().then(changeLater)
    await held(later)
    expect(await holds(one), 'what was saved before').toBe(true)

    if (!record.isCompanys) return
    // Another company comes into use while the page is open.
    await open()
    await changeOne(page, last)
    await actForOther()
    await save()
    await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
    await expect(page.getByText('没有提交')).toBeVisible()
    expect(await holds(last)).toBe(false)
    await save()
    await page.getByRole('button', { name: '切换并继续' }).click()
    await held(last)
    await actForOther()
    expect(await holds(last)).toBe(false)
  })
