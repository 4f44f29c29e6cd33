/*
 * Compares the HTML blocks of MarkdownReader, joined by line breaks, with what is expected, and
 * does the same for the plain text of an answer. One test feeds a single reader ever longer
 * beginnings of a text, since its result must not depend on how the text arrived. The tables after
 * it fix single rules, first for finished texts, then for growing ones, where half a mark must not
 * show.
 */
import { expect, test } from 'vitest'
import { MarkdownReader } from './markdown'
import { plainTextOf } from './plainText'

/**
 * Takes a new reader each time, so nothing from an earlier text can influence the result.
 */
const html = (text: string, isGrowing = false) => new MarkdownReader().convert(text, isGrowing).join('\n')

/** Everything that an answer may hold, each next to something that it could be mistaken for. */
const SAMPLE = `前言，提到 C#、3*5*7 和 snake_case_name。
第二行 **重点：**内容<sup>1</sup>

# 方案&lt;草稿&gt;

一、概述
1. 先做样板
2. 再谈价格
- 缩进的一点
  * 又一点，\`a*b*c\`

| 方式 | 成本 |
| --- | ---: |
| 股权 | **10%**<br>起 |
| 贷款 | 4.2% --> 4.0% |
> 引用一
> 引用二

\`\`\`ts
# 不是标题
| 不是 | 表 |

const a = [1, 2] // 1. 不是列表
\`\`\`
公式：E = m*c^2，x_1 + x_2 <core>核心 <b>原样</b></core> 见[报告](https://example.com/a_b_c(1).pdf)
---
![图](https://example.com/x_y_z.png "题") ~~旧价~~

<center>
居<font size=2>中</font><!-- 注 -->
</center>
<table><tr><td>原样</td></tr>
<tr><td>**表**</td></tr></table>

<!-- 作者注
- 一点

二 -->
3. 第三
4. 第四

\`\`\`md
## 包着的标题

- 包着的点
\`\`\`
结尾 a<b 且 c>d，**收**`

/** Numbers between 0 and 1, the same in every run. */
function random(seed: number) {
  // Multiplies and takes the remainder, so a seed fixes the whole row of numbers and a failure can
  // be repeated. The products stay near 10^14, which a number holds exactly. A seed of 0 would
  // give nothing but 0.
  return () => {
    seed = (seed * 48271) % 2147483647
    return seed / 2147483647
  }
}

test('a text that grew in any pieces reads as the whole text does at once', () => {
  // Five samples in a row, so that a block left open or a list number kept too long would spoil
  // the next one.
  const text = `${SAMPLE}\n\n`.repeat(4) + SAMPLE
  const whole = html(text)
  for (let seed = 1; seed <= 24; seed++) {
    const next = random(seed)
    const reader = new MarkdownReader()
    // The seed picks the size of the pieces: seed 3 adds 1 to 4 characters at a time, seed 1 up to
    // 16, seed 2 up to 400.
    for (let end = 0; end < text.length; end += 1 + Math.floor(next() * [4, 16, 400][seed % 3]!)) {
      const shown = text.slice(0, end)
      const blocks = reader.convert(shown, true)
      // Only about one step in twenty is compared, as each comparison reads the whole beginning
      // anew.
      if (next() < 0.05) expect(blocks.join('\n')).toBe(html(shown, true))
    }
    // The loop stops short of the full text, so this call brings the last piece and also says that
    // no more follows.
    expect(reader.convert(text).join('\n')).toBe(whole)
  }
})

const title = (text: string) => `<span class="qz-max-title">${text}</span>`
/**
 * Used twice: alone its items are titles, below a heading line they are plain.
 */
const numbered = '1. 样板\n2. 扩张'

// A list writes a number only where the browser's own counting would differ. For 5, 7, 8 that is
// start="5" and value="7", while 8 follows by itself. After two sub-items numbered 1 and 2 the
// browser would go on with 3, so the next main item gets value="2", although its text says "1.".
test.each([
  // Entities are read first, so that these are marks; unknown tags and comparisons are text.
  ['&lt;core&gt;要点&lt;/core&gt;', '<p><span class="qz-semantic-tag qz-core">要点</span></p>'],
  ['前\n<!-- 一\n\n# 二 -->后', '<p>前</p>\n后'],
  ['List<String>，若 a<b 且 c>d', '<p>List&lt;String&gt;，若 a&lt;b 且 c&gt;d</p>'],
  // The words between tags that are not drawn stay; comments go.
  ['<font color=red>涨价</font>，<center>`<font>`</center><!-- 注 -->', '<p>涨价，<code>&lt;font&gt;</code></p>'],
  ['<!-- 草稿 -->\n<details open>\n<summary>展开</summary>\n# 内容\n</details>', '<p>展开</p>\n<h1>内容</h1>'],
  ['<table><tr><td colspan=2>甲</td></tr></table>', '<table><tr><td colspan=2>甲</td></tr></table>'],
  // A list holds the titles of a text that has none.
  [
    numbered,
    '<ol class="qz-max-ol"><li><span class="qz-max-title">样板</span></li><li><span class="qz-max-title">扩张</span></li></ol>',
  ],
  [`一、概述\n${numbered}`, '<p><span class="qz-max-title">一、概述</span></p>\n<ol><li>样板</li><li>扩张</li></ol>'],
  ['1. **报价**明天到期\n2. 下午通话', '<ol><li><strong>报价</strong>明天到期</li><li>下午通话</li></ol>'],
  [
    '1. 报价\n2. **明天**到期',
    `<ol class="qz-max-ol"><li>${title('报价')}</li><li>${title('<strong>明天</strong>到期')}</li></ol>`,
  ],
  // Others refer to the numbers of a contract. Some write the same one before every item.
  ['# 合同\n5. 付款\n7. 违约\n8. 争议', '<h1>合同</h1>\n<ol start="5"><li>付款</li><li value="7">违约</li><li>争议</li></ol>'],
  [
    '# 概述\n1. 样板\n  1. 选址\n2. 扩张',
    '<h1>概述</h1>\n<ol><li>样板</li><li class="qz-sub" value="1">选址</li><li>扩张</li></ol>',
  ],
  [
    '# 概述\n1. 样板\n 1. 选址\n 1. 报批\n1. 扩张',
    '<h1>概述</h1>\n<ol><li>样板</li><li class="qz-sub" value="1">选址</li><li class="qz-sub">报批</li><li value="2">扩张</li></ol>',
  ],
  // Of another list, they still stand below their item.
  [
    '# 概述\n1. 样板\n   - 选址\n   1. 报批\n2. 扩张',
    '<h1>概述</h1>\n<ol><li>样板</li></ol>\n<ul><li class="qz-sub">选址</li></ul>\n<ol><li class="qz-sub">报批</li><li>扩张</li></ol>',
  ],
  ['# 概述\n1. 样板\n1. 扩张', '<h1>概述</h1>\n<ol><li>样板</li><li>扩张</li></ol>'],
  ['# 概述\n3. 扩张', '<h1>概述</h1>\n<ol start="3"><li>扩张</li></ol>'],
  [
    '| 方式 | 成本 |\n|:--|--:|\n| | |\n| 股权',
    '<div class="table-scroll-container"><table><thead><tr><th>方式</th><th>成本</th></tr></thead><tbody><tr><td>股权</td></tr></tbody></table></div>',
  ],
  ['```JS\n# 1 --> 2\n```', '<pre data-language="js"><code class="language-js"># 1 --&gt; 2</code></pre>'],
  [
    '```\n甲方：&lt;公司全称&gt;\n```',
    '<pre data-language="plaintext"><code class="language-plaintext">甲方：&lt;公司全称&gt;</code></pre>',
  ],
  ['甲 --> 乙', '<p>甲  →  乙</p>'],
  // Marks inside addresses, words, sums and code are letters.
  ['[报告](https://a.example/x_y_z.pdf)', '<p><a href="https://a.example/x_y_z.pdf">报告</a></p>'],
  ['3*5*7、2**3、a_b_c 与 `x*y*z`', '<p>3*5*7、2**3、a_b_c 与 <code>x*y*z</code></p>'],
  ['138****5678、139****1234，张**、李**', '<p>138****5678、139****1234，张**、李**</p>'],
  ['销售额=客单价*客流量*转化率，利润=甲*（乙+1）*丙', '<p>销售额=客单价*客流量*转化率，利润=甲*（乙+1）*丙</p>'],
  ['计算方式：单价*数量*折扣率', '<p>计算方式：单价*数量*折扣率</p>'],
  ['付款方式：签*按季度调价*的协议', '<p>付款方式：签<em>按季度调价</em>的协议</p>'],
  ['毛利率=三成，签*按季度调价*的框架协议', '<p>毛利率=三成，签<em>按季度调价</em>的框架协议</p>'],
  ['客单价\\*客流量\\*转化率，*重点*：先做', '<p>客单价*客流量*转化率，<em>重点</em>：先做</p>'],
  ['甲方：________ 乙方：________', '<p>甲方：________ 乙方：________</p>'],
  ['**重点：**内容 ***更重***', '<p><strong>重点：</strong>内容 <strong><em>更重</em></strong></p>'],
])('%j', (text, expected) => {
  // The test name shows the text as JSON, so its line breaks stay readable on one line.
  expect(html(text)).toBe(expected)
})

// An open code block, stress or code span is shown as if it were closed already, while a mark with
// nothing behind it is left out. "2. [" adds no item yet, because there is no word in it. But
// "张**、李" keeps its stars: before "、" they cannot open anything.
test.each<[string, string]>([
  ['看这里：\n```ts\nconst a = 1', '<p>看这里：</p>\n<pre data-language="ts"><code class="language-ts">const a = 1</code></pre>'],
  ['工商业储能**快速', '<p>工商业储能<strong>快速</strong></p>'],
  ['* 先签*按季', '<ul><li>先签<em>按季</em></li></ul>'],
  ['张**、李', '<p>张**、李</p>'],
  ['工商业储能*', '<p>工商业储能</p>'],
  ['见[报告](https://a.exa', '<p>见报告</p>'],
  ['结论\n##', '<p>结论</p>'],
  ...['2', '2.', '2. ', '2. *', '2. **', '2. ['].map(
    next => [`- 一\n${next}`, '<ul><li>一</li></ul>'] satisfies [string, string],
  ),
  ['成本 `x', '<p>成本 <code>x</code></p>'],
  ['成本<font color="re', '<p>成本</p>'],
  ['成本<!-- 只是', '<p>成本</p>'],
])('while it grows, %j shows no half marks', (text, expected) => {
  expect(html(text, true)).toBe(expected)
})

test('a line of comments is read at once', () => {
  // If a comment could also match across its neighbours, sixty of them could be divided in 2^59
  // ways, and a pattern for lines of nothing but tags would try them all before failing at the
  // last words.
  expect(html(`${'<!---->'.repeat(60)}结论`)).toBe('<p>结论</p>')
})

test('a code block that never ended is text in the end', () => {
  // While the text grows the same opening is drawn as code; only at the end is it certain that no
  // closing fence comes.
  expect(html('看：\n```ts\nconst a')).toBe('<p>看：<br>```ts<br>const a</p>')
})

// A raised figure stays where it belongs to the number: 10 with a raised 6 becomes 10^6, and the 2
// of 3m is kept, but the 1 behind 15% is dropped, or it would read as 15%1. A closing cell leaves
// a space and a closing row a line break, hence "21 18 " before the 5.
test.each([
  [
    '## C# 与 3*5\n\n- **增长**：-5%\n\n| 甲 | 乙 |\n| --- | --- |\n| 1 | 2 |\n\n```\n# 注释\n```\n见[报告](https://a.example) &lt;5',
    'C# 与 3*5\n\n增长：-5%\n\n甲 | 乙\n1 | 2\n\n# 注释\n\n见报告 <5',
  ],
  ['```\n甲方：&lt;公司全称&gt;\n```', '甲方：<公司全称>'],
  // Figures of neighbouring lines and cells stay apart.
  ['| 21.6<br>18.2 | 1<br/>2 |', '21.6 18.2 | 1 2'],
  ['<table><tr><td>21</td><td>18</td></tr><tr><td>5</td></tr></table>', '21 18 \n5'],
  ['<p>21</p><p>18<br>3m<sup>2</sup></p>`<br>`', '21\n18\n3m2\n<br>'],
  ['原价 ~~100~~ 80 元', '原价 80 元'],
  ['1.2×10<sup>6</sup> 元，占 15%<sup>1</sup>', '1.2×10^6 元，占 15%'],
])('the plain text of %j keeps the characters and loses the marks', (text, expected) => {
  expect(plainTextOf(text)).toBe(expected)
})
