import { HTML_TAGS } from '@/components/htmlTags'

const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#039;' }

export const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, character => ENTITIES[character]!)

const DECODED: Readonly<Record<string, string>> = {
  '&gt;': '>',
  '&lt;': '<',
  '&amp;': '&',
  '&quot;': '"',
  '&#039;': "'",
  '&nbsp;': ' ',
}

/** The service writes some characters as HTML does. */
export const decodeHtmlEntities = (text: string): string =>
  text.replace(/&(?:gt|lt|amp|quot|#039|nbsp);/g, entity => DECODED[entity]!)

const ARROWS: Readonly<Record<string, string>> = {
  '-->': ' → ',
  '<--': ' ← ',
  '==>': ' ⇒ ',
  '<|--': ' ◁── ',
  '--|>': ' ──▷ ',
}

/** An address in round brackets, which may hold a pair of its own, and perhaps a title behind it. */
const address = (name: string) => String.raw`\((?<${name}>(?:[^()\s]|\([^()\s]*\))+)(?:\s+"[^"]*")?\)`

/** What a mark must stand before. So 张**、李** only hides parts of names. */
const WORD = String.raw`(?=[^\s*_、，。；：！？）】」』”,.;:!?)])`
/** Between the factors of 销售额=客单价*客流量*转化率 nothing is stressed, nor between those of 计算方式：单价*数量*折扣率. */
const FORMULA = /(?:[=＝]|(?:计算|公式|算法)[^\n，。；：:]{0,8}[：:])[^\n，。；]{0,80}/.source
const NOT_IN_FORMULA = String.raw`(?<!${FORMULA}[\p{L}\d)）]\*[^*_]+\*${WORD})`

/** Tags that go while the words between them stay. */
const DROPPED_TAGS = [
  'abbr address article aside big button caption center cite col colgroup dd details dfn dl dt figcaption figure font footer',
  'header kbd label main nav q samp section strike summary time tt var',
].flatMap(names => names.split(' '))

const tags = (names: string[]) =>
  String.raw`</?(?:${names.join('|')})(?:\s+(?:open|nowrap|[a-z-]+=(?:"[^"]*"|'[^']*'|[^\s"'<>=]+)))*\s*/?>`
const DROPPED = `<!--(?:(?!-->).)*-->|${tags(DROPPED_TAGS)}`

const LINE_END =
  /^<(?:[bh]r|\/(?:address|article|blockquote|caption|center|d[dlt]|div|fig\w+|h\d|li|[ou]l|p|pre|section|summary|table|tr))\b/i

/** What stands for a tag in plain text. Without it the figures of two lines or cells would become one. */
export const spaceOfTag = (tag: string): string => (LINE_END.test(tag) ? '\n' : /^<\/t[dh]\b/i.test(tag) ? ' ' : '')

/** A line without a word for the reader. */
export const isOnlyTags = (line: string): boolean => ONLY_DROPPED.test(line)
const ONLY_DROPPED = new RegExp(String.raw`^\s*(?:(?:${DROPPED})\s*)+$`, 'i')

/** All that is more than its letters within a line. The first form that fits counts. */
const MARKS = new RegExp(
  [
    '`(?<code>[^`]+)`',
    String.raw`\\(?<sign>[*_~#])`,
    String.raw`!\[(?<alt>[^\]]*)\]${address('src')}`,
    String.raw`\[(?<label>[^\]]+)\]${address('href')}`,
    // These are no marks: snake_case, 3*5*7, 138****5678, and a line to fill in.
    String.raw`(?<![a-z\d])(?:[a-z\d]+(?:[*_][a-z\d]+)+|\d+\*\*\d+)`,
    '[*_]{4,}',
    String.raw`(?<two>\*\*|__)(?<strong>\*?${WORD}.+?)\k<two>(?!\*)`,
    String.raw`(?<one>[*_])${WORD}(?<em>[^*_]+)(?<=\S)\k<one>(?![a-z\d])${NOT_IN_FORMULA}`,
    '~~(?<del>[^~]+)~~(?<gap> ?)',
    String.raw`<(?<kind>core|mem|detail)>(?<phrase>.*?)</\k<kind>>`,
    `(?<dropped>${DROPPED})`,
    String.raw`(?<arrow><\|--|--\|>|<--|-->|==>)`,
    `(?<tag>${tags([...HTML_TAGS, 'core', 'mem', 'detail'])})`,
    '[&<>]',
  ].join('|'),
  'gisu',
)

type Groups = Partial<Record<string, string>>

const replaceMarks = (text: string, write: (groups: Groups, match: string) => string): string =>
  text.replace(MARKS, (match, ...rest) => write(rest.at(-1) as Groups, match))

/** The text of a line, or of several that belong together, as HTML. Tags pass unless they are to be read. */
export const inlineHtml = (text: string, passTags = true): string =>
  replaceMarks(text, ({ code, sign, src, alt, label, href, strong, em, del, gap, kind, phrase, dropped, arrow, tag }, match) => {
    if (dropped && passTags) return ''
    if (sign) return sign
    if (code) return `<code>${escapeHtml(code)}</code>`
    if (src) return `<img src="${escapeHtml(src)}" alt="${escapeHtml(alt!)}" loading="lazy">`
    if (href) return `<a href="${escapeHtml(href)}">${inlineHtml(label!, passTags)}</a>`
    if (strong) return `<strong>${inlineHtml(strong, passTags)}</strong>`
    if (em) return `<em>${inlineHtml(em, passTags)}</em>`
    if (del) return `<del>${inlineHtml(del, passTags)}</del>${gap}`
    if (kind) return `<span class="qz-semantic-tag qz-${kind.toLowerCase()}">${inlineHtml(phrase!, false)}</span>`
    if (arrow) return ARROWS[arrow]!
    return tag && passTags ? tag : escapeHtml(match)
  })

/** The same text without its marks, and without what is struck out. */
export const inlinePlainText = (text: string): string =>
  replaceMarks(text, ({ code, sign, alt, label, strong, em, del, phrase, dropped, arrow, tag }, match) => {
    if (del) return ''
    const marked = label ?? strong ?? em ?? phrase
    if (marked !== undefined) return inlinePlainText(marked)
    return code ?? sign ?? alt ?? (arrow ? ARROWS[arrow]! : (tag ?? dropped) ? spaceOfTag(match) : match)
  })
