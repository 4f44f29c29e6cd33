import { expect, test as base, type Locator, type Page } from '@playwright/test'
import type { AccountIdentity } from '@/api/identity'
import config, { browserPath } from '../playwright.config'

/** Any mainland number signs in with it. */
export const SMS_CODE = '1234'

/** For `test.use`: a phone that hears something, with more switches of the browser if need be. */
export function withMicrophone(...args: string[]) {
  const { launchOptions, permissions } = config.use!
  return {
    permissions: [...permissions!, 'microphone'],
    launchOptions: {
      executablePath: browserPath,
      args: [...launchOptions!.args!, '--use-fake-device-for-media-stream', ...args],
    },
  }
}

/** The server knows some people by the end of their number; none of these ends begins with 1. */
let count = 1000
/** A phone that nobody else in this run uses. */
export const newPhone = (): string => `139${String(process.pid % 10_000).padStart(4, '0')}${++count}`

/** One more, whose owner begins with the demo account's tasks, jobs, applications, files and companies. */
export const newDemoPhone = (): string => newPhone().replace('139', '136')

const pathOf = (path: string) => `/sandbox${path}`

interface Session {
  accountId: number
  token: string
}

/** Somebody else with a phone of their own, who says nothing by themselves. */
export async function newPerson(page: Page): Promise<string> {
  const phone = newPhone()
  await page.request.post(pathOf('/client/account/auth/login'), { data: { phone, code: SMS_CODE } })
  return phone
}

/** Makes a friend for the user, and answers what they are called. */
export async function makeFriend(page: Page, phone: string): Promise<string> {
  const friend = await newPerson(page)
  await actAs(page, friend, 'addFriend', { userID: phone })
  await actAs(page, phone, 'handleFriendApplication', { userID: friend, action: 'SNS_APPLICATION_AGREE_AND_ADD' })
  return `用户${friend.slice(-4)}`
}

/** Stores a session as if the user had signed in earlier on this phone. */
export async function storeSession(page: Page, phone: string): Promise<Session> {
  const answer = await (await page.request.post(pathOf('/client/account/auth/login'), { data: { phone, code: SMS_CODE } })).json()
  await page.addInitScript(session => {
    if (window !== top || !location.protocol.startsWith('http') || sessionStorage.getItem('seeded')) return
    // Outlives the session: it begins once.
    sessionStorage.setItem('seeded', 'true')
    localStorage.setItem('onboardingState', '"COMPLETED"')
    localStorage.setItem('authToken', JSON.stringify(session.satoken))
    localStorage.setItem('clientInfo', JSON.stringify(session))
  }, answer)
  return { accountId: answer.clientAccountId, token: answer.satoken }
}

/** Has the server act for another identity, as if the user had chosen it on another phone. */
export const chooseIdentity = (page: Page, token: string, { identityType, identityId }: AccountIdentity): Promise<unknown> =>
  page.request.post(pathOf('/client/account/identity/switch'), {
    headers: { satoken: token },
    data: { identityType, identityId },
  })

/** Once per run of the app the user is shown the way from the AI to the tabs. */
export const closeConversationGuide = (page: Page): Promise<void> =>
  page.getByRole('dialog', { name: '右滑到' }).getByRole('button', { name: '关闭' }).click()

/** Opens the app's main page, where the user talks with the AI, for a phone of its own unless one is given. */
export async function openConversation(page: Page, phone = newPhone()): Promise<Session & { phone: string }> {
  const session = await storeSession(page, phone)
  await page.goto('/#/packageQuorvaneai/pages/longConversation/longConversation')
  await closeConversationGuide(page)
  return { ...session, phone }
}

export const composer = (page: Page): Locator => page.getByLabel('请输入问题，获取可信决策').first()

export async function ask(page: Page, question: string): Promise<void> {
  await composer(page).fill(question)
  await page.getByRole('button', { name: '发送' }).click()
}

/** Stops the agent's answer before its first word: it is not quicker than the user. */
export async function askAndStop(page: Page, phone: string, askAgent: () => Promise<void>) {
  const setPace = (pieceMs?: number) => page.request.post(pathOf('/control/agent/pace'), { data: { phone, pieceMs } })
  await setPace(60_000)
  await askAgent()
  await page.getByRole('button', { name: '停止', exact: true }).click()
  await setPace()
}

/**
 * The next requests whose path holds `path` go wrong in this way; see `Fault` in the sandbox. Whoever is signed in on the page
 * has the trouble alone, unless `accountId` is undefined: files are fetched without a session.
 */
export async function breakNext(
  page: Page,
  fault: { path: string; accountId?: number; status?: number; body?: unknown; delay?: number; times?: number },
) {
  const accountId = await page
    .evaluate(() => JSON.parse(localStorage.getItem('clientInfo') ?? '{}').clientAccountId)
    .catch(() => undefined)
  await page.request.post(pathOf('/control/faults'), { data: { accountId, ...fault } })
}

/** The user leaves the app for another one and returns. */
export const comeBack = (page: Page) =>
  page.evaluate(() => {
    for (const state of ['hidden', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { value: state, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })

/**
 * Somebody acts on a phone of their own: an operation of the chat service, or "drop", "kick" or "expire", which happen to
 * all phones of that person. People go by their phone number.
 */
export async function actAs(page: Page, person: string, operation: string, question?: object | string) {
  const answer = await page.request.post(pathOf('/control/chat'), { data: { as: person, operation, question } })
  expect(await answer.json()).toMatchObject({ code: 0 })
}

export const writeAs = (page: Page, person: string, to: string, text: string) =>
  actAs(page, person, 'sendMessage', { to, conversationType: 'C2C', type: 'TIMTextElem', payload: { text } })

/**
 * Opens a page with all that its address says, as the app itself has left it before a restart. A link could tell it no more than
 * an id.
 */
export async function reopen(page: Page, address: string) {
  if (page.url() === 'about:blank') await page.goto('/')
  const restart = (address: string) => {
    history.replaceState({ place: 1, address }, '', `#${address}`)
    location.reload()
  }
  await Promise.all([page.waitForEvent('load'), page.evaluate(restart, address.replace(/^\/?#/, ''))])
}

/** Ticks the consent in the form in front. */
export const agree = (page: Page) =>
  page
    .getByText('登录即代表阅读并同意')
    .last()
    .click({ position: { x: 10, y: 8 } })

export async function askForCode(page: Page, phone: string) {
  // A form may wait below the sign-in page.
  await page.getByRole('textbox', { name: '手机号' }).last().fill(phone)
  await page.getByText('获取验证码').last().click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
}

/** On the sign-in page. */
export async function signInByCode(page: Page, phone: string) {
  await agree(page)
  await askForCode(page, phone)
  await page.getByLabel('验证码', { exact: true }).last().fill(SMS_CODE)
  await page.getByRole('button', { name: '验证码登录' }).last().click()
}

/** The user picks a file in the chooser that `open` opens. */
export async function chooseFile(page: Page, open: () => Promise<void>, file: string) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()])
  await chooser.setFiles(file)
}

/** What the server answers to an account, or does for it when there is `data`. */
export const api = async (page: Page, token: string, path: string, data?: object) => {
  const answer = await page.request.fetch(pathOf(path), { method: data ? 'POST' : 'GET', headers: { satoken: token }, data })
  const told = await answer.json()
  return told.data ?? told.rows
}

/** The account has paid for this many beans. */
export async function giveBeans(page: Page, token: string, beans: number) {
  const { payOrderId: id } = await api(page, token, '/pay/wallet-recharge/create', { payPrice: beans * 100 })
  const { displayContent } = await api(page, token, '/pay/order/submit', { id, channelCode: 'wx_app' })
  await page.request.post(`/sandbox/payment-services/wechat/${JSON.parse(displayContent).prepayid}`)
}

/** What WeChat or Apple does, played by the browser. */
export const endPayment = (page: Page, ending: string) => page.getByRole('dialog').getByText(ending, { exact: true }).click()

/** Buys the beans that the open sheet offers first. */
export async function recharge(page: Page, ending = '支付成功') {
  await page.getByRole('button', { name: '充值金豆' }).click()
  await page
    .getByRole('checkbox')
    .last()
    .click({ position: { x: 10, y: 20 } })
  await page.getByRole('button', { name: /立即充值 ¥/ }).click()
  await page.getByRole('button', { name: '立即下单' }).click()
  await endPayment(page, ending)
}

/** A finger that rests on something. */
export async function hold(page: Page, target: Locator): Promise<void> {
  // Whatever covered it has to be gone.
  await target.click({ trial: true })
  const { x, y, width, height } = (await target.boundingBox())!
  const finger = await page.context().newCDPSession(page)
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }]
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  await page.waitForTimeout(700)
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

/** A finger that moves across the screen; places are parts of its width and height. */
export async function swipe(
  page: Page,
  from: [number, number],
  to: [number, number],
  end: 'touchEnd' | 'touchCancel' = 'touchEnd',
) {
  const { width, height } = page.viewportSize()!
  const touch = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | typeof end, part?: number) =>
    touch.send('Input.dispatchTouchEvent', {
      type,
      touchPoints:
        part === undefined
          ? []
          : [{ x: width * (from[0] + (to[0] - from[0]) * part), y: height * (from[1] + (to[1] - from[1]) * part) }],
    })
  await send('touchStart', 0)
  for (let step = 1; step <= 8; step++) await send('touchMove', step / 8)
  await send(end)
}

/** Every flow fails when the page threw an error that nobody caught, or wrote one: so Vue tells of a view that broke. */
export const test = base.extend<{ noErrors: void }>({
  noErrors: [
    async ({ page }, use) => {
      const errors: string[] = []
      // A socket that a test plays complains when the page goes.
      const take = (error: string) => error.includes('WebSocket is already') || errors.push(error)
      page.on('pageerror', error => take(String(error)))
      // What the browser itself writes there, of requests that failed, comes without arguments.
      page.on('console', message => message.type() === 'error' && message.args().length && take(message.text()))
      await use()
      expect(errors).toEqual([])
    },
    { auto: true },
  ],
})

export { expect }
