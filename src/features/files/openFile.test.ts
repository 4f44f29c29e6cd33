/*
 * Opens addresses through the functions of `openFile.ts` on a faked phone and checks where the
 * user ends up. The mocks write overlays, dialogs, toasts, pages and system viewer calls into
 * `phone.seen` as texts, while tests set the platform, the failure and the downloaded blobs on the
 * same object. The two preview functions return before their work is done, so tests wait for the
 * first entry that is no overlay.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ForeignFileError } from '@/platform/files'
import { downloadAndOpenDocument, openAttachmentPreview, openFilePreview } from './openFile'

/**
 * `vi.mock` factories run before the imports of the module, so the state that they share has to be
 * hoisted with them.
 */
const phone = vi.hoisted(() => ({
  platform: 'android',
  seen: [] as string[],
  downloads: [] as Blob[],
  failure: undefined as unknown,
}))

vi.mock('@/core/config', async original => ({ ...(await original<object>()), officeViewerUrl: 'https://viewer.cn/' }))
vi.mock('@/platform/device', async original => ({
  ...(await original<object>()),
  deviceInfo: () => ({ platform: phone.platform }),
}))
vi.mock('@/platform/feedback', () => ({
  showOverlay: (text: string) => {
    phone.seen.push(`overlay ${text}`)
    return () => {}
  },
  confirm: async ({ confirmText }: { confirmText: string }) => {
    phone.seen.push(`dialog ${confirmText}`)
    return false
  },
  showToast: (toast: string | { text: string }) => phone.seen.push(`toast ${typeof toast === 'string' ? toast : toast.text}`),
}))
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  openPage: (url: string) => phone.seen.push(url),
}))
vi.mock('@/platform/files', async original => ({
  ...(await original<object>()),
  showImages: ([url]: string[]) => phone.seen.push(`pictures ${url}`),
  openInSystemViewer: async (_path: string, name: string) => {
    phone.seen.push(`system ${name}`)
    return 'opened'
  },
  downloadFile: async () => {
    if (phone.failure) throw phone.failure
    return { statusCode: 200, path: `file:///files/${phone.downloads.length}` }
  },
  // Reads take the blobs in order, but the last one stays: a single blob serves any number of
  // reads, while several play a file that changes between tries.
  readLocalFile: async () => (phone.downloads.length > 1 ? phone.downloads.shift() : phone.downloads[0]),
}))

/**
 * The header is eight single-byte characters, so padding with spaces makes a blob of exactly
 * `size` bytes.
 */
const pdf = (size = 20) => new Blob(['%PDF-1.7'.padEnd(size)])

beforeEach(() => {
  // With `phoneShell` present the code takes itself for the app; stubbing it anew here also undoes
  // the browser test, which removes it.
  vi.stubGlobal('phoneShell', {})
  phone.platform = 'android'
  phone.failure = undefined
  phone.seen = []
  phone.downloads = [pdf()]
})

/** What the user ends up with, the loading overlay left aside. */
async function outcome(): Promise<string> {
  // Entries are never taken out, so a test that opens a second file must empty `phone.seen` first,
  // or it gets the first result again.
  await vi.waitUntil(() => phone.seen.some(one => !one.startsWith('overlay')))
  return phone.seen.find(one => !one.startsWith('overlay'))!
}

const DOC = '/packageCore/pages/docPreview/docPreview?'

// Expected texts are only parts, since storage keys end in a random piece. A kind without a road
// for its entry goes to the system: `.pptm` as a file, `.pdf` as an attachment. In the remote row
// the address is encoded twice, first as `src` of the viewer, then within `url`, so `:` becomes
// `%3A` and then `%253A`.
test.each([
  ['android', 'file', 'https://x.cn/a.png', 'pictures https://x.cn/a.png'],
  ['harmony', 'file', 'https://x.cn/a.mp4', '/packageCore/pages/videoPreview/videoPreview?url='],
  ['android', 'file', 'https://x.cn/a.PDF?x=1', `${DOC}mode=local-pdf-data&storageKey=pdf_preview_data_`],
  ['android', 'file', 'https://x.cn/a.docx', `${DOC}mode=local-office&viewer=word&storageKey=`],
  ['android', 'file', 'https://x.cn/a.xls', `${DOC}mode=local-office&viewer=excel`],
  ['android', 'file', 'https://x.cn/a.txt', '/packageCore/pages/textPreview/textPreview?src=file'],
  ['android', 'file', 'https://x.cn/a.doc', 'system a.doc'],
  ['android', 'file', 'https://x.cn/a.pptm', 'system a.pptm'],
  ['android', 'attachment', 'https://x.cn/a.pptm', `${DOC}mode=local-office&viewer=pptx`],
  ['android', 'attachment', 'https://x.cn/a.pdf', 'system a.pdf'],
  ['ios', 'file', 'https://x.cn/a.pdf', 'system a.pdf'],
  ['ios', 'file', 'https://x.cn/a.txt', 'system a.txt'],
  [
    'ios',
    'file',
    'https://x.cn/a.docx',
    `${DOC}mode=remote&url=https%3A%2F%2Fviewer.cn%2F%3Fsrc%3Dhttps%253A%252F%252Fx.cn%252Fa.docx`,
  ],
  ['ios', 'file', 'file:///files/a.docx', 'system a.docx'],
  ['ios', 'attachment', 'https://x.cn/a.docx', 'system a.docx'],
  ['harmony', 'file', 'https://x.cn/a.docx', 'system a.docx'],
  ['android', 'file', 'https://x.cn/page.html', 'system page.html'],
  ['android', openFilePreview, ' ', 'toast 无法预览'],
])('on %s, the %s %s leads to %s', async (platform, entry, address, expected) => {
  phone.platform = platform
  ;(entry === 'file' ? openFilePreview : openAttachmentPreview)(address)
  expect(await outcome()).toContain(expected)
})

// Without the shell the platform is ignored and both entries follow the Android column for files;
// that is why even an attached PDF would be drawn by the app.
test.each(['web', 'ios', 'harmony'])('a browser on %s has no viewers: the app draws the documents', async platform => {
  vi.stubGlobal('phoneShell', undefined)
  phone.platform = platform
  openAttachmentPreview('https://x.cn/a.docx')
  expect(await outcome()).toContain(`${DOC}mode=local-office&viewer=word`)
  phone.seen = []
  openFilePreview('https://x.cn/a.pdf')
  expect(await outcome()).toContain(`${DOC}mode=local-pdf-data`)
})

test('other apps get a file under the name that the user knows', async () => {
  phone.platform = 'ios'
  openFilePreview('2027-01/3f9c', '报告', { forcePdf: true })
  expect(await outcome()).toBe('system 报告.pdf')
  phone.platform = 'android'
  phone.seen = []
  openFilePreview('https://x.cn/2027/report.pdf')
  // The closing `&` holds because a title always follows the name.
  expect(await outcome()).toContain('&name=report.pdf&')
})

// Comparing the whole list also proves that no loading overlay came up.
test('without an address nothing is downloaded', async () => {
  await downloadAndOpenDocument('')
  expect(phone.seen).toEqual(['toast 无法预览'])
})

// The three endings take different roads, through `openPdf`, `openOfficePreview` and
// `downloadAndOpenDocument`, each with its own `catch`.
test('a file that only a browser may read is offered there, without waiting for it', async () => {
  phone.failure = new ForeignFileError('https://x.cn/a.pdf')
  for (const address of ['https://x.cn/a.pdf', 'https://x.cn/a.docx', 'https://x.cn/a.zip']) {
    phone.seen = []
    openFilePreview(address)
    expect(await outcome()).toBe('dialog 在浏览器中打开')
  }
})

test('a name tells the kind of a file that is stored under a bare key', async () => {
  openFilePreview('2027-01/3f9c', '合同.docx')
  expect(await outcome()).toContain('viewer=word')
})

// 3 × 1024 × 1024 bytes are the most that is handed over as text, giving exactly 4,194,304 base64
// characters. One byte more leaves the storage key empty, and the page gets the path.
test.each([
  [3_145_728, 'mode=local-pdf-data'],
  [3_145_729, 'mode=local-pdf&src=file'],
])('a PDF of %i bytes opens with %s', async (size, expected) => {
  phone.downloads = [pdf(size)]
  openFilePreview('2027-01/3f9c', '报告', { forcePdf: true })
  expect(await outcome()).toContain(expected)
})

test('a PDF that the server is still writing is waited for', async () => {
  vi.useFakeTimers()
  // An empty file and an error text both count as unfinished; the third read finds the PDF, and
  // the fourth blob is for `handOverFile`.
  phone.downloads = [new Blob([]), new Blob(['{"code":500}']), pdf(), pdf()]
  openFilePreview('https://x.cn/a.pdf')
  await vi.advanceTimersByTimeAsync(2900)
  expect(phone.seen).toEqual(['overlay 加载中'])
  await vi.advanceTimersByTimeAsync(200)
  vi.useRealTimers()
  expect(await outcome()).toContain(DOC)
  expect(phone.seen[1]).toBe('overlay 文档生成中，请稍候...')
})

test('a finished PDF that is gone is not waited for', async () => {
  // `openPdf` shows the message of the error it catches, so the expected toast proves that the raw
  // `404` is replaced on the way.
  phone.failure = new Error('404')
  openFilePreview('https://x.cn/a.pdf', '', { isFinished: true })
  expect(await outcome()).toBe('toast 加载失败')
})

test('a PDF that never comes is given up with its last problem', async () => {
  vi.useFakeTimers()
  // The only blob is never used up, so every try finds an empty file until the tries run out
  // within the faked minute.
  phone.downloads = [new Blob([])]
  openFilePreview('https://x.cn/a.pdf')
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  expect(await outcome()).toBe('toast 文件为空或仍在生成中')
})
