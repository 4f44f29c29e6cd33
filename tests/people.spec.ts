import type { Page } from '@playwright/test'
import { actAs, breakNext, expect, newPhone, signInByCode, storeSession, test } from './support'

/** A quick finger from the middle of the card to one side. */
async function flick(page: Page, side: -1 | 1) {
  // Whatever covered it has to be gone.
  await page.getByRole('article').last().click({ trial: true })
  const touch = await page.context().newCDPSession(page)
  const begin = Date.now() / 1000
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', far = 0) =>
    touch.send('Input.dispatchTouchEvent', {
      type,
      timestamp: begin + far / 1000,
      touchPoints: type === 'touchEnd' ? [] : [{ x: 195 + side * far, y: 460 }],
    })
  await send('touchStart')
  for (const far of [30, 60, 90, 120]) await send('touchMove', far)
  await send('touchEnd', 130)
}

test('people are flicked through: left asks for friendship, right goes on, and without a next one the card comes back', async ({
  page,
}) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto('/#/pages/benefactor/benefactor')
  const card = page.getByRole('article').last()
  const name = () => card.getByRole('heading').first().textContent()
  await expect(card).toBeVisible()
  const first = await name()

  await card.getByRole('button', { name: '查看全部标签' }).click()
  await expect(page.getByRole('heading', { name: '基本信息' })).toBeInViewport()
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()

  await page.getByRole('button', { name: '打招呼' }).click()
  // The distance that its neighbours on the page keep does not lift it from the edge.
  await expect.poll(() => page.getByRole('dialog').evaluate(sheet => innerHeight - sheet.getBoundingClientRect().bottom)).toBe(0)
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()

  await flick(page, -1)
  await expect(page.getByText('好友申请已发送')).toBeVisible()
  await expect.poll(name).not.toBe(first)
  const second = await name()

  await expect(page.locator('article')).toHaveCount(2)
  await breakNext(page, { path: '/social/profile/card', accountId, status: 500, times: 2 })
  await flick(page, 1)
  await expect.poll(name).not.toBe(second)
  const third = await name()
  await flick(page, 1)
  await expect(page.getByText('网络错误，请稍后再试')).toBeVisible()
  await expect(card).toBeInViewport()
  expect(await name()).toBe(third)
  await flick(page, 1)
  await expect.poll(name).not.toBe(third)
})

test('whoever accepts the request of the person on the card finds a friend there', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const shown = page.waitForResponse('**/social/profile/card?*')
  await page.goto('/#/pages/benefactor/benefactor')
  const { data } = await (await shown).json()
  await actAs(page, data.userName, 'addFriend', { userID: phone, wording: '你好，希望能加你为好友' })
  await page.getByRole('button', { name: '好友申请' }).click()
  await page.getByRole('button', { name: '同意' }).click()
  await expect(page.getByText('已通过')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByRole('button', { name: '已是好友' })).toBeVisible()
})

test('a greeting goes to the one for whom it was begun, whoever comes meanwhile and though the session ends', async ({
  page,
}) => {
  const phone = newPhone()
  const { accountId } = await storeSession(page, phone)
  const sent: string[] = []
  page.on('request', request => {
    if (request.url().endsWith('/im/friend/requests')) sent.push(request.postDataJSON().message)
  })
  await page.goto('/#/pages/benefactor/benefactor')
  await expect(page.locator('article')).toHaveCount(2)
  const name = () => page.getByRole('article').last().getByRole('heading').first().textContent()
  const first = await name()
  await breakNext(page, { path: '/social/profile/card', accountId, status: 500 })
  await flick(page, 1)
  await expect.poll(name).not.toBe(first)
  const second = (await name())!

  // The next one is late.
  await breakNext(page, { path: '/social/profile/card', accountId, delay: 1500 })
  await flick(page, 1)
  await page.getByRole('button', { name: '打招呼' }).click()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('textbox').fill('上次展会聊过铜箔')
  await expect.poll(name).not.toBe(second)
  await expect(sheet.getByText(second)).toBeVisible()

  await breakNext(page, { path: '/im/friend/requests', accountId, status: 401 })
  await sheet.getByRole('button', { name: '发送申请' }).click()
  await signInByCode(page, phone)
  await expect(sheet.getByRole('textbox')).toHaveValue('上次展会聊过铜箔')
  await sheet.getByRole('button', { name: '发送申请' }).click()
  await expect(page.getByText('好友申请已发送')).toBeVisible()
  expect(sent).toEqual(['上次展会聊过铜箔', '上次展会聊过铜箔'])
})

test('whoever is not signed in reads who helps, and is asked to sign in for the rest', async ({ page }) => {
  await page.goto('/#/packageAuth/register/register')
  await page.goto('/#/pages/benefactor/benefactor')
  await expect(page.getByText('请先登录')).toBeVisible()
  await page.getByRole('tab', { name: '互助' }).click()
  await expect(page.getByText('免费提供展位搭建建议')).toBeVisible()
  await expect(page.getByRole('button', { name: '去登录' })).toBeVisible()
})
