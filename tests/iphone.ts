import { spawn } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { expect, test, type APIRequestContext } from '@playwright/test'

const AGENT =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.5 Mobile/15E148 Safari/604.1'

/** In the page: the control or text of this name that stands in front, once nothing moves any more. */
function find(name: string): Element | undefined {
  const isMoving = ({ playState, effect }: Animation) =>
    playState === 'running' && effect!.getComputedTiming().endTime !== Infinity
  if (document.getAnimations().some(isMoving)) return undefined
  const namesOf = (element: Element) => [
    element.ariaLabel,
    element.getAttribute('placeholder'),
    document.getElementById(element.getAttribute('aria-labelledby') ?? '')?.textContent,
    element.textContent,
  ]
  const named = [...document.querySelectorAll('body *')].filter(
    element =>
      namesOf(element).some(own => own?.replace(/\s/g, '') === name) &&
      element.getClientRects().length &&
      !element.closest('[inert]'),
  )
  return named.findLast(element => element.matches('button, input, textarea, [role]')) ?? named.at(-1)
}

/** In the page: what the app opens to have a file chosen gets this one. */
function choose([name, content]: [string, string]): void {
  const files = new DataTransfer()
  files.items.add(new File([Uint8Array.from(atob(content), letter => letter.charCodeAt(0))], name, { type: 'image/png' }))
  HTMLInputElement.prototype.click = function () {
    this.files = files.files
    this.dispatchEvent(new Event('change'))
  }
}

/** The engine of iPhones with the app's user before it: real presses and keys. Call `close` in the end. */
export async function openIphone(request: APIRequestContext, baseURL: string) {
  test.skip(!existsSync('/usr/bin/WebKitWebDriver'), 'On Debian: apt-get install webkit2gtk-driver xvfb')
  const port = Number(new URL(baseURL).port) + 2000 + test.info().parallelIndex
  const screen = { width: 390, height: 844 }
  const display = ['-a', '-s', `-screen 0 ${screen.width}x${screen.height}x24`]
  const driver = spawn('xvfb-run', [...display, 'WebKitWebDriver', `--port=${port}`], { detached: true, stdio: 'ignore' })
  let session = ''
  const call = async (path: string, data: object = {}, method = 'POST') => {
    const answer = await request.fetch(`http://127.0.0.1:${port}/session${path}`, { method, data })
    const { value } = await answer.json()
    if (value?.error) throw new Error(`${value.error} ${value.message}`)
    return value
  }
  const run = <T>(script: (argument: T) => unknown, argument?: T) =>
    call(`${session}/execute/sync`, { script: `return (${script})(arguments[0])`, args: [argument ?? null] })
  /** Does something with what has this name, as soon as that can be done. */
  const use = (name: string, action: string, data?: object) =>
    expect(async () => {
      const found = await run(find, name)
      expect(found, name).toBeTruthy()
      await call(`${session}/element/${Object.values(found)[0]}/${action}`, data)
    }).toPass({ timeout: 15_000 })
  const args = ['--automation', `--user-agent=${AGENT}`]
  await expect(async () => {
    const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': { args } } }
    session = `/${(await call('', { capabilities })).sessionId}`
  }).toPass()
  await call(`${session}/window/rect`, { x: 0, y: 0, ...screen })

  return {
    run,
    show: (path: string) => call(`${session}/url`, { url: baseURL + path }),
    press: (name: string) => use(name, 'click'),
    async write(name: string, text: string) {
      await use(name, 'click')
      await use(name, 'value', { text })
    },
    /** The browser's own back button. */
    goBack: () => call(`${session}/back`),
    /** How many elements the page's frame shows. */
    async countInFrame(selector: string): Promise<number> {
      const id = await run(() => document.querySelector('iframe'))
      if (!id) return 0
      await call(`${session}/frame`, { id })
      const count = await run((selector: string) => document.querySelectorAll(selector).length, selector)
      await call(`${session}/frame`, { id: null })
      return count
    },
    chooseNext: (file: string) => run(choose, [basename(file), readFileSync(file, 'base64')]),
    expectText: (text: string) => expect.poll(() => run(() => document.body.innerText), { timeout: 15_000 }).toContain(text),
    async close() {
      await call(session, {}, 'DELETE').catch(() => undefined)
      process.kill(-driver.pid!)
    },
  }
}
