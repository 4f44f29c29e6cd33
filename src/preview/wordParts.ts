import { chooseForm, create, valueOf } from './officeXml'

/** Frames around words, which the renderer would pass over together with the words. */
const FRAMES = 'sdt, sdtContent, customXml, smartTag, fldSimple, ins, moveTo'
/** What it knows under another name. */
const OTHER_NAMES = { ptab: 'tab', group: 'shape', roundrect: 'shape', object: 'pict' }
const LENGTHS = ['left', 'right', 'start', 'end', 'hanging', 'firstLine', 'pos', 'w']

/** Letters that stand for numbers which only the finished drawing knows. */
export const PAGE_NUMBER = '\uE000'
export const PAGE_COUNT = '\uE001'

function rename(element: Element, name: string) {
  const renamed = create(element, [name], ...element.childNodes)
  for (const attribute of element.attributes) renamed.setAttributeNode(attribute.cloneNode() as Attr)
  element.replaceWith(renamed)
}

/** What a form field shows that brings no text along: a box, ticked or not, or the chosen line of a list. */
function formText(field: Element): string {
  const box = field.querySelector('checkBox')
  const tick = box?.querySelector('checked') ?? box?.querySelector('default')
  if (box) return tick && !/^(?:0|false|off)$/.test(valueOf(tick) ?? '') ? '☑' : '☐'
  const list = field.querySelector('ddList')
  return valueOf(list?.querySelectorAll('listEntry')[Number(valueOf(list.querySelector('result')) ?? 0)]) ?? ''
}

function pageSign(code = ''): string | undefined {
  const field = /^\s*(NUM)?PAGES?\b/.exec(code)
  return field ? (field[1] ? PAGE_COUNT : PAGE_NUMBER) : undefined
}

/** Fields show the text that they bring along. Pages are counted anew: here they are longer than on paper. */
function fillFields(xml: Document) {
  for (const field of xml.querySelectorAll('fldSimple')) {
    const sign = pageSign(valueOf(field, 'instr'))
    if (sign) field.replaceChildren(create(field, ['r', 't'], sign))
  }
  let isCounted = false
  for (const element of xml.querySelectorAll('instrText, fldChar, t')) {
    if (element.localName === 't') {
      if (isCounted) element.remove()
      continue
    }
    const sign = element.localName === 'instrText' && pageSign(element.textContent)
    const text = sign || formText(element)
    if (sign) isCounted = true
    else if (valueOf(element, 'fldCharType') === 'end') isCounted = false
    if (text) element.replaceWith(create(element, ['t'], text))
    else element.remove()
  }
}

/** Rewrites a text of a Word file so that the renderer finds all that it can draw. */
export function makeDrawable(xml: Document): void {
  xml.querySelectorAll('AlternateContent').forEach(chooseForm)
  for (const gone of xml.querySelectorAll('moveFrom')) gone.remove()
  fillFields(xml)
  for (const frame of xml.querySelectorAll(FRAMES)) frame.replaceWith(...frame.childNodes)
  // The renderer raises the numbers of notes by itself, and counts those twice that the text raises too.
  for (const raised of xml.querySelectorAll('r:has(> footnoteReference, > endnoteReference) vertAlign')) raised.remove()
  // Words with their sound above.
  for (const word of xml.querySelectorAll('ruby')) {
    word.parentElement!.before(...word.querySelector('rubyBase')!.childNodes)
    word.remove()
  }
  for (const box of xml.querySelectorAll('drawing txbxContent')) {
    const drawing = box.closest('drawing')!
    drawing.before(create(drawing, ['pict', 'shape', 'textbox'], box))
    if (!drawing.querySelector('pic')) drawing.remove()
  }
  // Headings in letters that are bent or shaded; watermarks are made of them, too.
  for (const art of xml.querySelectorAll(':not([id*=WaterMark]) > textpath[string]'))
    art.replaceWith(create(art, ['textbox', 'txbxContent', 'p', 'r', 't'], art.getAttribute('string')!))
  // Some programs put a picture of nothing into each text box.
  for (const picture of xml.querySelectorAll('imagedata'))
    if (!valueOf(picture, 'id') && !valueOf(picture, 'relid')) picture.remove()
  for (const [name, known] of Object.entries(OTHER_NAMES))
    for (const element of xml.querySelectorAll(name)) rename(element, known)
}

/** How wide the lines of a document are on paper, in pixels. */
export function paperWidth(xml: Document | undefined): number {
  const section = Array.from(xml?.querySelectorAll('sectPr') ?? []).pop()
  const margins = section?.querySelector('pgMar')
  const [page = 11906, left = 1800, right = 1800] = [
    valueOf(section?.querySelector('pgSz'), 'w'),
    valueOf(margins, 'left'),
    valueOf(margins, 'right'),
  ].map(width => Number(width) || undefined)
  return (page - left - right) / 15
}

/** Indents and tab stops are measured on paper; on a narrower page they take the same part of the line. */
export function narrow(xml: Document, ratio: number): void {
  for (const element of xml.querySelectorAll('ind, tblInd, tabs > tab'))
    for (const attribute of element.attributes) {
      // An indent of so many letters stays one.
      if (!LENGTHS.includes(attribute.localName) || (attribute.localName === 'firstLine' && valueOf(element, 'firstLineChars')))
        continue
      if (Number(attribute.value)) attribute.value = String(Math.trunc(Number(attribute.value) * ratio))
    }
}

/** How high the lines of usual fonts are for the size of their letters. */
const LINE_HEIGHT = 1.3

/** Office programs space lines by their own height, the renderer by the size of their letters: single ones would touch. */
export function spaceLines(xml: Document): void {
  for (const spacing of xml.querySelectorAll('spacing')) {
    const named = (name: string) => Array.from(spacing.attributes).find(({ localName }) => localName === name)
    const line = named('line')
    if (!line || !['auto', undefined].includes(named('lineRule')?.value)) continue
    line.value = String(Math.round(Number(line.value) * LINE_HEIGHT))
    spacing.setAttributeNS(line.namespaceURI, line.name.replace('line', 'lineRule'), 'auto')
  }
}
