const TAG =
  /<!--.*?-->|<!\[CDATA\[.*?\]\]>|<(?<end>\/)?(?<name>(?:[\w.-]+:)?(?<kind>\w+))[^"'>]*(?:"[^"]*"[^"'>]*|'[^']*'[^"'>]*)*>/gs
/** Its older form may stand inside. */
const SECTION = /<(\w+:)?sectPr\b(?:[^>]*\/>|.*?<\/\1sectPr>(?!<\/\1sectPrChange>))/gs
/** Elements that go on behind a cut; all others stay whole. */
const FRAMES = ['document', 'body', 'tbl', 'sdt', 'sdtContent', 'customXml']
const BLOCKS = [...FRAMES, 'p', 'tr']

interface Frame {
  name: string
  start: number
  /** What stands before its first block: its own tag and its properties. */
  head: string
}

export interface WordPiece {
  xml: string
  /** It begins with further rows of the table in which the piece before it has ended. */
  continuesTable: boolean
}

/** Whether the row that follows holds cells of the row before it. */
const hasMergedCells = (xml: string, at: number, rowEnd: string) =>
  /vMerge(?![^>]*restart)/.test(xml.slice(at, Math.max(at, xml.indexOf(rowEnd, at))))

/**
 * Cuts the text of a Word file into documents of their own, as reading a long one at once would keep a phone busy for a minute.
 * Each has the headers and footers of its place.
 */
export function* cutIntoPieces(xml: string, size: number): Generator<WordPiece> {
  const sections = [...xml.matchAll(SECTION)]
  const frames: Frame[] = []
  let wholes = 0
  let start = 0
  let opening = ''
  let continuesTable = false
  for (const { 0: tag, index, groups } of xml.matchAll(TAG)) {
    const { end, name, kind } = groups as { end?: string; name?: string; kind?: string }
    if (!name || !kind) continue
    if (!wholes && !end && BLOCKS.includes(kind)) {
      const frame = frames.at(-1)
      if (frame) frame.head ||= xml.slice(frame.start, index)
    }
    const isEmpty = tag.endsWith('/>')
    if (!isEmpty) {
      if (wholes || !FRAMES.includes(kind)) wholes += end ? -1 : 1
      else if (end) frames.pop()
      else frames.push({ name, start: index, head: '' })
    }
    const next = index + tag.length
    if (wholes || !(end || isEmpty) || next - start < size || !['p', 'tr', 'tbl'].includes(kind)) continue
    if (kind === 'tr' && (xml.startsWith('</', next) || hasMergedCells(xml, next, tag))) continue
    const section = sections.find(({ index }) => index >= next)?.[0] ?? ''
    const closing = frames.map(({ name }) => (name.endsWith('body') ? `${section}</${name}>` : `</${name}>`)).reverse()
    yield { xml: opening + xml.slice(start, next) + closing.join(''), continuesTable }
    start = next
    opening = frames.map(({ head }) => head).join('')
    continuesTable = kind === 'tr'
  }
  yield { xml: opening + xml.slice(start), continuesTable }
}
