import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Locator, Page } from '@playwright/test'
import { build, preview, type PreviewServer } from 'vite'
import { expect, newPhone, SMS_CODE, storeSession, test, withMicrophone } from './support'

/** In hertz; low enough to pass for a voice. */
const PITCH = 220

/** What the microphone hears: a tone that swells, as a steady one would be taken for noise. */
function recording(): string {
  const rate = 48_000
  const sound = Int16Array.from({ length: rate * 2 }, (_, i) => {
    const time = i / rate
    return 20_000 * Math.sin(2 * Math.PI * 3 * time) ** 2 * Math.sin(2 * Math.PI * PITCH * time)
  })
  const header = Buffer.alloc(44)
  header.write('RIFF')
  header.writeUInt32LE(36 + sound.byteLength, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(rate, 24)
  header.writeUInt32LE(rate * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(sound.byteLength, 40)
  const file = join(mkdtempSync(join(tmpdir(), 'voice-')), 'voice.wav')
  writeFileSync(file, Buffer.concat([header, Buffer.from(sound.buffer)]))
  return file
}

test.use(withMicrophone(`--use-file-for-fake-audio-capture=${recording()}`))

/** The service gives its last words of a recording only once the answer is called. */
async function holdLastWords(page: Page): Promise<() => void> {
  let finish = () => {}
  await page.routeWebSocket('**/ws/speech', socket => {
    const server = socket.connectToServer()
    socket.onMessage(message => {
      if (String(message).includes('asr.finish')) finish = () => server.send(message)
      else server.send(message)
    })
  })
  return () => finish()
}

// The page is built once for all of them.
test.describe.configure({ mode: 'default' })
const input = 'tests/composer/index.html'
const outDir = '.cache/composer'
let server: PreviewServer

test.beforeAll(async () => {
  await build({ logLevel: 'error', build: { outDir, copyPublicDir: false, rolldownOptions: { input } } })
  server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1' } })
})
test.afterAll(() => server.close())

async function open(page: Page, settings: object = {}) {
  const address = new URL(input, server.resolvedUrls!.local[0])
  address.hash = JSON.stringify(settings)
  // Speech is recognised for signed-in users.
  const login = new URL('/sandbox/client/account/auth/login', address).href
  const { satoken } = await (await page.request.post(login, { data: { phone: newPhone(), code: SMS_CODE } })).json()
  await page.addInitScript(token => localStorage.setItem('authToken', JSON.stringify(token)), satoken)
  await page.goto(address.href)
  return {
    field: page.getByRole('textbox').first(),
    button: (name: string) => page.getByRole('button', { name, exact: true }),
    events: page.locator('output'),
    messages: page.locator('main > * > *'),
  }
}

/** A finger on the middle of an element; `slide` is in pixels from there. */
async function hold(page: Page, element: Locator) {
  const { x, y, width, height } = (await element.boundingBox())!
  const touch = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', { right = 0, down = 0 } = {}) =>
    touch.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: x + width / 2 + right, y: y + height / 2 + down }],
    })
  await send('touchStart')
  return { slide: (way: { right: number; down: number }) => send('touchMove', way), release: () => send('touchEnd') }
}

test('writes, sends, stops, and sends in place of a running answer', async ({ page }) => {
  const { field, button, events, messages } = await open(page)
  await expect(button('发送')).toBeHidden()
  await field.fill('你好')
  await button('发送').dblclick()
  await expect(messages.last()).toHaveText('你好')
  await expect(field).toHaveValue('')

  await expect(button('停止')).toBeVisible()
  await field.fill('换个问题')
  await button('发送').click()
  await expect(events).toHaveText('send,stop-and-send')
  await button('停止').click()
  await expect(button('停止')).toBeHidden()
})

test('grows with its text, and takes a long one to the whole screen', async ({ page }) => {
  const { field, button, messages } = await open(page, { showQuanpingIcon: true })
  const height = async () => (await field.boundingBox())!.height
  const heights = [await height()]
  for (const lines of [2, 4, 9]) {
    await field.fill(Array.from({ length: lines }, (_, i) => `第 ${i} 行`).join('\n'))
    await expect(button('全屏编辑')).toBeVisible({ visible: lines > 4 })
    heights.push(await height())
  }
  expect(heights).toEqual([24, 48, 96, 96])
  expect(await field.evaluate(({ scrollTop, scrollHeight, clientHeight }) => scrollHeight - clientHeight - scrollTop)).toBe(0)

  await button('全屏编辑').tap()
  const editor = page.getByRole('dialog')
  await expect(editor.getByRole('textbox')).toBeFocused()
  await editor.getByRole('textbox').fill('改写后的长文')
  await editor.getByRole('button', { name: '发送' }).tap()
  await expect(editor).toBeHidden()
  await expect(messages.last()).toHaveText('改写后的长文')
})

test('says when a pasted text is too long for the field', async ({ page }) => {
  const { field } = await open(page)
  await field.fill('甲'.repeat(9999))
  await field.press('Control+a')
  await field.press('Control+c')
  await field.press('Control+v')
  await expect(page.getByText('最多 10000 字')).toBeHidden()
  await field.press('Control+v')
  await expect(page.getByText('最多 10000 字')).toBeVisible()
  await expect(field).toHaveValue('甲'.repeat(10_000))
})

test('a mode button is heard once and leaves the keyboard open', async ({ page }) => {
  const { field, button } = await open(page, { hasModes: true })
  await field.tap()
  await button('深度思考').tap()
  await expect(button('深度思考')).toHaveAttribute('aria-pressed', 'true')
  await expect(field).toBeFocused()
})

test('the menu takes the place of the keyboard, and opens for no second tap of sending', async ({ page }) => {
  const { field, button, events } = await open(page, { showPlusIcon: true, hasMenu: true, canStopGeneration: false })
  await field.fill('你好')
  await button('发送').dblclick()
  await expect(button('更多功能')).toHaveAttribute('aria-expanded', 'false')
  await field.tap()
  await button('更多功能').tap()
  await expect(field).not.toBeFocused()
  await button('相册').tap()
  await expect(button('相册')).toBeHidden()
  await expect(events).toHaveText('send,album')
})

test('tells of every try while it is locked, and still changes to speaking', async ({ page }) => {
  const { field, button, events } = await open(page, { inputRowDisabled: true, keepVoiceToggleWithText: true, text: '稍等' })
  await field.tap({ force: true })
  await button('发送').tap()
  await button('说话').tap()
  await button('按住说话').tap()
  await expect(events).toHaveText('blocked,blocked,blocked')
})

test('what locks the written text can be stopped', async ({ page }) => {
  const { button } = await open(page, { inputRowDisabled: true, canStopGeneration: true, text: '稍等' })
  await expect(button('停止')).toBeVisible()
  await expect(button('发送')).toBeHidden()
})

test.describe('with the keyboard open', () => {
  const isAbove = async (element: Locator, height: number) => {
    const box = (await element.boundingBox())!
    return box.y >= 0 && box.y + box.height <= height
  }

  test('the window shrinks: the end of the talk and the field stay in sight', async ({ page }) => {
    const { field, messages } = await open(page)
    await page.locator('main').evaluate(list => (list.scrollTop = list.scrollHeight))
    await field.tap()
    await page.setViewportSize({ width: 360, height: 400 })
    await expect.poll(() => isAbove(messages.last(), 300)).toBe(true)
    expect(await isAbove(field, 400)).toBe(true)

    // Some phones leave the cursor in the field when the keyboard closes.
    await page.setViewportSize({ width: 360, height: 844 })
    await expect(field).not.toBeFocused()
    await expect.poll(() => isAbove(messages.last(), 844)).toBe(true)
  })

  test('the keyboard covers the window: the app ends above it, popups too', async ({ page }) => {
    const { field, button } = await open(page, { showQuanpingIcon: true })
    await field.fill('一\n二\n三\n四\n五')
    await page.evaluate(() => {
      Object.defineProperty(visualViewport, 'height', { value: 500 })
      visualViewport!.dispatchEvent(new Event('resize'))
    })
    await expect.poll(() => isAbove(button('发送'), 500)).toBe(true)
    await button('全屏编辑').tap()
    await expect.poll(() => isAbove(page.getByRole('dialog'), 500)).toBe(true)
  })
})

test.describe('speaking', () => {
  /** A busy machine takes its time to start the microphone. */
  const heard = expect.configure({ timeout: 20_000 })

  const speak = async (page: Page, settings: object = {}) => {
    const mount = await open(page, settings)
    await mount.button('说话').tap()
    return { ...mount, finger: await hold(page, mount.button('按住说话')) }
  }

  test('what was said is sent once, also when the line is slower than the speaker', async ({ page }) => {
    let isOpen = false
    await page.routeWebSocket('**/ws/speech', async socket => {
      await page.waitForTimeout(4000)
      isOpen = true
      socket.connectToServer()
    })
    const { finger, events, messages, field, button } = await speak(page, { text: '草稿', keepVoiceToggleWithText: true })
    await page.waitForTimeout(3000)
    expect(isOpen).toBe(false)
    await finger.release()
    await heard(messages.last()).toHaveText(/^帮我.*。$/)
    await page.waitForTimeout(500)
    await expect(events).toHaveText('voice-send')
    await expect(field).toBeHidden()
    // What was being written is not lost over it.
    await button('打字').tap()
    await expect(field).toHaveValue('草稿')
  })

  /** The connection ends with the first message like this. */
  const endSpeechWith = (page: Page, last: RegExp, code: number) =>
    page.routeWebSocket('**/ws/speech', socket => {
      const server = socket.connectToServer()
      const pass = (to: typeof socket) => (message: string | Buffer) => {
        to.send(message)
        if (last.test(String(message))) void socket.close({ code })
      }
      socket.onMessage(pass(server))
      server.onMessage(pass(socket))
    })

  test('a half sentence is not sent when recognition breaks off, but stands behind the draft', async ({ page }) => {
    await endSpeechWith(page, /asr\.partial.*帮我/, 1011)
    const { finger, field, messages } = await speak(page, { text: '草稿', keepVoiceToggleWithText: true })
    await heard(page.getByText('识别连接异常')).toBeVisible()
    // The finger still holds the button, which would hear no more.
    await expect(field).toHaveValue('草稿 帮我')
    await finger.release()
    await expect(messages.last()).toHaveText('第 12 条')
  })

  for (const [what, leave] of [
    ['said in one talk is not sent in another', '另一个对话'],
    ['understood so far stays when the user goes over to writing', '打字'],
  ] as const)
    test(`what was ${what}`, async ({ page }) => {
      const finish = await holdLastWords(page)
      const partial = page
        .waitForEvent('websocket')
        .then(socket => socket.waitForEvent('framereceived', ({ payload }) => String(payload).includes('帮我')))
      const { finger, button, field, messages } = await speak(page)
      await partial
      await finger.release()
      await button(leave).click()
      finish()
      await expect(field).toHaveValue(/^帮我/)
      await expect(messages.last()).toHaveText('第 12 条')
    })

  test('what was understood is sent, also when the service ends without a final text', async ({ page }) => {
    await endSpeechWith(page, /asr\.finish/, 1000)
    const partial = page
      .waitForEvent('websocket')
      .then(socket => socket.waitForEvent('framereceived', ({ payload }) => String(payload).includes('帮我')))
    const { finger, messages } = await speak(page)
    await partial
    await finger.release()
    await expect(page.getByText('识别完成')).toBeVisible()
    await expect(messages.last()).toHaveText(/^帮我/)
  })

  test('the modes stay in sight, and there is no way to speak without a field to speak into', async ({ page }) => {
    const { button } = await open(page, { hasModes: true })
    await button('说话').tap()
    await expect(button('按住说话')).toBeVisible()
    await expect(button('深度思考')).toBeVisible()
    const { button: buttonBesideOwnField } = await open(page, { hasModes: true, hideInputRow: true, text: '写好的' })
    await page.reload()
    await expect(buttonBesideOwnField('发送')).toBeVisible()
    await expect(buttonBesideOwnField('说话')).toBeHidden()
  })

  test.describe('nothing is sent, and what was written stands there again', () => {
    for (const { after, settings, slide, word } of [
      { after: 'sliding up', settings: {}, slide: { right: 0, down: -70 }, word: '已取消发送' },
      {
        after: 'sliding to the left below',
        settings: { voiceOverlayMode: 'fullscreen' },
        slide: { right: -80, down: -120 },
        word: '已取消发送',
      },
      { after: 'a mere touch', settings: { voiceMinPressDurationMs: 60_000 }, word: '说话时间太短' },
    ])
      test(`after ${after}`, async ({ page }) => {
        const written = { text: '草稿', keepVoiceToggleWithText: true }
        const { finger, field, button, events } = await speak(page, { ...settings, ...written })
        if (slide) await finger.slide(slide)
        await finger.release()
        await button('打字').tap()
        await expect(page.getByText(word)).toBeVisible()
        await expect(field).toHaveValue('草稿')
        await expect(events).toBeEmpty()
      })
  })

  test('without the permission the way to the settings is shown', async ({ page, context }) => {
    await context.clearPermissions()
    const { finger, events } = await speak(page)
    const dialog = page.getByRole('dialog').filter({ hasText: '需要录音权限' })
    await heard(dialog).toBeVisible()
    await finger.release()
    await dialog.getByRole('button', { name: '去设置' }).tap()
    await expect(page.getByText('请前往系统设置中允许麦克风权限')).toBeVisible()
    await expect(events).toBeEmpty()
  })

  test('a recording can become text', async ({ page }) => {
    const socket = page.waitForEvent('websocket')
    const { finger, events, messages } = await speak(page, { voiceOverlayMode: 'fullscreen' })
    await finger.slide({ right: 80, down: -120 })
    await expect(page.getByText('松开 转文字')).toBeVisible()
    await (await socket).waitForEvent('framereceived', ({ payload }) => payload.includes('asr.partial'))
    await finger.release()
    await heard(events).toHaveText('voice-to-text')
    await expect(messages.last()).toHaveText(/^帮/)
  })

  test('what was understood of a recording is not sent after a back press', async ({ page }) => {
    await holdLastWords(page)
    await storeSession(page, '13800006688')
    const contactData = JSON.stringify({ userID: '13700010001', name: '周明远' })
    await page.goto(`/#/packageChat/pages/chatDetail?${new URLSearchParams({ conversationID: 'C2C13700010001', contactData })}`)
    await page.getByRole('button', { name: '说话' }).tap()
    const socket = page.waitForEvent('websocket', opened => opened.url().includes('speech'))
    const finger = await hold(page, page.getByRole('button', { name: '按住说话' }))
    await finger.slide({ right: 80, down: -120 })
    await (await socket).waitForEvent('framereceived', ({ payload }) => payload.includes('帮我'))
    await finger.release()
    await expect(page.getByText('转文字中')).toBeVisible()
    await page.goBack()
    await expect(page.locator('textarea')).toHaveValue(/^帮我/)
    await expect(page.getByRole('main').getByText('帮我')).toHaveCount(0)
  })

  test('words that come when the user has gone on open nothing over their page', async ({ page }) => {
    const finish = await holdLastWords(page)
    await storeSession(page, newPhone())
    await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
    await page.getByRole('button', { name: '说话' }).tap()
    const socket = page.waitForEvent('websocket', opened => opened.url().includes('speech'))
    const finger = await hold(page, page.getByRole('button', { name: '按住说话' }))
    await (await socket).waitForEvent('framereceived', ({ payload }) => payload.includes('帮我'))
    await finger.release()
    await page.getByRole('button', { name: '商务', exact: true }).click()
    finish()
    await page.waitForTimeout(1500)
    await expect(page).toHaveURL(/pages\/home/)
    await page.evaluate(() => (location.hash = '#/pages/aiAgentDemo/aiAgentDemo'))
    await expect(page.getByRole('textbox').first()).toHaveValue(/^帮我/)
  })

  test('the longest recording is sent as it is', async ({ page }) => {
    const { events, messages } = await speak(page, { voiceOverlayMode: 'fullscreen', voiceMaxDurationMs: 3000 })
    await expect(page.getByText('已达最长录音时间')).toBeVisible()
    await expect(events).toHaveText('voice-send')
    // Starting the microphone takes its time, and nothing is missing after that.
    const length = parseInt(await messages.last().innerText())
    expect(length).toBeGreaterThan(1500)
    expect(length).toBeLessThan(3500)
  })

  test('dictation goes on behind the text, and is sent whole', async ({ page }) => {
    const sound: Buffer[] = []
    page.on('websocket', socket => socket.on('framesent', ({ payload }) => typeof payload === 'string' || sound.push(payload)))
    const { field, button, events, messages } = await open(page, { text: '请' })
    await button('听写').tap()
    await heard(field).toHaveValue(/^请 帮我分析/)
    await button('发送').tap()
    await expect(events).toHaveText('send')
    await expect(messages.last()).toHaveText(/^请 帮我分析.*。$/)
    await expect(field).toHaveValue('')

    // What left the phone is what the microphone heard.
    const { buffer, byteOffset, byteLength } = Buffer.concat(sound)
    const samples = new Int16Array(buffer.slice(byteOffset, byteOffset + byteLength))
    const turns = [...samples.keys()].filter(i => i && samples[i]! > 0 !== samples[i - 1]! > 0)
    // A busy machine leaves gaps in what it plays.
    const halfWave = turns.map((turn, i) => turn - (turns[i - 1] ?? 0)).toSorted((a, b) => a - b)[turns.length >> 1]!
    expect(16_000 / 2 / halfWave).toBeCloseTo(PITCH, -1)
  })

  test('who types has finished dictating', async ({ page }) => {
    const { field, button } = await open(page)
    await button('听写').tap()
    await heard(field).toHaveValue(/^帮我/)
    await field.press('End')
    await field.pressSequentially('！')
    await expect(button('听写')).toHaveAttribute('aria-pressed', 'false')
    await page.waitForTimeout(1000)
    await expect(field).toHaveValue(/！$/)
  })
})
