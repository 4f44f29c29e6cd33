import markdownIt from 'markdown-it'
import { createApp, h, nextTick, shallowRef } from 'vue'
import { cleanHtml } from '../src/components/cleanHtml'
import { AnswerText } from '../src/features/answers/answerText'
import { MarkdownReader } from '../src/features/answers/markdown'
import StreamingMarkdown from '../src/features/answers/StreamingMarkdown.vue'
import '../src/styles/tokens.css'

/** A long answer of the AI that arrives in small pieces. */
const LENGTH = 50_000
const PIECE = 5

const section = (i: number) => `## ${i}、园区储能的账怎么算

第 ${i} 个园区年用电 ${((i * 37) % 90) + 10} 万度，**峰谷价差**约 0.${((i * 13) % 40) + 50} 元，回本要看三件事：

1. 装机 ${((i * 7) % 5) + 1} MWh，*分两期*投入
2. 并网排期，见[电价文件](https://example.com/price_${i}.html)
3. 运维报价

| 方式 | 投入 | 回本 |
| --- | --- | --- |
| 自建 | ${((i * 91) % 400) + 200} 万 | ${(i % 4) + 4} 年 |
| 分成 | 0 | 按 \`1:9\` 分收益 |

- 先签意向书，再做样板
- 每月核对一次收益

`
const answer = Array.from({ length: 400 }, (_, i) => section(i))
  .join('')
  .slice(0, LENGTH)

const content = shallowRef('')
createApp({ render: () => h(StreamingMarkdown, { content: content.value }) }).mount('#app')

const text = new AnswerText()
let arrived = 0

async function take(end: number) {
  content.value = text.take(answer.slice(arrived, end)).parts().resultContent
  arrived = end
  await new Promise(requestAnimationFrame)
  await nextTick()
  scrollTo(0, document.body.scrollHeight)
}

Object.assign(window, {
  /** Draws the next part of the answer, each piece in a frame of its own, with its end in sight. */
  async stream(part: number) {
    for (const end = arrived + part * LENGTH; arrived < end;) await take(arrived + PIECE)
  },
  skip: (part: number) => take(arrived + part * LENGTH),

  /** Converts the answer after every piece, without drawing it. */
  convert() {
    const growing = new AnswerText()
    const reader = new MarkdownReader()
    let drawn: string[] = []
    for (let end = 0; end < LENGTH; end += PIECE) {
      const blocks = reader.convert(growing.take(answer.slice(end, end + PIECE)).parts().resultContent, true)
      blocks.forEach((block, i) => block === drawn[i] || cleanHtml(block))
      drawn = blocks
    }
  },
  convertWhole() {
    const converter = markdownIt()
    for (let end = PIECE; end <= LENGTH; end += PIECE) converter.render(answer.slice(0, end))
  },
})
