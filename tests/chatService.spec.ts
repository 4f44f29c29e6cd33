import { actAs, breakNext, comeBack, expect, openConversation, test, writeAs } from './support'

const ZHOU = '13700010001'

test('a message shows up on whatever page is open, also after the line was down, and leads to the chat', async ({ page }) => {
  const { phone } = await openConversation(page)
  await expect(async () => {
    await writeAs(page, ZHOU, phone, '色板寄出了')
    await expect(page.getByText('周明远：色板寄出了').first()).toBeVisible({ timeout: 1000 })
  }).toPass()
  await page.getByRole('status').getByRole('button', { name: '关闭' }).click()

  await actAs(page, phone, 'drop')
  await writeAs(page, ZHOU, phone, '明早到')
  await page.getByText('周明远：明早到').waitFor()
  await page.getByRole('button', { name: '查看' }).click()
  await expect(page).toHaveURL(new RegExp(`chatDetail\\?conversationID=C2C${ZHOU}&`))
})

test('a group goes by its own name, not by that of whoever writes there', async ({ page }) => {
  await openConversation(page, '13800006688')
  await breakNext(page, { path: '/im/group/info', status: 500 })
  const draft = { to: '@TGS#2QV4EXPO', conversationType: 'GROUP', type: 'TIMTextElem', payload: { text: '你那边底价多少' } }
  await expect(async () => {
    await actAs(page, '13700010011', 'sendMessage', draft)
    await expect(page.getByText('叶舒窈：你那边底价多少').first()).toBeVisible({ timeout: 1000 })
  }).toPass()
  await page.getByRole('button', { name: '查看' }).click()
  await expect(page.getByRole('heading', { name: '群聊' })).toBeVisible()
  await comeBack(page)
  await expect(page.getByRole('heading', { name: '春季对接会邀请群' })).toBeVisible()
})
