import type { Parts } from './officeFile'
import { chooseForm, create, readXml, valueOf, writeXml } from './officeXml'
import { bulletOf, withKnownSigns } from './signs'

const SLIDES = /^ppt\/slide(?:s|Layouts|Masters)\/[^/]+\.xml$/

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

/** The name of the part that a relation of this one leads to. */
function partBehind(parts: Parts, name: string, id: string | null | undefined): string {
  const relations = readXml(parts, name.replace(/[^/]+$/, '_rels/$&.rels')).querySelectorAll('Relationship')
  const target = valueOf(
    Array.from(relations).find(relation => valueOf(relation, 'Id') === id),
    'Target',
  )
  return target ? new URL(target, `file:///${name}`).pathname.slice(1) : ''
}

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

/** The author's hidden slides stay hidden, unless there are no others. */
function dropHiddenSlides(parts: Parts) {
  const name = 'ppt/presentation.xml'
  const xml = readXml(parts, name)
  const slides = [...xml.querySelectorAll('sldId')]
  const hidden = slides.filter(slide => {
    const { documentElement } = readXml(parts, partBehind(parts, name, slide.getAttribute('r:id')))
    return /^(?:0|false)$/.test(valueOf(documentElement, 'show') ?? '')
  })
  if (hidden.length === slides.length) return
  for (const slide of hidden) slide.remove()
  writeXml(parts, name, xml)
}

/** Rewrites the slides so that the renderer finds all that it can draw. */
export function makeSlidesDrawable(parts: Parts): void {
  dropHiddenSlides(parts)
  for (const name of Object.keys(parts).filter(name => SLIDES.test(name))) {
    const xml = readXml(parts, name)
    xml.querySelectorAll('blipFill AlternateContent, AlternateContent:has(> * > blipFill)').forEach(chooseForm)
    xml.querySelectorAll('tbl').forEach(growRows)
    xml.querySelectorAll('buChar').forEach(nameBullet)
    for (const text of xml.querySelectorAll('t'))
      text.textContent = withKnownSigns(text.textContent, valueOf(text.parentElement!.querySelector('sym'), 'typeface') ?? '')
    for (const diagram of xml.querySelectorAll('graphicFrame relIds')) {
      const data = partBehind(parts, name, valueOf(diagram, 'dm'))
      drawDiagram(diagram.closest('graphicFrame')!, readXml(parts, data.replace(/data(\d*\.xml)$/, 'drawing$1')))
    }
    xml.querySelectorAll('style > fontRef > *').forEach(colourText)
    writeXml(parts, name, xml)
  }
}
