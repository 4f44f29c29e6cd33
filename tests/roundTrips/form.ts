import { readFileSync } from 'node:fs'
import type { FileChooser, Locator, Page } from '@playwright/test'

/** Fills in whatever form is in front and tells what it holds, without knowing its fields. */

/** A form may stand on a sheet. */
const front = (page: Page): Locator => page.locator('main:visible, [aria-modal=true]:visible form').last()

const FILES = {
  png: { mimeType: 'image/png', buffer: readFileSync('sandbox/files/png1.png') },
  mp4: { mimeType: 'video/mp4', buffer: readFileSync('public/static/loading.mp4') },
  pdf: { mimeType: 'application/pdf', buffer: readFileSync('sandbox/files/产品手册.pdf') },
}

/** Something that the user has entered, and the name of its field. */
export type Entry = readonly [field: string, value: string]

/** Does something with each of these, also with those that come up meanwhile. */
async function withEach(found: Locator, act: (one: Locator) => Promise<unknown>) {
  const page = found.page()
  const next = found.and(page.locator(':not([data-used])')).first()
  while (await next.count()) {
    const id = `${Date.now()}${Math.random()}`
    await next.evaluate((element, id) => element.setAttribute('data-used', id), id)
    await act(page.locator(`[data-used="${id}"]`))
  }
}

/** Gives every field that the form offers something of its own. Rows that match `skip` are filled in already, or no fields. */
export async function fillAll(page: Page, skip = /^$/): Promise<Entry[]> {
  const form = front(page)
  const entries: Entry[] = []
  let count = 0

  async function addEntry(add: Locator) {
    const tag = form.getByLabel('标签', { exact: true })
    await add.click()
    if (!(await tag.isVisible())) return
    // Some readers take it for two.
    const text = `标${++count}/C、签${count}`
    await tag.fill(text)
    await tag.press('Enter')
    await tag.waitFor({ state: 'hidden' })
    entries.push(...text.split('、').map(part => ['标签', part] as const))
  }

  async function chooseLast(options: Locator) {
    const option = options.getByRole('button').last()
    await option.click()
    const chosen = (await option.innerText()).trim()
    // Another field asks what else.
    if (chosen !== '自定义') entries.push(['选项', chosen])
  }

  async function addFiles(field: string, chooser: FileChooser) {
    const accepts = await chooser.element().getAttribute('accept')
    const type = accepts === 'video/*' ? 'mp4' : /^上传$|文件/.test(field) ? 'pdf' : 'png'
    const files = Array.from({ length: chooser.isMultiple() ? 2 : 1 }, () => ({ ...FILES[type], name: `附${++count}.${type}` }))
    await Promise.all([page.waitForResponse(/upload/i), chooser.setFiles(files)])
    await page.getByText(/正在上传|上传中/).waitFor({ state: 'hidden' })
    entries.push(...files.map(({ name }) => [field, name] as const))
  }

  /** Takes what it asks for: files, a day, or the last of several choices. */
  async function answer(button: Locator) {
    const field = (await button.getAttribute('aria-label')) ?? (await button.innerText()).split('\n')[0]!
    const sheets = page.locator('[aria-modal=true]:visible')
    const open = sheets.nth(await sheets.count())
    const chooser = page.waitForEvent('filechooser')
    await button.click()
    const kindOfFile = open.getByRole('button', { name: /^(选择图片或视频|上传项目主图)$/ })
    const asksForFiles = await Promise.race([chooser, open.waitFor().then(() => kindOfFile.isVisible())])
    if (asksForFiles === true) await kindOfFile.click()
    if (asksForFiles) return addFiles(field, await chooser)

    const day = open.locator('.van-picker-column').nth(2).locator('li').nth(++count)
    if (await day.count()) await day.dispatchEvent('click')
    for (const options of await open.getByRole('group').all()) await options.getByRole('button').last().click()
    const confirm = open.getByRole('button', { name: '确定' })
    // The very last button closes a list of choices.
    await ((await confirm.count()) ? confirm : open.getByRole('button').nth(-2)).click()
    await open.waitFor({ state: 'hidden' })
    const chosen = (await button.innerText()).split('\n').at(-1)!
    if (chosen !== '其他') entries.push([field, chosen.slice(0, 10)])
  }

  async function write(input: Locator) {
    const [field = '', kind = ''] = await input.evaluate((input: HTMLInputElement) => [
      input.labels?.[0]?.textContent?.trim() || input.ariaLabel || input.placeholder,
      input.tagName === 'TEXTAREA' ? 'textarea' : input.inputMode || input.type,
    ])
    const text = newText(field, kind, ++count)
    await input.fill(text)
    entries.push([field, text])
  }

  await withEach(form.getByRole('button', { name: /^(新增|自定义)$/ }), addEntry)
  await withEach(form.getByRole('group'), chooseLast)
  const rows = form.locator('.van-cell--clickable').filter({ hasNotText: skip })
  const others = /^(开始时间|结束时间|上传|添加图片.*|添加项目主图.*|点击上传.*|上传推广视频)$/
  await withEach(rows.or(form.getByRole('button', { name: others })), answer)
  const texts = form.locator('input:not([type=file], [readonly], [disabled]), textarea:not([readonly], [disabled])')
  // From the last to the first: once an item has its name, whoever scrolls on gets tags.
  for (const text of (await texts.all()).toReversed()) await write(text)
  return entries
}

/** A text that stands nowhere else, with what may get lost on the way. */
function newText(field: string, kind: string, number: number): string {
  if (/手机|电话/.test(field)) return String(13912345000 + number)
  if (/群聊/.test(field)) return `群_${number}A`
  if (/邮箱/.test(field)) return `a${number}@example.com`
  if (/链接/.test(field)) return `https://example.com/${number}?a=1&b=2`
  if (/比例/.test(field)) return `${number}.25`
  if (kind === 'decimal') return `${2000 - number}.5`
  if (/numeric|number|tel/.test(kind)) return String(2000 - number)
  return kind === 'textarea' ? `${number}号第一段：3.5 米\n\n  第二段 <b>${number}</b> & "引号"` : `${number}号A&B`
}

/** What the fields of the form in front hold, in their order. */
export const valuesIn = (page: Page): Promise<string[]> =>
  front(page).evaluate(form => {
    const fields =
      'input:not([type=file]), textarea, [aria-pressed=true], .van-cell--clickable, button.bg-fill, [aria-label^=移除]'
    return [...form.querySelectorAll<HTMLInputElement>(fields)]
      .filter(field => field.checkVisibility())
      .map(field => field.value || field.ariaLabel || field.innerText.replaceAll(/\s+/g, ' '))
  })

/** The fields of which the page in front says nothing. */
export const missingOn = (page: Page, entries: readonly Entry[]): Promise<string[]> =>
  page.evaluate(entries => {
    const media = [...document.querySelectorAll<HTMLImageElement | HTMLVideoElement>('img, video')]
    const plain = (text: string) => text.replaceAll(/[-.]/g, '.')
    const shown = plain([document.body.innerText, ...media.map(({ src }) => decodeURIComponent(src))].join('\n'))
    // Some pages number the lines of a text.
    const isShown = (value: string) => value.split('\n').every(line => shown.includes(plain(line.trim())))
    return entries.filter(([, value]) => !isShown(value)).map(([field]) => field)
  }, entries)
