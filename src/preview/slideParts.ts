import { strFromU8 } from 'fflate'
import type { Parts } from './officeFile'
import { chooseForm, create, readXml, valueOf, writeXml } from './officeXml'
import { bulletOf, withKnownSigns } from './signs'

const PRESENTATION = 'ppt/presentation.xml'
const SLIDE = /^ppt\/slides\/[^/]+\.xml$/
/** What stands behind the slides. */
const MODELS = /^ppt\/slide(?:Layouts|Masters)\/[^/]+\.xml$/

/** No screen shows more on one slide, and drawing them stops the whole app. */
const MOST_LETTERS = 50_000
/** The format's own unit of length. */
const PER_POINT = 12_700
const USUAL_SIZE = 18
/** The room around the text of a cell: above and below together, and left and right. */
const CELL_PADDING = 91_440
const CELL_SIDES = 182_880

const lengthOf = (element: Element, name: string) => Number(valueOf(element, name)) || 0

/** The size of a text in points. */
const sizeOf = (text: Element) => lengthOf(text.querySelector('[sz]') ?? text, 'sz') / 100 || USUAL_SIZE

/** Letters of the Latin alphabet take half the room of others. */
const widthOf = (text: string, size: number) =>
  [...text].reduce((sum, letter) => sum + (letter < '\u2E80' ? 0.55 : 1), 0) * size * PER_POINT

function heightOf(cell: Element, width: number): number {
  let height = CELL_PADDING
  for (const line of cell.querySelectorAll('p')) {
    const size = sizeOf(line)
    height += Math.max(1, Math.ceil(widthOf(line.textContent, size) / (width - CELL_SIDES))) * size * 1.2 * PER_POINT
  }
  return height
}

/** Rows are as high as their text needs; the height that the deck names is only the least. */
function growRows(table: Element) {
  const widths = Array.from(table.querySelectorAll('gridCol'), column => lengthOf(column, 'w'))
  for (const row of table.querySelectorAll('tr')) {
    const heights = Array.from(row.querySelectorAll('tc'), (cell, i) => {
      const columns = lengthOf(cell, 'gridSpan') || 1
      const width = widths.slice(i, i + columns).reduce((sum, one) => sum + one, 0)
      return lengthOf(cell, 'rowSpan') > 1 ? 0 : heightOf(cell, width)
    })
    row.setAttribute('h', String(Math.round(Math.max(lengthOf(row, 'h'), ...heights))))
  }
}

const relationsOf = (name: string) => name.replace(/[^/]+$/, '_rels/$&.rels')

/** The name of the part that another one calls by this path. */
function resolve(path: string, from: string): string {
  const folders = path.startsWith('/') ? [] : from.split('/').slice(0, -1)
  for (const step of path.split('/'))
    if (step === '..') folders.pop()
    else if (step && step !== '.') folders.push(step)
  return folders.join('/')
}

/** The names of the parts to which this one leads, by the ids that it has for them. */
const partsBehind = (parts: Parts, name: string): Map<string | undefined, string> =>
  new Map(
    Array.from(readXml(parts, relationsOf(name)).querySelectorAll('Relationship:not([TargetMode=External])'), relation => [
      valueOf(relation, 'Id'),
      resolve(valueOf(relation, 'Target') ?? '', name),
    ]),
  )

/** A diagram may bring its finished drawing along, whose file bears the number of its data. */
function drawDiagram(frame: Element, drawing: Document) {
  const shapes = drawing.querySelectorAll('spTree > :not(nvGrpSpPr, grpSpPr)')
  const place = frame.querySelector('xfrm')
  const size = place?.querySelector('ext')
  if (!shapes.length || !size) return
  const inside = create(size, ['chExt'])
  for (const { name, value } of size.attributes) inside.setAttribute(name, value)
  place!.append(create(size, ['chOff']), inside)
  frame.replaceWith(create(frame, ['grpSp'], create(frame, ['grpSpPr'], place!), ...shapes))
}

/** A shape's style names the colour of its text, usually white on blue. */
function colourText(colour: Element) {
  const styles = colour.closest('sp')?.querySelector(':scope > txBody > lstStyle')
  if (styles && !styles.firstElementChild)
    styles.append(create(styles, ['lvl1pPr', 'defRPr', 'solidFill'], colour.cloneNode(true)))
}

function nameBullet(bullet: Element) {
  const font = valueOf(bullet.parentElement!.querySelector(':scope > buFont'), 'typeface') ?? ''
  if (/^(?:Wingdings|Webdings|Symbol)/.test(font)) bullet.setAttribute('char', bulletOf(valueOf(bullet, 'char') ?? '', font))
}

/** Rewrites a slide so that the renderer finds all that it can draw. */
function makeDrawable(parts: Parts, name: string) {
  const xml = readXml(parts, name)
  if (xml.documentElement.textContent.length > MOST_LETTERS) throw new Error('Too large')
  xml.querySelectorAll('blipFill AlternateContent, AlternateContent:has(> * > blipFill)').forEach(chooseForm)
  xml.querySelectorAll('tbl').forEach(growRows)
  // Without a scale nothing was shrunk; the renderer would shrink by itself, far too much.
  for (const fit of xml.querySelectorAll('normAutofit:not([fontScale])')) fit.replaceWith(create(fit, ['noAutofit']))
  xml.querySelectorAll('buChar').forEach(nameBullet)
  for (const text of xml.querySelectorAll('t'))
    text.textContent = withKnownSigns(text.textContent, valueOf(text.parentElement!.querySelector('sym'), 'typeface') ?? '')
  for (const diagram of xml.querySelectorAll('graphicFrame relIds')) {
    const data = partsBehind(parts, name).get(valueOf(diagram, 'dm')) ?? ''
    drawDiagram(diagram.closest('graphicFrame')!, readXml(parts, data.replace(/data(\d*\.xml)$/, 'drawing$1')))
  }
  xml.querySelectorAll('style > fontRef > *').forEach(colourText)
  writeXml(parts, name, xml)
}

const DRAWN = /^ppt\/(?:slides|charts)\/[^/]+\.xml$/
/** Formulas, and what the axes of charts are called. */
const PASSED_OVER = 'oMath, catAx > title, valAx > title, dateAx > title'

/** Whether a slide holds what the renderer leaves out without a word. */
export const hasMoreThanDrawn = (parts: Parts): boolean =>
  Object.keys(parts).some(name => DRAWN.test(name) && !!readXml(parts, name).querySelector(PASSED_OVER))

const isHidden = (slide: Uint8Array | undefined) =>
  /<(?:\w+:)?sld [^>]*show="(?:0|false)"/.test(strFromU8(slide?.subarray(0, 5000) ?? new Uint8Array()))

/** A presentation of this slide alone, with all that it leads to. */
function partsOf(parts: Parts, slide: string): Parts {
  const taken: Parts = {}
  function take(name: string) {
    if (!parts[name] || taken[name] || (SLIDE.test(name) && name !== slide)) return
    taken[name] = parts[name]
    const relations = relationsOf(name)
    if (!parts[relations]) return
    taken[relations] = parts[relations]
    partsBehind(parts, name).forEach(take)
  }
  for (const name of ['[Content_Types].xml', '_rels/.rels', PRESENTATION]) take(name)
  return taken
}

/**
 * Cuts a presentation into one for each slide, as reading a long one at once would keep a phone busy for many seconds.
 * The author's hidden slides stay hidden, unless there are no others.
 */
export function* cutIntoSlides(parts: Parts): Generator<Parts> {
  for (const name of Object.keys(parts)) if (MODELS.test(name)) makeDrawable(parts, name)
  const xml = readXml(parts, PRESENTATION)
  const names = partsBehind(parts, PRESENTATION)
  const slides = Array.from(xml.querySelectorAll('sldId'), id => ({ id, name: names.get(id.getAttribute('r:id') ?? '') ?? '' }))
  const list = slides[0]?.id.parentElement
  const shown = slides.filter(({ name }) => !isHidden(parts[name]))
  for (const { id, name } of shown.length ? shown : slides) {
    makeDrawable(parts, name)
    list!.replaceChildren(id)
    writeXml(parts, PRESENTATION, xml)
    yield partsOf(parts, name)
  }
}
