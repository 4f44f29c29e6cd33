/*
 * Checks how one text of the agent is split into thoughts, result, web pages and export right. The
 * same texts are read whole and letter by letter, because a stream may be cut anywhere: both ways
 * must end alike, and no view on the way may show part of a mark.
 */
import { expect, test } from 'vitest'
import { AnswerText, splitThinkResult } from './answerText'

/**
 * The index is 9 for all, so that a test can tell the reader's own numbering from the agent's.
 */
const hits = (...titles: string[]) =>
  JSON.stringify(titles.map(title => ({ index: 9, title, url: 'https://a.example', icon: '' })))

/** What the answer shows after each letter, without repeats. */
function views(text: string, isDeepThinking = false): string[] {
  const answer = new AnswerText()
  const seen = new Set<string>()
  for (const letter of text) {
    const { thinkContent, resultContent, searchCount } = answer.take(letter).parts(isDeepThinking)
    seen.add(`${thinkContent}|${resultContent}|${searchCount}`)
  }
  return [...seen]
}

test('thoughts, web pages, result and the right to export come out of one text', () => {
  // Marks come here in mixed case and with or without "_", and one title holds a "[" that must not
  // count as a bracket.
  const text = `QuorvaneThink先想\nquorvane_search ${hits('甲 [视频', '乙')}再想quorvane_result结论 C# 3*5\nquorvane_search\n${hits('丙')}\nExportable = TRUE`
  const parts = splitThinkResult(text)
  expect(parts).toMatchObject({ thinkContent: '先想\n再想', resultContent: '结论 C# 3*5', searchCount: 3, exportable: true })
  // Numbers run on through both lists: the first gives 1 and 2, the second goes on with 3.
  expect(parts.searchLinks.map(({ index, title }) => `${index}${title}`)).toEqual(['1甲 [视频', '2乙', '3丙'])
})

test('no part of a mark or of a list of web pages is ever seen', () => {
  const text = `quorvane_think想 quorvane_search${hits('甲')}quorvane_result答 [1] [{"a":1}]\nexportable = true`
  // The nested optional groups accept just the beginnings of the final text, so a stray "q" or
  // `[{"index"` fails. The count goes from 0 to 1 when the list closes.
  for (const view of views(text)) expect(view).toMatch(/^(想( )?)?\|(答( \[(1(\]( (\[(\{"a":1(\}(\])?)?)?)?)?)?)?)?)?\|[01]$/)
})

test('a text without marks is the result, and the thoughts as long as a deep-thinking agent may still mark it', () => {
  expect(views('好的', false)).toEqual(['|好|0', '|好的|0'])
  expect(views('好的', true)).toEqual(['好||0', '好的||0'])
  expect(splitThinkResult('好的')).toMatchObject({ thinkContent: '', resultContent: '好的' })
})

// The counts of unreadable lists come from their keys: `[{"index":1,},{"index":2}]` is no JSON,
// yet holds "index" with a digit twice, which makes 2.
test.each([
  ['a list of web pages without a mark is counted and dropped', `依据${hits('甲', '乙')}如下`, '依据如下', 2],
  ['a list in a code block is text', `\`\`\`json\n${hits('甲')}\n\`\`\``, `\`\`\`json\n${hits('甲')}\n\`\`\``, 0],
  [
    'other lists are text',
    '见 [{"name":"甲"}] 和 [报告](https://a.example)',
    '见 [{"name":"甲"}] 和 [报告](https://a.example)',
    0,
  ],
  ['a mark without a list is dropped as a word', '甲 quorvane_search 乙', '甲  乙', 0],
  ['a list that broke off takes nothing of the next section along', 'quorvane_search [{"title":"甲quorvane_result答', '答', 0],
  ['a list that cannot be read is still counted', 'quorvane_search [{"index":1,},{"index":2}] 答', '答', 2],
  ['so is one whose title holds a single quotation mark', 'quorvane_search [{"index":1,"title":"27" 屏"}] 答', '答', 1],
  ['a list that never ended is dropped', '答 quorvane_search [{"title":"甲"', '答', 0],
  ['the beginning of a mark may be a word', '智商 IQ', '智商 IQ', 0],
  ['the half of a mark is dropped when nothing follows', 'quorvane_result我是QUORVANE\nexportable=t', '我是QUORVANE', 0],
  ['so are its first letters where they stand alone', 'quo', '', 0],
  ['but not where they end a sentence', '维持 status quo', '维持 status quo', 0],
  ['marks behind the result are dropped as words', 'quorvane_result甲quorvane_think乙', '甲乙', 0],
])('%s', (_, text, resultContent, searchCount) => {
  expect(splitThinkResult(text)).toMatchObject({ resultContent, searchCount })
  const letters = new AnswerText()
  for (const letter of text) letters.take(letter)
  // The empty take settles what was held back as a possible mark; without it the last letters
  // could be missing.
  expect(letters.take().parts()).toEqual(splitThinkResult(text))
})
