import { expect, test, type Page } from '@playwright/test'
import { ask, breakNext, closeConversationGuide, openConversation } from './support'

test('an answer is read aloud, liked, exported and shared with its question', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const spoken = page.waitForRequest(/voice\/tts/)
  const { accountId, phone } = await openConversation(page)
  await ask(page, '储能市场还有机会吗')
  const text: string = (await spoken).postDataJSON().text
  expect(text).toMatch(/^结论\n/)
  expect(text).not.toMatch(/[#*|]{2}/)

  const reading = page.getByRole('button', { name: '朗读', exact: true })
  await expect(reading).toHaveAttribute('aria-pressed', 'true')
  await reading.click()
  await expect(reading).toHaveAttribute('aria-pressed', 'false')

  await breakNext(page, { path: '/voice/tts', accountId, body: { code: 500, msg: '合成失败' } })
  const wholeFile = page.waitForRequest(request => request.postData()?.includes('"lame"') ?? false)
  await reading.click()
  await wholeFile

  const like = page.getByRole('button', { name: '点赞' })
  await like.click()
  await expect(like).toHaveAttribute('aria-pressed', 'true')

  await page.getByRole('button', { name: '导出文件' }).click()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '导出', exact: true }).click()
  expect((await download).suggestedFilename()).toMatch(/\.docx$/)

  await page.getByRole('button', { name: '分享', exact: true }).click()
  await expect(page.getByText('已选择 1 条对话')).toBeVisible()
  await page.getByText('储能市场还有机会吗', { exact: true }).click({ force: true })
  const sharing = page.waitForRequest(/share\/chat/)
  await page.getByRole('button', { name: '分享链接' }).click()
  const { messages } = (await sharing).postDataJSON()
  expect(messages.map(({ role }: { role: string }) => role)).toEqual(['user', 'assistant'])
  await expect(page.getByText('链接已复制')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('已选择')).toBeHidden()

  const memoryId = await page.evaluate(() => JSON.parse(localStorage.getItem('currentMemoryId')!))
  const pictures = ['https://a.cn/1.png', 'https://a.cn/2.png']
  await page.request.post('/sandbox/control/agent/push', { data: { phone, memoryId, type: 50, data: pictures } })
  await expect(page.getByRole('button', { name: '分享', exact: true })).toHaveCount(2)
  await page.getByRole('button', { name: '分享', exact: true }).last().click()
  const sharingPictures = page.waitForRequest(/share\/chat/)
  await page.getByRole('button', { name: '分享链接' }).click()
  const shared = (await sharingPictures).postDataJSON().messages
  expect(shared.map(({ fileUrl }: { fileUrl: string }) => fileUrl)).toEqual(pictures)
})

test('a thumb finds its answer, also where another window has gone on with the talk', async ({ page, context }) => {
  await openConversation(page)
  const hear = async (window: Page, word: string) => {
    await ask(window, `复述：${word}。`)
    await expect(window.getByRole('article').last()).toHaveText(new RegExp(`^${word}。`))
  }
  await hear(page, '甲')
  const other = await context.newPage()
  await other.goto(page.url())
  await closeConversationGuide(other)
  await other.getByRole('button', { name: '历史对话' }).click()
  await other.getByRole('button', { name: '复述：甲' }).click()
  await hear(other, '乙')
  await hear(page, '丙')
  const sent = page.waitForRequest(/conversation-log\/feedback$/)
  await page.getByRole('button', { name: '点赞' }).last().click()
  expect((await sent).postDataJSON()).toMatchObject({ displayIndex: 6 })
})
