import type { Page } from '@playwright/test'
import { usePhone } from './phone'
import { expect, newPerson, newPhone, signInByCode, storeSession, test } from './support'

const HOME = /#\/packageQuorvaneai\/pages\/longConversation/
const CHAT = /#\/packageChat\/pages\/chatDetail\?conversationID=C2Czhoumingyuan&/

/** Sends a notification and taps it; the sandbox refuses while it knows no phone to send it to. */
async function tapPush(page: Page, to: { phone: string } | { device: string }, payload: object) {
  const title = `通知 ${Math.random()}`
  const data = { ...to, title, text: '合作方案已经发到您的邮箱', extraMap: JSON.stringify(payload) }
  await expect(async () => {
    const answer = await page.request.post('/sandbox/control/push', { data })
    expect(await answer.json()).toMatchObject({ code: 200 })
  }).toPass()
  await page.getByRole('alert').getByText(title).click()
}

test('a tap opens the chat or page that it names over the page in front', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await page.goto('/')
  await expect(page).toHaveURL(HOME)

  await tapPush(page, { phone }, { userId: 'zhoumingyuan', name: '周明远' })
  await expect(page).toHaveURL(CHAT)

  // Another one for the page in front stands above it, with its own record.
  const target = { targetPage: 'packageChat/pages/chatDetail', userID: 'chenyu', title: '不传给页面' }
  await tapPush(page, { phone }, target)
  await expect(page).toHaveURL(/chatDetail\?userID=chenyu$/)
  await page.goBack()
  await expect(page).toHaveURL(CHAT)

  await tapPush(page, { phone }, { page: 'pages/my/my' })
  await expect(page).toHaveURL(/#\/pages\/my\/my$/)
  await tapPush(page, { phone }, { page: 'pages/my/my', id: 5 })
  await expect(page).toHaveURL(/#\/pages\/my\/my\?id=5$/)
})

test('a tap opens its page for a visitor too', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await expect(page).toHaveURL(/packageAuth\/login\/login/)
  const stored = await page.waitForFunction(() => localStorage.getItem('pushClientId'))
  const device = JSON.parse((await stored.jsonValue())!) as string
  await tapPush(page, { device }, { userId: 'zhoumingyuan' })
  await expect(page).toHaveURL(CHAT)
  // Whoever signs in there is in the chat, not elsewhere in the app.
  await page.getByRole('button', { name: '去登录' }).click()
  await signInByCode(page, await newPerson(page))
  await expect(page).toHaveURL(CHAT)
  await expect(page.getByPlaceholder('请输入聊天内容')).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL(/pages\/home\/home/)
})

test('a tap that starts the app opens its page over the entry page', async ({ page }) => {
  await storeSession(page, newPhone())
  await usePhone(page, shell => {
    shell['Aliyun-Push'] = {
      registerPush: tell => tell({ event: 'onNotificationOpened', data: { extra: 'zhoumingyuan' } }),
    }
  })
  await page.goto('/')
  await expect(page).toHaveURL(CHAT)
  await page.goBack()
  await expect(page).toHaveURL(HOME)
})
