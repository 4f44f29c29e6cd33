import DOMPurify from 'dompurify'
import { defaultOptions, parseAsync, renderDocument } from 'docx-preview'
import { strFromU8, strToU8 } from 'fflate'
import { pack, unpack, type Parts } from './officeFile'
import { parseXml, readXml, writeXml } from './officeXml'
import { drawOnDemand, type Drawing } from './drawOnDemand'
import { dropHugePictures } from './pictures'
import { previewProgram, type DocumentView } from './program'
import { bulletOf, withKnownSigns } from './signs'
import { makeDrawable, narrow, PAGE_COUNT, PAGE_NUMBER, paperWidth, spaceLines } from './wordParts'
import { cutIntoPieces } from './wordPieces'

const MAIN = /^word\/document\d*\.xml$/
const TEXTS = /^word\/(?:document|header|footer|footnotes|endnotes)\d*\.xml$/
const STYLES = /^word\/(?:styles|numbering)\.xml$/
/** How many letters of a text are drawn at once: more than a screen, and done in a moment. */
const PIECE = 12_000
/** Left and right of the text, see the styles of the frame. */
const MARGINS = 56

/** A text of the file as the renderer has read it. */
interface Reading {
  type?: string
  children?: Reading[]
}
const countOf = (reading: Reading, counts: (reading: Reading) => boolean): number =>
  (reading.children ?? []).reduce((sum, child) => sum + countOf(child, counts), Number(counts(reading)))

/** Rewrites one of the file's texts for the renderer and for the width of the screen; answers how many pieces of text it holds. */
function prepare(xml: Document, ratio: number): number {
  makeDrawable(xml)
  narrow(xml, ratio)
  spaceLines(xml)
  return xml.querySelectorAll('t').length
}

const ratioOf = (main?: Document) => Math.min(1, (innerWidth - MARGINS) / paperWidth(main))

/** The same for all texts, by their names. */
function prepareAll(parts: Parts, main: string): Map<string, number> {
  const names = Object.keys(parts).filter(name => TEXTS.test(name) || STYLES.test(name))
  const texts = new Map(names.map(name => [name, readXml(parts, name)]))
  const ratio = ratioOf(texts.get(main))
  const counts = new Map<string, number>()
  for (const [name, xml] of texts) {
    if (TEXTS.test(name)) counts.set(name, prepare(xml, ratio))
    else {
      narrow(xml, ratio)
      spaceLines(xml)
    }
    writeXml(parts, name, xml)
  }
  return counts
}

interface ReadPart {
  path: string
  body?: Reading
  rootElement?: Reading
  notes?: Reading[]
}

function missingIn(read: ReadPart[], counts: Map<string, number>): DocumentView['missing'] {
  let missing: DocumentView['missing']
  for (const { path, body, rootElement, notes = [] } of read) {
    const text = { children: [body, rootElement, ...notes].filter(reading => !!reading) }
    if (countOf(text, ({ type }) => type === 'text') < (counts.get(path) ?? 0)) return 'words'
    if (countOf(text, ({ type }) => type === 'altChunk')) return 'words'
    if (countOf(text, ({ type, children }) => type === 'drawing' && !children?.length)) missing = 'pictures'
  }
  return missing
}

/** In older files text boxes and pictures stand in a drawing, which the cleaning would empty: they move into the text before it. */
function emptyDrawings(text: Element) {
  for (const drawing of text.querySelectorAll('svg:has(foreignObject, image)')) {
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

/** Bullets stand in the styles of their lists. */
function addStyles(styles: Element[]) {
  for (const style of styles) style.textContent = style.textContent.replace(/[\uF000-\uF0FF]/g, sign => bulletOf(sign))
  document.head.append(...styles)
}

/** Further rows of a table stand in one of their own, whose columns are as wide: a browser measures a long one anew for each. */
function alignColumns(table: HTMLTableElement, before: HTMLTableElement) {
  const named = before.querySelectorAll(':scope > colgroup > col')
  // Some programs say nothing of the columns; then the row with the most cells tells.
  const [longest] = [...before.rows].toSorted((a, b) => b.cells.length - a.cells.length)
  const columns = document.createElement('colgroup')
  for (const column of named.length ? named : longest!.cells)
    columns.append(Object.assign(document.createElement('col'), { width: column.getBoundingClientRect().width }))
  table.querySelector(':scope > colgroup')?.remove()
  table.prepend(columns)
  for (const row of table.rows) for (const cell of row.cells) cell.style.width = ''
  // The line between them is drawn once.
  table.style.marginTop = '-1px'
}

const OPTIONS = { ignoreHeight: true, useBase64URL: true, experimental: true, renderAltChunks: false }

export default previewProgram(host => {
  const wrapper = document.createElement('div')
  wrapper.className = 'docx-wrapper'
  /** Texts that tell how many pages there are, which is known at the end. */
  const totals: [Text, string][] = []

  let options: Partial<typeof defaultOptions> = OPTIONS
  let notes = 0
  /** The list of notes that stands behind the whole text; others stand at the foot of their page. */
  let endnotes: Element | undefined
  /** Notes are numbered through all pieces; the renderer begins anew with each. */
  const numberNotes: typeof defaultOptions.h = element => {
    if (typeof element === 'string' || element instanceof Node) return defaultOptions.h(element)
    const { tagName, children = [] } = element
    if (tagName === 'sup' && typeof children[0] === 'string') return defaultOptions.h({ ...element, children: [String(++notes)] })
    const made = defaultOptions.h(element)
    if (tagName === 'ol') (made as HTMLOListElement).start = notes - children.length + 1
    return made
  }

  function nameSigns(page: Element, number: number) {
    const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
    for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
      if (!/[\uE000-\uF0FF]/.test(text.data)) continue
      const known = withKnownSigns(text.data, getComputedStyle(text.parentElement!).fontFamily)
      text.data = known.replaceAll(PAGE_NUMBER, String(number))
      if (text.data.includes(PAGE_COUNT)) totals.push([text, text.data])
      text.data = text.data.replaceAll(PAGE_COUNT, '…')
    }
  }

  /** Draws what has been read last behind what stands there. */
  async function draw(read: object, continuesTable = false) {
    const last = wrapper.lastElementChild?.querySelector(':scope > article')
    const nodes = (await renderDocument(read, { ...options, ignoreFonts: !!last })) as Element[]
    if (!last) addStyles(nodes.filter(({ localName }) => localName === 'style'))
    const text = nodes.at(-1)!
    emptyDrawings(text)
    DOMPurify.sanitize(text, { IN_PLACE: true })
    const [first, ...others] = text.children
    for (const notes of text.querySelectorAll('section > ol'))
      if (endnotes) {
        endnotes.append(...notes.children)
        notes.remove()
      } else notes.parentElement!.querySelector('article')!.append(notes)
    const blocks = first!.querySelector(':scope > article')!.children
    if (continuesTable)
      alignColumns(blocks[0] as HTMLTableElement, last!.querySelector<HTMLTableElement>(':scope > table:last-of-type')!)
    const before = wrapper.childElementCount
    wrapper.append(first!, ...others)
    for (const [i, page] of [first!, ...others].entries()) nameSigns(page, before + i + (last ? 0 : 1))
    if (!last) return
    // The page in which the piece before has ended goes on.
    last.append(...blocks)
    first!.remove()
  }

  let drawing: Drawing | undefined
  return {
    async open(file) {
      const parts = await unpack(new Uint8Array(await file.arrayBuffer()))
      await dropHugePictures(parts)
      const main = Object.keys(parts).find(name => MAIN.test(name)) ?? ''
      const text = parts[main] ? strFromU8(parts[main]) : ''
      const hasEndnotes = text.includes('endnoteReference')
      // Each kind of notes has numbers of its own, which only the renderer tells apart.
      const isWhole = hasEndnotes && text.includes('footnoteReference')
      if (!isWhole) options = { ...OPTIONS, h: numberNotes }
      if (hasEndnotes && !isWhole) endnotes = document.createElement('ol')
      const pieces = cutIntoPieces(text, isWhole ? Infinity : PIECE)
      // The rest of the file is read with the first piece alone.
      const first = pieces.next().value!
      if (text) parts[main] = strToU8(first.xml)
      const counts = prepareAll(parts, main)
      const read = await parseAsync(pack(parts), OPTIONS)
      let missing = missingIn(read.parts, counts)
      // What reviewers remark stands beside the text, and what they strike out is gone from it.
      if (/commentReference|delText/.test(text)) missing = 'words'
      let next = pieces.next().value

      async function finish() {
        if (!next && endnotes) wrapper.querySelector(':scope > :last-child > article')!.append(endnotes)
        if (await dropFailedPictures()) missing ??= 'pictures'
        if (!next)
          for (const [text, content] of totals) text.data = content.replaceAll(PAGE_COUNT, String(wrapper.childElementCount))
        await host.update({ missing })
        return !!next
      }

      drawing = drawOnDemand(async () => {
        if (!next) return false
        const { xml, continuesTable } = next
        next = pieces.next().value
        try {
          const piece = parseXml(xml)
          counts.set(main, prepare(piece, ratioOf(piece)))
          read.documentPart.parseXml(piece.documentElement)
          // The reader of broken texts goes no further than their fault.
          if (piece.querySelector('parsererror')) missing = 'words'
          if (missing !== 'words') missing = missingIn([read.documentPart], counts) ?? missing
          await draw(read, continuesTable)
        } catch {
          missing = 'words'
        }
        return finish()
      })
      document.body.replaceChildren(wrapper, drawing.end)
      await draw(read)
      await finish()
      void drawing.start()
    },
    reach: async id => drawing?.drawUntil(() => !!document.getElementById(id)),
  }
})
