import type { Page } from '@playwright/test'
import { ROWS, type Question, type Row } from './fiveQuestions/rows'
import { useRow, type User } from './fiveQuestions/user'
import { composer, expect, test } from './support'

/**
 * What if the user goes back while something is sent, the answer is lost, the button is pressed twice, the session ends, the app
 * restarts? Whatever can be created, sent or paid for has a row in the table, and the answer is always the same: it is there
 * once, nothing typed is gone, and no page opens over the one that the user has gone to.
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
