import DOMPurify from 'dompurify'
import { parseAsync, renderDocument } from 'docx-preview'
import { pack, unpack, type Parts } from './officeFile'
import { readXml, writeXml } from './officeXml'
import { dropHugePictures } from './pictures'
import { previewProgram, type DocumentView } from './program'
import { bulletOf, withKnownSigns } from './signs'
import { makeDrawable, narrow, PAGE_COUNT, PAGE_NUMBER, paperWidth } from './wordParts'

const MAIN = /^word\/document\d*\.xml$/
const TEXTS = /^word\/(?:document|header|footer|footnotes|endnotes)\d*\.xml$/
const STYLES = /^word\/(?:styles|numbering)\.xml$/
/** Left and right of the text, see the styles of the frame. */
const MARGINS = 56

/** A text of the file as the renderer has read it. */
interface Reading {
  type?: string
  children?: Reading[]
}
const countOf = (reading: Reading, counts: (reading: Reading) => boolean): number =>
  (reading.children ?? []).reduce((sum, child) => sum + countOf(child, counts), Number(counts(reading)))

/** Rewrites the texts of the file; answers how many pieces of text each of them holds. */
function prepare(parts: Parts): Map<string, number> {
  const names = Object.keys(parts).filter(name => TEXTS.test(name) || STYLES.test(name))
  const texts = new Map(names.map(name => [name, readXml(parts, name)]))
  const main = texts.get(names.find(name => MAIN.test(name)) ?? '')
  const ratio = Math.min(1, (innerWidth - MARGINS) / paperWidth(main))
  const pieces = new Map<string, number>()
  for (const [name, xml] of texts) {
    if (TEXTS.test(name)) makeDrawable(xml)
    narrow(xml, ratio)
    writeXml(parts, name, xml)
    pieces.set(name, xml.querySelectorAll('t').length)
  }
  return pieces
}

interface ReadPart {
  path: string
  body?: Reading
  rootElement?: Reading
  notes?: Reading[]
}

function missingIn(read: ReadPart[], pieces: Map<string, number>): DocumentView['missing'] {
  let missing: DocumentView['missing']
  for (const { path, body, rootElement, notes = [] } of read) {
    const text = { children: [body, rootElement, ...notes].filter(reading => !!reading) }
    if (countOf(text, ({ type }) => type === 'text') < (pieces.get(path) ?? 0)) return 'words'
    if (countOf(text, ({ type }) => type === 'altChunk')) return 'words'
    if (countOf(text, ({ type, children }) => type === 'drawing' && !children?.length)) missing = 'pictures'
  }
  return missing
}

/** In older files text boxes and pictures stand in a drawing, which the cleaning would empty: they move into the text before it. */
function emptyDrawings() {
  for (const drawing of document.querySelectorAll('svg:has(foreignObject, image)')) {
    for (const content of drawing.querySelectorAll('foreignObject, image'))
      if (content.localName === 'image') {
        const picture = new Image()
        picture.src = content.getAttribute('href') ?? ''
        picture.style.width = (drawing as SVGElement).style.width
        drawing.before(picture)
      } else drawing.before(...content.childNodes)
    drawing.remove()
  }
}

/** Some were too large to be kept, others are in formats that only one system draws. Answers whether any is gone. */
async function dropFailedPictures(): Promise<boolean> {
  const pictures = [...document.images]
  await Promise.all(
    pictures.map(picture => picture.complete || new Promise(resolve => (picture.onload = picture.onerror = resolve))),
  )
  const failed = pictures.filter(picture => !picture.naturalWidth)
  for (const picture of failed) picture.remove()
  return !!failed.length
}

function nameSigns(styles: Element[]) {
  // Bullets stand in the styles of their lists.
  for (const style of styles) style.textContent = style.textContent.replace(/[\uF000-\uF0FF]/g, sign => bulletOf(sign))
  const pages = [...document.querySelectorAll('section.docx')]
  for (const [i, page] of pages.entries()) {
    const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
    for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
      if (!/[\uE000-\uF0FF]/.test(text.data)) continue
      text.data = withKnownSigns(text.data, getComputedStyle(text.parentElement!).fontFamily)
        .replaceAll(PAGE_NUMBER, String(i + 1))
        .replaceAll(PAGE_COUNT, String(pages.length))
    }
  }
}

const OPTIONS = { ignoreHeight: true, useBase64URL: true, experimental: true, renderAltChunks: false }

export default previewProgram(host => ({
  async open(file) {
    const parts = unpack(new Uint8Array(await file.arrayBuffer()))
    await dropHugePictures(parts)
    const pieces = prepare(parts)
    const read = await parseAsync(pack(parts), OPTIONS)
    const missing = missingIn(read.parts, pieces)
    const nodes = (await renderDocument(read, OPTIONS)) as Element[]
    const styles = nodes.filter(({ localName }) => localName === 'style')
    document.head.append(...styles)
    document.body.replaceChildren(...nodes.filter(node => !styles.includes(node)))
    emptyDrawings()
    DOMPurify.sanitize(document.body, { IN_PLACE: true })
    nameSigns(styles)
    const lacksPictures = await dropFailedPictures()
    await host.update({ missing: missing ?? (lacksPictures ? 'pictures' : undefined) })
  },
}))
