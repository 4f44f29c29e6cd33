import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { expect, test } from '@playwright/test'
import { newPhone, SMS_CODE } from './support'

test('the engine of iPhones starts the app at a link, then at the conversation', async ({ request, baseURL }) => {
  test.skip(!existsSync('/usr/bin/WebKitWebDriver'), 'On Debian: apt-get install webkit2gtk-driver xvfb')
  const port = Number(new URL(baseURL!).port) + 2000
  const driver = spawn('xvfb-run', ['-a', 'WebKitWebDriver', `--port=${port}`], { detached: true, stdio: 'ignore' })
  const call = async (path: string, data: object, method = 'POST') => {
    const answer = await request.fetch(`http://127.0.0.1:${port}/session${path}`, { method, data })
    return (await answer.json()).value
  }
  let session = ''
  const run = (script: string, ...args: unknown[]) => call(`${session}/execute/sync`, { script, args })
  const show = (path: string) => call(`${session}/url`, { url: baseURL + path })
  const text = () => run('return document.body.innerText')
  try {
    await expect(async () => {
      session = `/${(await call('', { capabilities: {} })).sessionId}`
    }).toPass()
    const phone = { phone: newPhone(), code: SMS_CODE }
    const signedIn = await (await request.post('/sandbox/client/account/auth/login', { data: phone })).json()
    await show('/static/logo.png')
    await run('for (const key in arguments[0]) localStorage.setItem(key, JSON.stringify(arguments[0][key]))', {
      onboardingState: 'COMPLETED',
      authToken: signedIn.satoken,
      clientInfo: signedIn,
    })
    await show('/#/packageSettings/pages/helpCenter/helpCenter')
    await expect.poll(text).toContain('帮助中心')
    await show('/')
    await expect.poll(text).toContain('右滑到')
  } finally {
    await call(session, {}, 'DELETE').catch(() => undefined)
    process.kill(-driver.pid!)
  }
})
