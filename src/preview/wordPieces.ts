// The texts come from strangers: what has no end goes on to the end of the text, or each would be searched for anew.
const TAG =
  /<!--.*?(?:-->|$)|<!\[CDATA\[.*?(?:\]\]>|$)|<(?<end>\/)?(?<name>(?:[\w.-]+:)?(?<kind>\w+)\b)[^"'<>]*(?:"[^"<]*"[^"'<>]*|'[^'<]*'[^"'<>]*)*>/gs
/** Its older form may stand inside. */
const SECTION = /<(\w+:)?sectPr\b(?:[^<>]*\/>|.*?(?:<\/\1sectPr>(?!<\/\1sectPrChange>)|$))/gs
/** Elements that go on behind a cut; all others stay whole. */
const FRAMES = ['document', 'body', 'tbl', 'sdt', 'sdtContent', 'customXml']
const BLOCKS = [...FRAMES, 'p', 'tr']
const CUT_BEHIND = ['p', 'tr', 'tbl']
/** Cells that are merged over more letters are cut, too. */
const LONGEST_MERGED = 500_000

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
const hasMergedCells = (xml: string, at: number, rowEnd: string) => {
  // Looked for to the end of the file, the end of each of many rows would keep a phone busy for minutes.
  const near = xml.slice(at, at + 12_000)
  const end = near.indexOf(rowEnd)
  return /<\w+:vMerge(?![^<>]*restart)/.test(end < 0 ? near : near.slice(0, end))
}

/**
 * Cuts the text of a Word file into documents of their own, as reading a long one at once would keep a phone busy for a minute.
 * Each has the headers and footers of its place.
 */
export function* cutIntoPieces(xml: string, size: number): Generator<WordPiece> {
  const sections = [...xml.matchAll(SECTION)]
  /** What is open here and goes on behind a cut, the outermost first. */
  const frames: Frame[] = []
  /** How many other elements are open here: nothing is cut inside them. */
  let depth = 0
  let start = 0
  /** The heads of the frames in which the piece begins. */
  let opening = ''
  let continuesTable = false
  for (const { 0: tag, index, groups } of xml.matchAll(TAG)) {
    const { end, name, kind } = groups as { end?: string; name?: string; kind?: string }
    if (!name || !kind) continue
    const frame = frames.at(-1)
    if (frame && !depth && !end && BLOCKS.includes(kind)) frame.head ||= xml.slice(frame.start, index)

    const isEmpty = tag.endsWith('/>')
    if (!isEmpty) {
      if (depth || !FRAMES.includes(kind)) depth += end ? -1 : 1
      else if (end) frames.pop()
      else frames.push({ name, start: index, head: '' })
    }

    const next = index + tag.length
    const endsBlock = !depth && (end || isEmpty) && CUT_BEHIND.includes(kind)
    if (!endsBlock || next - start < size) continue
    const endsTable = xml.startsWith('</', next)
    if (kind === 'tr' && (endsTable || (next - start < LONGEST_MERGED && hasMergedCells(xml, next, tag)))) continue
    const section = sections.find(({ index }) => index >= next)?.[0] ?? ''
    const closing = frames.toReversed().map(({ name }) => (name.endsWith('body') ? `${section}</${name}>` : `</${name}>`))
    yield { xml: opening + xml.slice(start, next) + closing.join(''), continuesTable }
    start = next
    opening = frames.map(({ head }) => head).join('')
    continuesTable = kind === 'tr'
  }
  yield { xml: opening + xml.slice(start), continuesTable }
}
