import type { CDPSession, Page } from '@playwright/test'
import { actAs, ask, expect, newPerson, newPhone, openConversation, storeSession, swipe, test } from './support'

/** A finger comes down and leaves; `meanwhile` happens between. */
async function tap(page: Page, x: number, y: number, meanwhile: (finger: CDPSession) => Promise<void> = async () => {}) {
  const finger = await page.context().newCDPSession(page)
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
  await meanwhile(finger)
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

/** Buttons of 48 pixels below each other, and what a tap on the first one does: each that hears a tap says its word. */
const QUICK_TAPS: [what: string, buttons: string, does: string, heard: string][] = [
  ['counts on', '<button>+</button>', '', '+++'],
  ['is taken back', '<button aria-pressed="false">赞</button>', `button.textContent = '已赞'`, '赞已赞已赞'],
  ['makes room for the next', '<button>甲</button><button>乙</button><button>丙</button>', 'button.remove()', '甲'],
  ['brings a question', '<button>继续</button>', `setTimeout(() => button.before(make('暂时没有')), 20)`, '继续'],
  ['turns into another button', '<button>发送</button>', `button.textContent = '停止'`, '发送'],
  ['leads to the next step', '<p data-about="1"><button>下一步</button></p>', `button.parentNode.dataset.about = 2`, '下一步'],
]

/** From then on time passes only with `page.clock`, however busy the machine is. */
async function showButtons(page: Page, buttons: string, does = '') {
  await page.clock.install()
  await page.goto('/')
  await page.evaluate(
    ([buttons, does]) => {
      const box = document.createElement('section')
      box.innerHTML = `${buttons}<output style="position: absolute; bottom: 0"></output>
        <style>section { position: fixed; inset: 0; z-index: 99999; background: white }
        section button { display: block; height: 48px; width: 100% }</style>`
      document.body.append(box)
      const make = (text: string) => Object.assign(document.createElement('button'), { textContent: text })
      let taps = 0
      box.addEventListener('click', ({ target }) => {
        if (!(target instanceof HTMLButtonElement)) return
        box.querySelector('output')!.append(target.textContent)
        if (!taps++) new Function('button', 'make', does!)(target, make)
      })
    },
    [buttons, does],
  )
  await page.clock.pauseAt(Date.now() + 60_000)
  return page.locator('section > output')
}

for (const [what, buttons, does, heard] of QUICK_TAPS)
  test(`of three quick taps on what ${what}, those count that were meant`, async ({ page }) => {
    const output = await showButtons(page, buttons, does)
    for (let i = 0; i < 3; i++) {
      await tap(page, 100, 24)
      await page.clock.runFor(70)
    }
    await expect(output).toHaveText(heard)
    await page.clock.runFor(500)
    await tap(page, 100, 24)
    await expect(output).not.toHaveText(heard)
  })

test('a second tap that came too soon presses nothing, however long the finger stays', async ({ page }) => {
  const output = await showButtons(page, '<button>甲</button><button>乙</button>', 'button.remove()')
  await tap(page, 100, 24)
  await page.clock.runFor(250)
  await tap(page, 100, 24, () => page.clock.runFor(350))
  await page.clock.runFor(100)
  await expect(output).toHaveText('甲')
})

test('a swipe begins where something has just been tapped', async ({ page }) => {
  const list = `<div role="list" style="height: 400px; overflow-y: auto"><button>甲</button><p style="height: 2000px"></p></div>`
  await showButtons(page, list, `button.replaceWith(make('乙'))`)
  await tap(page, 100, 24)
  await page.clock.runFor(60)
  await tap(page, 100, 24, async finger => {
    for (let y = 20; y > 0; y -= 2)
      await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: 100, y }] })
  })
  await expect.poll(() => page.locator('section > [role=list]').evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(0)
})

test('photos are flicked on as soon as they open', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageDetails/details/supplyDetail?id=5012')
  const photo = page.getByRole('button', { name: '查看大图' }).last()
  await photo.scrollIntoViewIfNeeded()
  const { x, y, width, height } = (await photo.boundingBox())!
  const [right, middle] = [(x + width * 0.8) / 390, (y + height / 2) / 844]
  await tap(page, right * 390, middle * 844)
  await page.locator('.van-image-preview img').first().waitFor()
  await swipe(page, [right, middle], [right - 0.4, middle])
  await expect(page.locator('.van-image-preview__index')).toHaveText('2 / 2')
})

test('whoever scrolls a list goes on tapping at the same place', async ({ page }) => {
  const rows = [...'甲乙丙丁戊己庚辛'].map(name => `<button>${name}</button>`).join('')
  const output = await showButtons(page, `<div style="height: 240px; overflow-y: auto">${rows}</div>`)
  await tap(page, 100, 24)
  await tap(page, 100, 200, async finger => {
    for (let y = 200; y > 100; y -= 5)
      await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: 100, y }] })
    // Else the list rolls on, and the browser takes the next tap for the wish to stop it.
    await page.waitForTimeout(200)
  })
  await tap(page, 100, 24)
  await expect(output).toHaveText(/^甲[^甲]$/)
})

test('a tap counts for nothing that moves under the finger, and the keys wait for nothing', async ({ page }) => {
  const output = await showButtons(page, '<button>甲</button><button>乙</button>')
  const removeFirst = () => page.evaluate(() => document.querySelector('section > button')!.remove())
  await tap(page, 100, 24, removeFirst)
  await page.locator('section > button').press('Enter')
  await expect(output).toHaveText('乙')
})

async function signInWithFriend(page: Page) {
  const phone = newPhone()
  await storeSession(page, phone)
  const friend = await newPerson(page)
  await actAs(page, friend, 'addFriend', { userID: phone })
  await actAs(page, phone, 'handleFriendApplication', { userID: friend, action: 'SNS_APPLICATION_AGREE_AND_ADD' })
  return { phone, friend }
}

/** Where people write, what they press, and where the text shows up. */
const WRITING: [what: string, address: string, open: string, press: string, seen: string][] = [
  ['a remark', '/#/packageChat/pages/friendDetail?userId=', '设置备注', '保存备注', 'heading'],
  ['a first message', '/#/packageChat/pages/chatDetail?userID=', '', '发送', 'article'],
  ['a comment', '/#/packageDetails/details/biddingDetail?id=5007&', '说说你的想法', '发消息', 'article'],
]
for (const [what, address, open, press, seen] of WRITING)
  test(`${what} holds what the keyboard is still putting together`, async ({ page }) => {
    const { phone, friend } = await signInWithFriend(page)
    await page.goto(address + friend)
    if (open) await page.getByRole('button', { name: open }).tap()
    const field = page.getByRole('textbox').last()
    await field.tap()
    const keyboard = await page.context().newCDPSession(page)
    const text = `王总${phone}`
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    await page.getByRole('button', { name: press, exact: true }).tap()
    await expect(page.getByRole(seen as 'article').filter({ hasText: text })).toBeVisible()
  })

test('short messages go out one by one, however quickly they follow each other', async ({ page }) => {
  const { friend } = await signInWithFriend(page)
  await page.goto(`/#/packageChat/pages/chatDetail?userID=${friend}`)
  await page.getByRole('textbox').last().tap()
  const texts = ['好', '在', '来']
  for (const text of texts) {
    await page.keyboard.insertText(text)
    await page.waitForTimeout(100)
    const { x, y } = (await page.getByRole('button', { name: '发送', exact: true }).boundingBox())!
    await tap(page, x + 22, y + 22)
    await page.waitForTimeout(100)
  }
  for (const text of texts) await expect(page.getByRole('article').getByText(text, { exact: true })).toBeVisible()
})

test('whoever scrolls in the middle of a word writes on', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/updataName')
  const field = page.getByRole('textbox')
  await field.fill('我们公司的人')
  const keyboard = await page.context().newCDPSession(page)
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await field.evaluate((input: HTMLInputElement) => input.setSelectionRange(2, 2))
  await compose('nihao')
  await tap(page, 200, 500, async finger => {
    for (let y = 500; y > 450; y -= 5)
      await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: 200, y }] })
  })
  await compose('nihaoa')
  await keyboard.send('Input.insertText', { text: '你好' })
  await expect(field).toHaveValue('我们你好公司的人')
})

test('no company is searched for by the letters of a word that is still being put together', async ({ page }) => {
  await storeSession(page, newPhone())
  const asked: (string | null)[] = []
  page.on('request', request => {
    const { pathname, searchParams } = new URL(request.url())
    if (pathname.endsWith('/join/search')) asked.push(searchParams.get('keyword'))
  })
  await page.goto('/#/packageSettings/pages/joinEnterprise/joinEnterprise')
  await page.getByRole('textbox').tap()
  const keyboard = await page.context().newCDPSession(page)
  await keyboard.send('Input.imeSetComposition', { text: 'ronghe', selectionStart: 6, selectionEnd: 6 })
  await page.waitForTimeout(600)
  await keyboard.send('Input.insertText', { text: '融合' })
  await expect.poll(() => asked).toEqual(['融合'])
})

test('the next person is read from the beginning', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/benefactor/benefactor')
  const name = page.getByRole('article').last().getByRole('heading').first()
  const first = (await name.textContent())!
  await page.getByRole('main').last().hover()
  await page.mouse.wheel(0, 500)
  await expect(name).not.toBeInViewport()
  await page.getByRole('button', { name: '换一换' }).tap()
  await expect(name).not.toHaveText(first)
  await expect(name).toBeInViewport()
})

test('each tap goes on to the next person, however steadily they follow each other', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/benefactor/benefactor')
  const next = page.getByRole('button', { name: '换一换' })
  const name = page.getByRole('article').last().getByRole('heading').first()
  const { x, y } = (await next.boundingBox())!
  const seen = new Set<string | null>()
  for (let i = 0; i < 8; i++) {
    seen.add(await name.textContent())
    await tap(page, x + 20, y + 20)
    await page.waitForTimeout(500)
  }
  expect(seen.size).toBe(8)
})

test('a date counts as the wheel shows it, also for whoever does not wait until it stands still', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageBenefactor/benefactor/resourceRightsApply/resourceRightsApply')
  await page.getByText('请选择日期').click()
  const choose = page.getByRole('button', { name: '确定' })
  await choose.click({ trial: true })
  const { x, y, width, height } = (await page.getByRole('listbox').first().locator('..').boundingBox())!
  const [left, middle] = [(x + width / 2) / 390, (y + height / 2) / 844]
  await swipe(page, [left, middle], [left, middle - 0.08])
  await choose.tap()
  await expect(choose).toBeHidden()
  await expect(page.getByText(/^20\d\d-\d\d-\d\d$/)).toBeVisible()
  await expect(page.getByText(`${new Date().getFullYear()}-`)).toBeHidden()
})

test('whoever pulls an answer down while it is written reads on undisturbed, and follows it again from its end', async ({
  page,
}) => {
  const { phone } = await openConversation(page)
  await page.request.post('/sandbox/control/agent/pace', { data: { phone, pieceMs: 30 } })
  await ask(page, '复述：' + '长长的回答。'.repeat(600))
  const main = page.getByRole('main')
  const left = () => main.evaluate(({ scrollHeight, scrollTop, clientHeight }) => scrollHeight - scrollTop - clientHeight)
  await expect.poll(() => main.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(200)
  const pull = (far: number) =>
    tap(page, 200, 400, async finger => {
      for (let part = 1; part <= 20; part++) {
        await finger.send('Input.dispatchTouchEvent', {
          type: 'touchMove',
          touchPoints: [{ x: 200, y: 400 + (far * part) / 20 }],
        })
        await page.waitForTimeout(20)
      }
    })
  await pull(100)
  await expect.poll(left).toBeGreaterThan(200)
  for (let i = 0; i < 3; i++) await pull(-350)
  await page.waitForTimeout(500)
  expect(await left()).toBeLessThan(50)
})
