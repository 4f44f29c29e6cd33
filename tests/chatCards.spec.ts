import type { Page } from '@playwright/test'
import { ask, breakNext, expect, hold, openConversation, test } from './support'

const answers = (page: Page) => page.getByRole('main').getByRole('article')

async function attach(page: Page, source: '相册' | '文档和合同', files: Parameters<Page['setInputFiles']>[1]) {
  await page.getByRole('button', { name: '更多功能' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: source }).click()
  await (await chooser).setFiles(files)
}

const pictures = ['cups', 'copper', 'profiles', 'samples'].map(name => `public/static/items/${name}.webp`)

test('pictures and a document go along with a question, and are found again in its conversation', async ({ page }) => {
  await openConversation(page)
  await attach(page, '相册', [...pictures, 'public/static/posters/expo.png'])
  await expect(page.getByText('成功上传5张图片')).toBeVisible()
  await attach(page, '文档和合同', 'tests/fixtures/contract.pdf')
  await expect(page.getByText('成功上传1个文件')).toBeVisible()
  await page.getByRole('button', { name: '移除 图片' }).first().click()
  await ask(page, '复述：收到。')

  const question = answers(page).first()
  const expectAll = async () => {
    await expect(question.getByRole('img')).toHaveCount(4)
    await question.getByText('contract.pdf').click()
    await expect(page).toHaveURL(/docPreview/)
    await page.goBack()
  }
  await expectAll()
  await expect(answers(page).last()).toContainText('收到。')
  await expect(page.getByRole('button', { name: /^移除/ })).toHaveCount(0)

  await page.getByRole('button', { name: '新建会话' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByRole('button', { name: '复述：收到。' }).click()
  await expectAll()
})

test('of a batch in which one file fails nothing is attached', async ({ page }) => {
  const { accountId } = await openConversation(page)
  await breakNext(page, { path: '/storage/upload', accountId, body: { code: 500, msg: '存储空间已满' } })
  await attach(page, '相册', pictures.slice(0, 3))
  await expect(page.getByText('存储空间已满')).toBeVisible()
  await expect(page.getByRole('button', { name: /^移除/ })).toHaveCount(0)
  // The next batch is not held up.
  await attach(page, '相册', pictures.slice(0, 2))
  await expect(page.getByRole('button', { name: /^移除/ })).toHaveCount(2)
})

test('a long press on an answer lets the user copy a part of it, and ask about it', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await openConversation(page)
  await ask(page, '复述：第一段说成本。\n\n第二段说 **交期**：12 天。')
  const passage = answers(page).last().getByText('第二段说')
  await expect(answers(page).last()).toContainText('内容由AI生成')

  await hold(page, passage)
  await page.getByRole('menuitem', { name: '选取文字' }).click()
  // The one under the answer copies all of it.
  const copy = page.getByRole('button', { name: '复制' }).filter({ hasText: '复制' })
  await copy.click()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('第二段说 交期：12 天。')
  await expect(copy).toBeHidden()

  await hold(page, passage)
  await page.getByRole('menuitem', { name: '引用' }).click()
  await ask(page, '复述：能再快吗？')
  const quote = answers(page).nth(2).getByText('引用：第一段说成本。 第二段说 交期：12 天。')
  await hold(page, quote)
  const whole = page.getByText('第一段说成本。 第二段说 交期：12 天。', { exact: true })
  await expect(whole).toBeVisible()
  await page.touchscreen.tap(20, 400)
  await expect(whole).toBeHidden()
})

test('the agent asks, and the user answers in words of their own', async ({ page }) => {
  await openConversation(page)
  await ask(page, '想做定制')
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('请至少回答一个问题')).toBeVisible()
  await sheet.getByRole('button', { name: '工厂' }).click()
  await sheet.getByRole('button', { name: '其他' }).click()
  await sheet.getByRole('textbox').fill('学校食堂')
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('主要面向哪类客户？: 学校食堂')).toBeVisible()
  await expect(page.getByText('我会按这 1 点来准备：学校食堂')).toBeVisible()
})

test('a background task shows how it goes and what has come of it', async ({ page }) => {
  const { phone } = await openConversation(page)
  const memoryId = String(await page.evaluate(() => JSON.parse(localStorage.getItem('currentMemoryId')!)))
  const push = (type: number, task: object) =>
    page.request.post('/sandbox/control/agent/push', { data: { phone, memoryId, type, data: { id: 5, memoryId, ...task } } })

  await push(16, { name: '新品宣传片', type: 2, status: 0 })
  await push(15, { progress: 40, status: 0, estimatedRemainingSeconds: 90 })
  await expect(page.getByText('生成中 · 预计还有1分30秒')).toBeVisible()
  await push(15, { status: 3, reason: '素材不足' })
  await expect(page.getByText('素材不足')).toBeVisible()
  await page.getByRole('button', { name: '重新生成' }).click()
  await expect(page.getByText('任务不存在')).toBeVisible()
  await push(16, { status: 0 })
  await push(15, { status: 1, fileUrl: '/static/loading.mp4' })
  await expect(page.getByText('已完成').last()).toBeVisible()
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4)
  await expect(answers(page)).toHaveCount(1)
})

test('a document that another page left on the phone is uploaded and attached', async ({ page }) => {
  await openConversation(page)
  await page.evaluate(async () => {
    const path = `file:///files/${Date.now().toString(36)}-left.txt`
    const database = await new Promise<IDBDatabase>(resolve => {
      const request = indexedDB.open('large-values', 1)
      request.onupgradeneeded = () => request.result.createObjectStore('values')
      request.onsuccess = () => resolve(request.result)
    })
    const transaction = database.transaction('values', 'readwrite')
    transaction.objectStore('values').put(new Blob(['报价']), path)
    await new Promise(resolve => (transaction.oncomplete = resolve))
    const left = [{ path, name: '报价.txt' }]
    localStorage.setItem('pendingLocalFilesForLongConversation', JSON.stringify(left))
  })
  await page.reload()
  await expect(page.getByRole('button', { name: '移除 报价.txt' })).toBeVisible()
})
