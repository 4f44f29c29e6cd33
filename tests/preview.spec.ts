import { readFileSync } from 'node:fs'
import { utils, write } from '@e965/xlsx'
import { type FrameLocator, type Page } from '@playwright/test'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import PptxGenJS from 'pptxgenjs'
import { plainPicture, wordFile } from './fixtures/wordFile'
import { breakNext, expect, newPhone, reopen, storeSession, test } from './support'

const fixture = (name: string) => readFileSync(`${import.meta.dirname}/fixtures/${name}`)

/** Puts a file on the server and answers its address. */
async function store(page: Page, name: string, buffer = fixture(name)): Promise<string> {
  const file = { name, mimeType: 'application/octet-stream', buffer }
  const answer = await page.request.post('/sandbox/client/storage/webUpload', { multipart: { file } })
  return `/sandbox${(await answer.json()).data.url}`
}

const open = (page: Page, route: string, query: Record<string, string>) =>
  reopen(page, `/packageCore/pages/${route}/${route}?${new URLSearchParams(query).toString().replaceAll('+', '%20')}`)

async function openDocument(page: Page, viewer: string, name: string, content?: Buffer<ArrayBuffer>): Promise<FrameLocator> {
  await storeSession(page, newPhone())
  const src = await store(page, name, content)
  const mode = viewer === 'pdf' ? 'local-pdf' : 'local-office'
  await open(page, 'docPreview', { mode, viewer, src })
  await expect(page.getByRole('heading', { name: '文档预览' })).toBeVisible()
  await expect(page.getByText(/加载中|正在渲染/)).toBeHidden({ timeout: 20_000 })
  return page.frameLocator('iframe')
}

test('a Word document fits the screen, and its links open in the app', async ({ page }) => {
  const document = await openDocument(page, 'word', 'proposal.docx')
  await expect(document.getByText('每批交货期不超过 12 天')).toBeVisible()
  await expect(document.getByRole('cell', { name: '21,900' })).toBeVisible()
  const header = document.getByText('合同编号 BC-2026-018').first()
  expect((await header.boundingBox())!.y).toBeGreaterThan((await page.locator('iframe').boundingBox())!.y)
  await expect(document.getByText('乙方（盖章）')).toBeVisible()
  await expect(document.getByText('☑ 含税，误差 ≤ 3%')).toBeVisible()
  await expect(document.locator('img')).toHaveCount(2)
  const seal = await document.locator('img').last().boundingBox()
  expect(seal!.width).toBeGreaterThan(100)
  const picture = await document.locator('img').first().boundingBox()
  expect(picture!.width).toBeGreaterThan(300)
  expect(picture!.x + picture!.width).toBeLessThan(390)

  await document.getByText('6063-T5').hover()
  await page.mouse.wheel(600, 0)
  await expect(document.getByText('四季度')).toBeInViewport()

  await page.route('https://example.com/**', route => route.fulfill({ contentType: 'text/html', body: 'Catalogue' }))
  await document.getByText('查看产品目录').click()
  await expect(page.frameLocator('iframe[title="example.com"]').getByText('Catalogue')).toBeVisible()
})

/** A paragraph of runs, or of one text. */
const paragraph = (content: string, style = '') =>
  `<w:p>${style}${content.startsWith('<') ? content : `<w:r><w:t>${content}</w:t></w:r>`}</w:p>`
const field = (code: string, data = '', result = '') =>
  `<w:r><w:fldChar w:fldCharType="begin">${data}</w:fldChar><w:instrText>${code}</w:instrText></w:r>${result}<w:r><w:fldChar w:fldCharType="end"/></w:r>`
const tick = (data: string) =>
  field('FORMCHECKBOX', `<w:ffData><w:checkBox><w:default w:val="0"/>${data}</w:checkBox></w:ffData>`)
const oldPicture = (id: string) =>
  paragraph(`<w:r><w:pict><v:shape style="width:515pt;height:290pt"><v:imagedata r:id="${id}"/></v:shape></w:pict></w:r>`)

test('a Word document shows what forms, boxes and fields hold', async ({ page }) => {
  const letterhead = `<v:roundrect style="width:200pt"><v:imagedata o:title=""/><v:textbox><w:txbxContent>${paragraph('北程科技')}</w:txbxContent></v:textbox></v:roundrect>`
  const heading =
    '<v:shapetype id="art"><v:textpath on="t"/></v:shapetype><v:shape type="#art" style="width:200pt"><v:textpath string="采购合同"/></v:shape>'
  const tabs = '<w:pPr><w:tabs><w:tab w:val="right" w:leader="dot" w:pos="8296"/></w:tabs></w:pPr>'
  const body = [
    paragraph(`<w:r><w:pict>${letterhead}</w:pict><w:pict>${heading}</w:pict></w:r>`),
    paragraph('<w:r><w:t>第一章 总则</w:t><w:tab/><w:t>12</w:t></w:r>', tabs),
    paragraph(`${tick('<w:checked/>')}<w:r><w:t>含税</w:t></w:r>${tick('')}<w:r><w:t>不含税</w:t></w:r>`),
    `<w:tbl><w:tr><w:sdt><w:sdtContent><w:tc>${paragraph('单价')}</w:tc></w:sdtContent></w:sdt></w:tr></w:tbl>`,
    paragraph(
      '<w:r><w:t>见附注</w:t></w:r><w:r><w:rPr><w:vertAlign w:val="superscript"/></w:rPr><w:footnoteReference w:id="1"/></w:r>',
    ),
    oldPicture('photo'),
  ]
  const footer = `<w:r><w:t>第</w:t></w:r>${field('PAGE')}<w:r><w:t>页，共</w:t></w:r>${field('NUMPAGES', '', '<w:r><w:t>9</w:t></w:r>')}<w:r><w:t>页</w:t></w:r>`
  const content = wordFile(body.join(''), { photo: plainPicture(800, 450) }, footer)
  const document = await openDocument(page, 'word', 'form.docx', content)
  for (const text of ['北程科技', '采购合同', '☑含税☐不含税', '单价', '见附注1', '第1页，共1页'])
    await expect(document.getByText(text)).toBeVisible()
  const { x, width } = (await document.locator('img').boundingBox())!
  expect(x + width).toBeLessThan(390)
  // The number of a chapter's page stands in the chapter's line, at its end.
  const chapter = document.getByText('第一章 总则')
  await expect.poll(async () => (await chapter.boundingBox())!.width).toBeGreaterThan(300)
  expect((await chapter.boundingBox())!.height).toBeLessThan(30)
  await expect(page.getByText('未能显示')).toBeHidden()
})

test('single lines of a Word document do not touch', async ({ page }) => {
  const spacing = ['w:line="240" w:lineRule="auto"', 'w:line="240"'].map(lines => `<w:pPr><w:spacing ${lines}/></w:pPr>`)
  const body = spacing.map(style => paragraph('甲方应当按照合同约定的时间和数量交付货物', style)).join('')
  const lines = (await openDocument(page, 'word', 'contract.docx', wordFile(body))).getByText('甲方')
  await expect(lines).toHaveCount(2)
  const heights = lines.evaluateAll(all =>
    all.map(line => parseFloat(getComputedStyle(line).lineHeight) / parseFloat(getComputedStyle(line).fontSize)),
  )
  expect((await heights).map(height => height.toFixed(1))).toEqual(['1.3', '1.3'])
})

test('a long Word document is drawn as far as the reader goes, and nothing of it is lost', async ({ page }) => {
  const cell = (text: string, style = '') => `<w:tc>${style}${paragraph(text)}</w:tc>`
  const rows = Array.from(
    { length: 600 },
    (_, i) => `<w:tr>${cell(`型材 ${i + 1}`)}${cell(i < 300 ? '含税含运费' : '含税')}</w:tr>`,
  )
  // On paper the text goes on beside it.
  const floats = '<w:tblPr><w:tblpPr w:leftFromText="180" w:rightFromText="180"/></w:tblPr>'
  const link = paragraph('<w:hyperlink w:anchor="seal"><w:r><w:t>附件</w:t></w:r></w:hyperlink>')
  const end = paragraph('<w:bookmarkStart w:id="1" w:name="seal"/><w:r><w:t>乙方盖章</w:t></w:r>')
  const document = await openDocument(
    page,
    'word',
    'prices.docx',
    wordFile(`${link}<w:tbl>${floats}${rows.join('')}</w:tbl>${end}`),
  )
  await expect(document.getByText('型材 1', { exact: true })).toBeVisible()
  await expect(document.getByText('乙方盖章')).toHaveCount(0)
  await document.getByText('附件').click()
  await expect(document.getByText('乙方盖章')).toBeInViewport()
  const names = await document.locator('tr').evaluateAll(rows => rows.map(row => row.querySelector('p')!.textContent))
  expect(names).toEqual(rows.map((_, i) => `型材 ${i + 1}`))
  for (const column of ['td:first-child', 'td:last-child']) {
    const places = await document.locator(column).evaluateAll(cells => cells.map(cell => cell.getBoundingClientRect().right))
    expect(Math.max(...places) - Math.min(...places)).toBeLessThan(4)
  }
})

test('the notes behind a long Word document are counted through, and stand at its end', async ({ page }) => {
  const numbers = Array.from({ length: 400 }, (_, i) => i + 1)
  const text = numbers.map(i =>
    paragraph(`<w:r><w:t>第 ${i} 条 交货期不超过十二天</w:t></w:r><w:r><w:endnoteReference w:id="${i}"/></w:r>`),
  )
  const notes = numbers.map(i => paragraph(`出处 ${i}`))
  const document = await openDocument(page, 'word', 'study.docx', wordFile(text.join(''), {}, '', notes))
  await expect(document.getByText('第 1 条')).toBeVisible()
  await expect(document.getByText('出处')).toHaveCount(0)
  await expect(async () => {
    await document.locator('body').evaluate(body => scrollTo(0, body.scrollHeight))
    await expect(document.getByText('出处 400')).toBeInViewport({ timeout: 500 })
  }).toPass()
  await expect(document.locator('sup')).toHaveText(numbers.map(String))
  await expect(document.locator('ol')).toHaveCount(1)
  await expect(document.locator('li')).toHaveText(numbers.map(i => `出处 ${i}`))
})

test('a long Word document tells that its text breaks off', async ({ page }) => {
  const pages = Array.from({ length: 300 }, (_, i) => paragraph(`第 ${i + 1} 条 甲方应当按照合同约定的时间和数量交付货物。`))
  const document = await openDocument(page, 'word', 'contract.docx', wordFile(`${pages.join('')}<w:p><w:r></w:p>`))
  await expect(async () => {
    await document.locator('body').evaluate(body => scrollTo(0, body.scrollHeight))
    await expect(document.getByText('第 300 条')).toBeInViewport({ timeout: 500 })
  }).toPass()
  await expect(page.getByText('部分文字未能显示')).toBeVisible()
})

const chart = '<w:r><w:drawing><wp:inline><a:graphic><a:graphicData uri="chart"/></a:graphic></wp:inline></w:drawing></w:r>'
const INCOMPLETE = [
  ['a picture that would take all memory with another one', oldPicture('photo') + oldPicture('seal'), '部分图片或图表未能显示'],
  ['a chart', paragraph(chart), '部分图片或图表未能显示'],
  ['a web page', '<w:altChunk r:id="photo"/>', '部分文字未能显示'],
  ['a remark', paragraph('<w:r><w:commentReference w:id="1"/></w:r>'), '部分文字未能显示'],
  ['words that were struck out', paragraph('<w:del><w:r><w:delText>5%</w:delText></w:r></w:del>'), '部分文字未能显示'],
  ['words in an unknown frame', paragraph('<w:frame><w:r><w:t>违约金</w:t></w:r></w:frame>'), '部分文字未能显示'],
] as const

for (const [what, body, notice] of INCOMPLETE)
  test(`a Word document tells that it lacks ${what}`, async ({ page }) => {
    const content = wordFile(paragraph('采购合同') + body, { photo: plainPicture(8000, 8000), seal: plainPicture(8000, 8001) })
    const document = await openDocument(page, 'word', 'contract.docx', content)
    await expect(document.getByText('采购合同')).toBeVisible()
    await expect(page.getByText(notice)).toBeVisible()
    await expect(document.locator('img')).toHaveCount(body.includes('imagedata') ? 1 : 0)
  })

test('each sheet of a workbook has its tab', async ({ page }) => {
  const document = await openDocument(page, 'excel', 'sales.xlsx')
  await expect(document.getByRole('cell', { name: '128,000.00' })).toBeVisible()
  await expect(document.getByRole('cell', { name: '12%' })).toBeVisible()
  await page.getByRole('tab', { name: '汇总' }).click()
  await expect(document.getByRole('cell')).toHaveText(['全年', '2431900', '2026/3/6'])
})

test('a workbook that is too wide to be drawn shows its first columns, and tells that it has more', async ({ page }) => {
  const row = Array.from({ length: 16_000 }, (_, i) => `型材 ${i + 1}`)
  const content = write(utils.book_new(utils.aoa_to_sheet([row])), { type: 'buffer' })
  const document = await openDocument(page, 'excel', 'matrix.xlsx', content)
  await expect(document.getByRole('cell', { name: '型材 1', exact: true })).toBeVisible()
  await expect(page.getByText('部分文字未能显示')).toBeVisible()
})

test('a long price list goes on to its last row below the head that its author keeps in view', async ({ page }) => {
  const rows = Array.from({ length: 900 }, (_, i) => [`型材 ${i + 1}`, i])
  // What was cleared with the space bar is no row.
  const sheet = utils.aoa_to_sheet([['品名', '单价'], ...rows, ['', ' ']])
  // Whoever joins the cells of a whole column joins a million rows.
  sheet['!merges'] = [{ s: { r: 900, c: 0 }, e: { r: 1_048_575, c: 0 } }]
  const parts = unzipSync(new Uint8Array(write(utils.book_new(sheet), { type: 'array' })))
  const name = 'xl/worksheets/sheet1.xml'
  const pane = '<sheetView workbookViewId="0"><pane ySplit="1" state="frozen"/></sheetView>'
  parts[name] = strToU8(strFromU8(parts[name]!).replace(/<sheetView .*?\/>/, pane))
  const document = await openDocument(page, 'excel', 'prices.xlsx', Buffer.from(zipSync(parts)))
  await expect(async () => {
    await document.locator('body').evaluate(body => scrollTo(0, body.scrollHeight))
    await expect(document.getByText('型材 900', { exact: true })).toBeInViewport({ timeout: 500 })
  }).toPass()
  await expect(document.getByText('品名')).toBeInViewport()
  await expect(document.locator('tr')).toHaveCount(901)
})

test('the slides of a presentation stand below each other', async ({ page }) => {
  const document = await openDocument(page, 'pptx', 'report.pptx')
  await expect(document.locator('img')).toHaveCount(3)
  const widths = await document
    .locator('img')
    .evaluateAll(slides => slides.map(slide => (slide as HTMLImageElement).naturalWidth))
  expect(Math.min(...widths)).toBeGreaterThan(300)
})

/** A diagram that brings no finished drawing along. */
const DIAGRAM = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="9" name=""/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr>
  <p:xfrm><a:off x="0" y="0"/><a:ext cx="9" cy="9"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/diagram">
  <dgm:relIds xmlns:dgm="http://schemas.openxmlformats.org/drawingml/2006/diagram" r:dm="none"/></a:graphicData></a:graphic></p:graphicFrame>`

test('slides keep what is hidden, have room for their tables, and tell what they lack', async ({ page }) => {
  const deck = new PptxGenJS()
  const slide = deck.addSlide()
  slide.addText('交货', { x: 1, y: 0.2, w: 8, h: 1, bullet: { characterCode: '00D8' } })
  const rows = ['验收合格后付清余款'.repeat(5), '违约金'].map(text => [{ text }])
  slide.addTable(rows, { x: 1, y: 2, w: 2, rowH: 0.3, fontSize: 14, border: { pt: 1, color: '888888' } })
  const hidden = deck.addSlide()
  hidden.hidden = true
  const parts = unzipSync((await deck.write({ outputType: 'uint8array' })) as Uint8Array)
  const name = 'ppt/slides/slide1.xml'
  const text = strFromU8(parts[name]!).replace('</p:spTree>', `${DIAGRAM}</p:spTree>`)
  parts[name] = strToU8(text.replace('<a:buChar', '<a:buFont typeface="Wingdings"/><a:buChar'))

  // The slides are pictures: their texts are read where they are made.
  await page.addInitScript(() => {
    const { createObjectURL } = URL
    URL.createObjectURL = (content: Blob) => {
      if (content.type.includes('svg')) void content.text().then(svg => (document.body.dataset.slide = svg))
      return createObjectURL(content)
    }
  })
  const frame = await openDocument(page, 'pptx', 'plan.pptx', Buffer.from(zipSync(parts)))
  await expect(frame.locator('img')).toHaveCount(1)
  await expect(page.getByText('部分图片或图表未能显示')).toBeVisible()
  const drawing = (await frame.locator('body').getAttribute('data-slide'))!
  expect(drawing).toContain('➢')
  const heights = Array.from(drawing.matchAll(/<rect [^>]*width="192" height="([\d.]+)"/g), ([, height]) => Number(height))
  expect(heights[0]).toBeGreaterThan(100)
  expect(heights[1]).toBeLessThan(40)
})

const AXES = { x: 1, y: 1, w: 6, h: 3, catAxisTitle: '月份', valAxisTitle: '万元' }
const FORMULA = '<a14:m xmlns:a14="urn:a14"><m:oMath xmlns:m="urn:math"><m:r><m:t>x</m:t></m:r></m:oMath></a14:m>'
const SLIDES = [
  ['a chart', false, { ...AXES, showCatAxisTitle: false }, ''],
  ['the title of an axis', true, { ...AXES, showCatAxisTitle: true }, ''],
  ['a formula', true, { ...AXES, showCatAxisTitle: false }, FORMULA],
] as const

for (const [what, isMissing, options, formula] of SLIDES)
  test(`slides ${isMissing ? 'tell that they lack' : 'show'} ${what}`, async ({ page }) => {
    const deck = new PptxGenJS()
    const slide = deck.addSlide()
    slide.addText('销售额', { x: 1, y: 0.2, w: 8, h: 1 })
    slide.addChart('bar', [{ name: '2026', labels: ['一月', '二月'], values: [3, 5] }], options)
    const parts = unzipSync((await deck.write({ outputType: 'uint8array' })) as Uint8Array)
    const name = 'ppt/slides/slide1.xml'
    parts[name] = strToU8(strFromU8(parts[name]!).replace('</a:r>', `</a:r>${formula}`))
    await openDocument(page, 'pptx', 'sales.pptx', Buffer.from(zipSync(parts)))
    const notice = page.getByText('部分图片或图表未能显示')
    await (isMissing ? expect(notice).toBeVisible() : expect(notice).toBeHidden())
  })

test('a PDF is turned and enlarged by buttons and fingers', async ({ page }) => {
  const document = await openDocument(page, 'pdf', 'contract.pdf')
  const canvas = document.locator('canvas')
  /** The width of the picture itself: a page that is only stretched stays blurred. */
  const drawnWidth = () => canvas.evaluate(drawing => (drawing as HTMLCanvasElement).width)
  const press = (name: string) => page.getByRole('button', { name }).click()
  await expect(page.getByText('1 / 10')).toBeVisible()
  await expect(page.getByRole('button', { name: '上一页' })).toBeDisabled()
  await press('下一页')
  await expect(page.getByText('2 / 10')).toBeVisible()

  for (const label of ['75%', '50%']) {
    await press('缩小')
    await expect(page.getByText(label)).toBeVisible()
  }
  await expect(page.getByRole('button', { name: '缩小' })).toBeDisabled()
  await press('适应')
  await expect(canvas).toHaveCSS('width', '366px')

  const { x, y } = (await page.locator('iframe').boundingBox())!
  const doubleTap = async () => {
    await page.touchscreen.tap(x + 100, y + 100)
    await page.touchscreen.tap(x + 100, y + 100)
  }
  await doubleTap()
  await expect(page.getByText('250%')).toBeVisible()
  await expect.poll(drawnWidth).toBeGreaterThan(900)
  await doubleTap()
  await expect(page.getByText('100%')).toBeVisible()
  // While it draws, fingers are not heard.
  await expect.poll(drawnWidth).toBeLessThan(900)

  const touch = await page.context().newCDPSession(page)
  const pinch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: places.map((place, id) => ({ x: x + place, y: y + 200, id })) })
  await pinch('touchStart', 150, 200)
  for (let apart = 50; apart <= 300; apart += 50) await pinch('touchMove', 175 - apart / 2, 175 + apart / 2)
  await pinch('touchEnd')
  await expect(page.getByText('400%')).toBeVisible()
  await expect(page.getByRole('button', { name: '放大' })).toBeDisabled()
  await expect.poll(drawnWidth).toBeGreaterThan(1450)
})

/** A PDF of one page, which draws the first of these: their attributes and content. The others are called X1, X2 and so on. */
function pdfFile(...drawings: [string, string][]): Buffer<ArrayBuffer> {
  const names = drawings.map((_, i) => `/X${i} ${i + 5} 0 R`).join(' ')
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Count 1 /Kids [3 0 R] >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 600 800] /Contents 5 0 R /Resources 4 0 R >>',
    `<< /XObject << ${names} >> /Pattern << ${names} >> >>`,
    ...drawings.map(
      ([attributes, content]) => `<< ${attributes} /Resources 4 0 R /Length ${content.length} >> stream\n${content}\nendstream`,
    ),
  ]
  const body = objects.map((object, i) => `${i + 1} 0 obj\n${object}\nendobj\n`).join('')
  return Buffer.from(`%PDF-1.7\n${body}trailer << /Root 1 0 R >>`, 'latin1')
}

/** 25 million dots of one colour. */
const PICTURE: [string, string] = [
  '/Subtype /Image /Width 5000 /Height 5000 /ColorSpace /DeviceGray /BitsPerComponent 1 /Filter /RunLengthDecode',
  '\x81\0'.repeat(25_000_000 / 8 / 128 + 1),
]
const form = (content: string): [string, string] => ['/Subtype /Form /BBox [0 0 600 800]', content]
const PDFS = [
  ['shows a large picture', false, pdfFile(['', '/X1 Do'], PICTURE)],
  ['tells that it lacks pictures which would take all memory together', true, pdfFile(['', '/X1 Do /X2 Do'], PICTURE, PICTURE)],
  [
    'tells that it breaks off where drawings stand in each other without an end',
    true,
    pdfFile(...Array.from({ length: 9 }, (_, i) => form(`/X${i + 1} Do `.repeat(10))), form('0 0 9 9 re f')),
  ],
  [
    'tells that it lacks a pattern of billions of steps',
    true,
    pdfFile(
      ['', '/Pattern cs /X1 scn 0 0 600 800 re f'],
      ['/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 9000 9000] /XStep 0.01 /YStep 0.01', '0 0 9 9 re f'],
    ),
  ],
] as const

for (const [what, isMissing, content] of PDFS)
  test(`a PDF ${what}`, async ({ page }) => {
    await openDocument(page, 'pdf', 'scan.pdf', content)
    const notice = page.getByText('部分图片或图表未能显示')
    await (isMissing ? expect(notice).toBeVisible() : expect(notice).toBeHidden())
  })

test('a GBK text is read as it was written', async ({ page }) => {
  await storeSession(page, newPhone())
  await open(page, 'textPreview', { src: await store(page, 'minutes-gbk.txt') })
  await expect(page.getByRole('heading', { name: '文本预览' })).toBeVisible()
  await expect(page.frameLocator('iframe').getByText('二、下周三前确认交货日期。')).toBeVisible()
  await page.route('**/empty.txt', route => route.fulfill({ body: '' }))
  await open(page, 'textPreview', { src: '/empty.txt' })
  await expect(page.getByText('（空文件）')).toBeVisible()
})

const HOSTILE = [
  ['word', 'hostile.docx'],
  ['excel', 'hostile.xlsx'],
  ['pptx', 'hostile.pptx'],
  ['pdf', 'hostile.pdf'],
  ['txt', 'hostile.txt'],
] as const

for (const [viewer, name] of HOSTILE)
  test(`what ${name} carries does not run`, async ({ page }) => {
    const requests: string[] = []
    page.on('request', request => requests.push(request.url()))
    const document = await openDocument(page, viewer, name)
    await document
      .locator('body > *')
      .first()
      .click({ position: { x: 30, y: 30 } })
    for (const link of await document.getByText('点我').all()) await link.click()
    await page.waitForTimeout(300)
    expect(requests.filter(url => url.includes('harm.example'))).toEqual([])
    for (const frame of page.frames()) expect(await frame.evaluate(() => 'harmed' in globalThis)).toBe(false)
    expect(page.frames()).toHaveLength(2)
    // Even a script that did run would find nothing.
    expect(await document.locator('body').evaluate(() => self.origin)).toBe('null')
  })

test('content that was handed over is read once, then the file itself', async ({ page }) => {
  await storeSession(page, newPhone())
  const src = await store(page, 'minutes-gbk.txt')
  await page.goto('/')
  await page.evaluate(text => sessionStorage.setItem('preview_1', text), Buffer.from('交来的内容').toString('base64'))
  const query = { mode: 'local-office', viewer: 'txt', storageKey: 'preview_1', fallbackSrc: src }
  await open(page, 'docPreview', query)
  const document = page.frameLocator('iframe')
  await expect(document.getByText('交来的内容')).toBeVisible()
  expect(await page.evaluate(() => sessionStorage.getItem('preview_1'))).toBeNull()
  await page.reload()
  await expect(document.getByText('会议纪要')).toBeVisible()
})

test('a document that cannot be shown says why and leads on', async ({ page }) => {
  await storeSession(page, newPhone())
  const src = await store(page, 'proposal.docx')
  await breakNext(page, { path: src.replace('/sandbox', ''), accountId: undefined, status: 404 })
  await open(page, 'docPreview', { mode: 'local-office', viewer: 'word', src })
  await expect(page.getByText('预览失败：读取文件失败(404)')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.frameLocator('iframe').getByText('付款方式')).toBeVisible()

  const broken = await store(page, 'broken.docx', Buffer.from('not a document'))
  await open(page, 'docPreview', { mode: 'local-office', viewer: 'word', src: broken, name: 'broken.docx' })
  await expect(page.getByText('预览失败：文件已损坏或不完整')).toBeVisible()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '用其他应用打开' }).last().click()
  expect((await download).suggestedFilename()).toBe('broken.docx')

  await open(page, 'docPreview', { mode: 'local-office', viewer: 'pdf', src })
  await expect(page.getByText('预览加载失败')).toBeVisible()
  await open(page, 'docPreview', { mode: 'remote', url: 'javascript:alert(1)' })
  await expect(page.getByText('预览加载失败')).toBeVisible()
})

for (const [viewer, name] of [
  ['excel', 'sales.xlsx'],
  ['pdf', 'contract.pdf'],
] as const)
  test(`${name} can be opened elsewhere when its reader fails`, async ({ page }) => {
    await page.addInitScript(() => {
      globalThis.Worker = class extends Worker {
        override postMessage = () => void this.dispatchEvent(new Event('error'))
      }
    })
    await openDocument(page, viewer, name)
    await expect(page.getByText('预览加载失败')).toBeVisible()
    await expect(page.getByRole('button', { name: '用其他应用打开' }).last()).toBeVisible()
  })

test('a document that takes all memory can be opened elsewhere', async ({ page }) => {
  await page.clock.install()
  await page.addInitScript(() => {
    globalThis.Worker = class extends Worker {
      override postMessage = () => undefined
    }
  })
  await storeSession(page, newPhone())
  await open(page, 'docPreview', { mode: 'local-office', viewer: 'excel', src: await store(page, 'sales.xlsx') })
  const waiting = page.getByText('正在渲染…')
  await expect(waiting).toBeVisible()
  const letPass = async (seconds: number) => {
    while (seconds--) await page.clock.runFor(1000)
  }
  // Its reader may take long.
  await letPass(30)
  await expect(waiting).toBeVisible()
  // Without memory the frame ends, and nothing in it answers.
  await page.frames()[1]!.evaluate(() => {
    const { postMessage } = MessagePort.prototype
    MessagePort.prototype.postMessage = function (...sent: unknown[]) {
      if (!Object.hasOwn(Object(sent[0]), 'answer')) postMessage.apply(this, sent as never)
    }
  })
  await letPass(30)
  await expect(page.getByText('预览加载失败')).toBeVisible()
})

test('a video plays, or says that it cannot', async ({ page }) => {
  await storeSession(page, newPhone())
  await open(page, 'videoPreview', { url: '/static/loading.mp4' })
  const video = page.locator('video')
  const { width, height } = (await video.boundingBox())!
  expect(width / height).toBeCloseTo(16 / 9, 1)
  await expect(page.getByRole('slider')).toBeHidden()
  await page.getByRole('button', { name: '播放', exact: true }).tap()
  await expect(video).toHaveJSProperty('paused', false)
  // A tap on the bar winds; one on the picture stops it.
  await page.getByRole('slider').tap()
  await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.currentTime / film.duration)).toBeGreaterThan(0.4)
  await page.getByRole('button', { name: '暂停' }).tap()
  await expect(video).toHaveJSProperty('paused', true)

  await open(page, 'videoPreview', { url: '/static/none.mp4' })
  await expect(page.getByRole('heading', { name: '视频加载失败' })).toBeVisible()
  await open(page, 'videoPreview', {})
  await expect(page.getByText('视频地址无效')).toBeVisible()
})
