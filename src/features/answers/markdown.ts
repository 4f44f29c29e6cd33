import { decodeHtmlEntities, escapeHtml, inlineHtml, isOnlyTags } from './inlineMarks'

const maxTitleSpan = (text: string): string => `<span class="qz-max-title">${inlineHtml(text)}</span>`

const textLines = (lines: string[]): string => inlineHtml(lines.join('\n')).replaceAll('\n', '<br>')

function renderTableHtml(lines: string[]): string {
  const rows: Record<'th' | 'td', string> = { th: '', td: '' }
  let kind: 'th' | 'td' = 'th'
  for (const line of lines) {
    if (/^[\s|:-]*$/.test(line)) {
      if (line.includes('-')) kind = 'td'
      continue
    }
    const cells = line
      .trim()
      .replace(/^\||\|$/g, '')
      .split('|')
    rows[kind] += `<tr>${cells.map(cell => `<${kind}>${inlineHtml(cell.trim())}</${kind}>`).join('')}</tr>`
  }
  const head = rows.th && `<thead>${rows.th}</thead>`
  const body = rows.td && `<tbody>${rows.td}</tbody>`
  return head || body ? `<div class="table-scroll-container"><table>${head}${body}</table></div>` : ''
}

/** Whether an item belongs to one above it, which may stand in another list. A single blank before the first item says nothing. */
const isBelow = (line: string, [first]: string[]): boolean => line.search(/\S/) > Math.min(1, first!.search(/\S/))
const SUB = ' class="qz-sub"'

/**
 * The items of a numbered list are the section titles of a text that has no others, unless the first stresses words of its own.
 * They keep their numbers, which others may refer to; one that repeats itself stands for the next.
 */
function renderNumberedList(lines: string[], hasTitles: boolean): string {
  const areTitles = !hasTitles && !lines[0]!.includes('**')
  const start = parseInt(lines[0]!) || 1
  /** The last item, and the last of those below it. */
  const last: { written: number; number: number }[] = []
  let counted = start - 1
  const items = lines.map(line => {
    const level = Number(isBelow(line, lines))
    const written = parseInt(line) || 1
    const before = last[level]
    const number = before?.written === written ? before.number + 1 : written
    last.length = level
    last[level] = { written, number }
    const given = (level ? SUB : '') + (number === counted + 1 ? '' : ` value="${number}"`)
    counted = number
    const text = line.replace(/^\s*\d+\.\s+/, '')
    return `<li${given}>${areTitles && !level ? maxTitleSpan(text) : inlineHtml(text)}</li>`
  })
  return `<ol${areTitles ? ' class="qz-max-ol"' : ''}${start === 1 ? '' : ` start="${start}"`}>${items.join('')}</ol>`
}

const codeHtml = (language: string, code: string): string => {
  const name = language.toLowerCase() || 'plaintext'
  return `<pre data-language="${name}"><code class="language-${name}">${escapeHtml(decodeHtmlEntities(code).trim())}</code></pre>`
}

interface Form {
  begins: RegExp
  html: (lines: string[], hasTitles: boolean) => string
  /** Takes a single line; without it, all lines in a row that begin so. */
  isLine?: true
  isTitle?: true
  /** Takes every line up to one like this. */
  until?: RegExp
}

/** What the lines of a text can be; the first form that fits counts. Lists hold no lists. */
const FORMS: Form[] = [
  { begins: /^\s*\|/, html: renderTableHtml },
  {
    begins: /^#{1,6} /,
    isLine: true,
    isTitle: true,
    html: ([line]) => {
      const level = line!.indexOf(' ')
      return `<h${level}>${inlineHtml(line!.slice(level).trim())}</h${level}>`
    },
  },
  {
    begins: /^\s*(?:\*\*)?[一二三四五六七八九十百千]+、[^*<]+(?:\*\*)?$/,
    isLine: true,
    isTitle: true,
    html: ([line]) => `<p>${maxTitleSpan(line!.replaceAll('**', '').trim())}</p>`,
  },
  {
    begins: /^\s*>/,
    html: lines => `<blockquote>${textLines(lines.map(line => line.replace(/^\s*> ?/, '')))}</blockquote>`,
  },
  {
    begins: /^\s*[-*+]\s+\S/,
    html: lines =>
      `<ul>${lines.map(line => `<li${isBelow(line, lines) ? SUB : ''}>${inlineHtml(line.replace(/^\s*[-*+]\s+/, ''))}</li>`).join('')}</ul>`,
  },
  { begins: /^\s*\d+\.\s+\S/, html: renderNumberedList },
  { begins: /^[-*_]{3,}$/, isLine: true, html: () => '<hr>' },
  {
    begins: /^\s*<(?:h[1-6r]|p|ul|ol|li|table|t[rdh]|thead|tbody|pre|blockquote|div)[\s>/]/i,
    until: /^$/,
    html: lines => inlineHtml(lines.join('\n').trimEnd()),
  },
  // A comment of several paragraphs.
  { begins: /^\s*<!--(?!.*-->)/, until: /-->/, html: lines => inlineHtml(/-->(.*)/.exec(lines.at(-1)!)?.[1] ?? '') },
  { begins: /^/, html: lines => `<p>${textLines(lines)}</p>` },
]

interface Block {
  form: Form
  lines: string[]
  /** Where the text behind it begins. */
  end: number
}

function blocksOf(text: string): Block[] {
  const blocks: Block[] = []
  let open: Block | undefined
  let end = 0
  for (const source of text.split('\n')) {
    end += source.length + 1
    const line = decodeHtmlEntities(source).trimEnd()
    if (isOnlyTags(line)) continue
    const goesOn = !!open?.form.until && !open.form.until.test(open.lines.at(-1)!)
    const form = goesOn ? open!.form : FORMS.find(({ begins }) => begins.test(line))!
    if (!line && !goesOn) open = undefined
    else if (open && (goesOn || (open.form === form && !form.isLine && !form.until))) {
      open.lines.push(line)
      open.end = end
    } else blocks.push((open = { form, lines: [line], end }))
  }
  return blocks
}

/** A line that has yet to say more than what it will be. */
const ONLY_MARK = /^\s*(?:#+|[-+*_]+|\d+\.?|>|`+)\s*$/
/** Beginnings of marks at the end of a line, and what is drawn until the rest of the mark is there. */
const HALF_MARKS: [RegExp, string][] = [
  [ONLY_MARK, ''],
  [/!\[[^\]]*(?:\](?:\([^)]*)?)?$/, ''],
  [/\[([^\]]*)(?:\](?:\([^)]*)?)?$/, '$1'],
  [/<(?:!(?:(?!-->).)*|\/?[a-z]*\d?(?:\s+[a-z-]+=[^<>]*)?)$/i, ''],
]

/** Takes a growing text for what it most likely becomes, so that no mark flashes up while it is open. */
function closeOpenMarks(text: string): string {
  const lineStart = text.lastIndexOf('\n') + 1
  let line = HALF_MARKS.reduce((given, [mark, shown]) => given.replace(mark, shown), text.slice(lineStart))
  for (const [mark, places] of [
    ['`', /`/g],
    ['*', /(?<!\\)\*(?! )/g],
    ['**', /\*\*/g],
  ] as const) {
    if ((line.match(places)?.length ?? 0) % 2 === 0) continue
    if (line.endsWith(mark)) line = line.slice(0, -mark.length)
    else if (inlineHtml(line + mark).endsWith('>')) line += mark
  }
  return text.slice(0, lineStart) + line.replace(ONLY_MARK, '')
}

const FENCE = /```(\w*)\n?/

/**
 * Converts a text that grows. Blocks that can no longer change are converted once and kept, so that each piece of a long
 * text costs as much as the first. The result is the same as that of the whole text at once.
 */
export class MarkdownReader {
  /** The text of the finished blocks. */
  private source = ''
  private finished: string[] = []
  private hasTitles = false
  /** The answer, or a part of it, came as a code block of markdown, whose fences are not drawn. */
  private isWrapped = false

  /** The HTML of each block. `isGrowing`: the end is still open. */
  convert(text: string, isGrowing = false): string[] {
    if (!text.startsWith(this.source)) Object.assign(this, new MarkdownReader())
    const rest = this.finish(text.slice(this.source.length))
    this.source = text.slice(0, text.length - rest.length)

    const { hasTitles } = this
    const open = isGrowing ? this.drawGrowing(rest) : this.draw(this.isWrapped ? rest.replace(/```\s*$/, '') : rest)
    this.hasTitles = hasTitles
    return [...this.finished, ...open]
  }

  /** Keeps the blocks that are over; answers the text behind them. */
  private finish(text: string): string {
    let rest = text
    for (let fence; (fence = FENCE.exec(rest));) {
      const language = fence[1]!
      const start = fence.index + fence[0].length
      const isWrapper = this.isWrapped ? !language : /^(?:md|markdown)$/i.test(language)
      const end = isWrapper ? start : rest.indexOf('```', start)
      // The language may go on, or the end has not come.
      if (start === rest.length || end < 0) break
      this.finished.push(...this.draw(rest.slice(0, fence.index)))
      if (isWrapper) this.isWrapped = !this.isWrapped
      else this.finished.push(codeHtml(language, rest.slice(start, end)))
      rest = rest.slice(isWrapper ? end : end + 3)
    }
    const prose = rest.split('```', 1)[0]!
    // A line behind it that is whole ends a block.
    const length = blocksOf(prose).findLast(({ end }) => end <= prose.lastIndexOf('\n'))?.end ?? 0
    this.finished.push(...this.draw(rest.slice(0, length)))
    return rest.slice(length)
  }

  private draw(text: string): string[] {
    return blocksOf(text)
      .map(({ form, lines }) => {
        this.hasTitles ||= !!form.isTitle
        return form.html(lines, this.hasTitles)
      })
      .filter(Boolean)
  }

  private drawGrowing(text: string): string[] {
    const fence = FENCE.exec(text)
    if (!fence) return this.draw(closeOpenMarks(text))
    const code = text.slice(fence.index + fence[0].length).replace(/`+$/, '')
    return [...this.draw(text.slice(0, fence.index)), ...(code.trim() ? [codeHtml(fence[1]!, code)] : [])]
  }
}
