import { fieldsOf, parseJson, textOf } from '@/core/answer'

/** A web page that the agent read for its answer. */
export interface SearchHit {
  /** Counts from 1 through all lists of the answer. */
  index: number
  title: string
  url: string
  icon: string
}

export interface StreamAnswerParts {
  thinkContent: string
  resultContent: string
  searchLinks: SearchHit[]
  /** How many web pages were searched, also where their list cannot be read. */
  searchCount: number
  /** The agent says that the answer may be exported. */
  exportable: boolean
}

/** What means more than its letters: the agent's marks, code fences, and a list that may be one of web pages. */
const MARK = /quorvane_?(think|result|search)|exportable\s*=\s*(true|false)|```|\[(?=\s*\{)/i
const SECTION = /quorvane_?(?:think|result)/i

/** Matches any beginning of a word. */
const begun = (word: string): string => [...word].reduceRight((rest, letter) => `(?:${letter}${rest})?`, '')
/** A mark that has not arrived in full. */
const BEGUN_MARK = new RegExp(
  [
    `q${begun('uorvane_')}`,
    `quorvane_?(?:${['think', 'result', 'search'].map(begun).join('|')})`,
    `e${begun('xportable')}`,
    `exportable\\s*(?:=\\s*(?:${begun('true')}|${begun('false')}))?`,
    '`{1,2}',
    '\\[\\s*',
  ]
    .map(form => `${form}$`)
    .join('|'),
  'i',
)

/** The beginning of a mark that can be no word, where the text has broken off. */
const BROKEN_MARK = /(?:quorvane_|exportable\s*=)\s*\w*$/i
/** Its first letters are none either where they stand alone on their line. */
const BROKEN_NAME = /^quo?r?v?a?n?$/i

/** Strings are skipped whole: titles hold brackets too. One that has not ended yet runs to the end. */
const BRACKET_OR_STRING = /[[\]]|"(?:[^"\\]|\\[^])*(?:"|\\?$)/g

/** The text from the "[" at a position to the "]" that closes it; undefined while that is missing. */
function matchBracketBlock(text: string, position: number, signs = BRACKET_OR_STRING): string | undefined {
  signs.lastIndex = position
  for (let depth = 0, match; (match = signs.exec(text));) {
    if (match[0] === '[') depth++
    else if (match[0] === ']' && --depth === 0) return text.slice(position, signs.lastIndex)
  }
}

const listIn = (json = ''): unknown[] => {
  const value = parseJson(json)
  return Array.isArray(value) ? value : []
}

/** The web pages of a list, numbered in its order. */
export const readSearchHits = (list: unknown[]): SearchHit[] =>
  list
    .filter(hit => typeof hit === 'object' && hit)
    .map((hit, i) => {
      const { title, site_name, url, icon } = fieldsOf(hit)
      return { index: i + 1, title: textOf(title, site_name), url: textOf(url), icon: textOf(icon) }
    })

const HIT_KEY = /"(?:index|title|url)"/
/** How far into an unmarked list one of the keys must show for it to be one of web pages. */
const KEY_DISTANCE = 120
const HIT_FIELDS = ['title', 'url', 'index', 'site_name']

const SECTIONS = ['loose', 'think', 'result'] as const

/**
 * Reads an answer of the agent while it arrives. Its thoughts, its result, the web pages that it read and the right to export
 * it stand in one text, each behind a mark, and the text may be cut anywhere. Every piece is read once.
 */
export class AnswerText {
  private texts = { loose: '', think: '', result: '' }
  private section: (typeof SECTIONS)[number] = 'loose'
  private links: SearchHit[] = []
  private unlistedHits = 0
  private exportable = false
  /** In a code block lists are what the user asked for. */
  private isCode = false
  /** The end of the text so far, which only what follows can explain. */
  private rest = ''

  /** Without text: nothing more comes, and what still waits is what it looks like. */
  take(chunk?: string): this {
    const isLast = chunk === undefined
    this.rest += chunk ?? ''
    for (let mark; (mark = MARK.exec(this.rest));) {
      this.write(this.rest.slice(0, mark.index))
      this.rest = this.rest.slice(mark.index)
      const length = this.read(mark, isLast)
      if (length === undefined) return this
      this.rest = this.rest.slice(length)
    }
    const isAlone = /(?:^|\n)$/.test(this.texts[this.section])
    const end = this.rest.search(!isLast ? BEGUN_MARK : isAlone && BROKEN_NAME.test(this.rest) ? BROKEN_NAME : BROKEN_MARK)
    this.write(end < 0 ? this.rest : this.rest.slice(0, end))
    this.rest = end < 0 ? '' : this.rest.slice(end)
    return this
  }

  /**
   * `isDeepThinking`: as long as no mark says otherwise, the agent is thinking; some are only until they have found web pages.
   */
  parts(isDeepThinking: boolean | 'untilFound' = false): StreamAnswerParts {
    const { loose, think, result } = this.texts
    const searchCount = this.links.length || this.unlistedHits
    const isThinking = isDeepThinking === 'untilFound' ? !searchCount : isDeepThinking
    const hasMarks = this.section !== 'loose'
    const [thoughts, answer] = hasMarks ? [think, result] : isThinking ? [loose, ''] : ['', loose]
    return {
      thinkContent: thoughts.trimEnd(),
      resultContent: answer.trimEnd(),
      searchLinks: this.links,
      searchCount,
      exportable: this.exportable,
    }
  }

  private write(text: string): void {
    this.texts[this.section] += this.texts[this.section] ? text : text.trimStart()
  }

  /** Takes the mark at the start of `rest`; answers how much text it takes up, undefined while that is open. */
  private read([mark, kind, exportable]: RegExpExecArray, isLast: boolean): number | undefined {
    if (exportable) this.exportable = exportable.toLowerCase() === 'true'
    else if (mark === '```') {
      this.isCode = !this.isCode
      this.write(mark)
    } else if (mark === '[') return this.readList(isLast)
    else if (kind!.toLowerCase() === 'search') return this.readHits(mark.length, isLast)
    else {
      // The result runs to the end, whatever is marked in it.
      const section = kind!.toLowerCase() as 'think' | 'result'
      if (SECTIONS.indexOf(section) > SECTIONS.indexOf(this.section)) this.section = section
      this.isCode = false
    }
    return mark.length
  }

  /** The list behind a search mark. One that breaks off is dropped, up to the next section. */
  private readHits(markLength: number, isLast: boolean): number | undefined {
    const start = this.rest.slice(markLength).search(/\S/) + markLength
    if (start < markLength) return isLast ? markLength : undefined
    if (this.rest[start] !== '[') return markLength
    const nextSection = this.rest.search(SECTION)
    const isOver = isLast || nextSection >= 0
    const text = nextSection < 0 ? this.rest : this.rest.slice(0, nextSection)
    // A single quotation mark in a title hides the end of the list.
    const block = matchBracketBlock(text, start) ?? (isOver ? matchBracketBlock(text, start, /[[\]]/g) : undefined)
    if (!block) return isOver ? text.length : undefined
    const hits = listIn(block)
    if (hits.length) this.links = readSearchHits([...this.links, ...hits])
    else this.unlistedHits += block.match(/"index"\s*:\s*\d/g)?.length ?? 0
    return start + block.length
  }

  /** An unmarked list: dropped when it is one of web pages, else text. */
  private readList(isLast: boolean): number | undefined {
    const head = this.rest.slice(0, KEY_DISTANCE)
    const mayBeHits = !this.isCode && (HIT_KEY.test(head) || head.length < KEY_DISTANCE)
    const block = mayBeHits ? matchBracketBlock(this.rest, 0) : undefined
    if (mayBeHits && !block && !isLast && !SECTION.test(this.rest)) return
    const list = block && HIT_KEY.test(head) ? listIn(block) : []
    if (HIT_FIELDS.some(field => field in fieldsOf(list[0]))) {
      this.unlistedHits += list.length
      return block!.length
    }
    this.write('[')
    return 1
  }
}

/** The sections of a whole answer. */
export const splitThinkResult = (text: string): StreamAnswerParts => new AnswerText().take(text).take().parts()
