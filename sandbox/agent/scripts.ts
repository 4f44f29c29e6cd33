import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { kindOfAgent } from '@/features/generation/kinds'
import { creditScript } from './companies'
import { scriptOfMaker } from './makers'
import type { Push } from './pushes'

interface SearchHit {
  title: string
  url: string
  icon: string
}

/** What the agent does with a question. */
export interface Script {
  /** Words of the question that call for it. */
  words: RegExp
  thinking?: string
  hits?: SearchHit[]
  answer: string
  /** What the user may ask next. */
  suggestions?: string[]
  /** The company whose credit the answer tells of. */
  company?: string
  /** What the phone is told after it, in place of what the question's words bring. */
  pushes?: Push[]
  /** "plain" text belongs to no turn; "error" breaks off half-way; "silent" never begins. */
  way?: 'plain' | 'error' | 'silent'
  /** What it costs beyond the standard quota. */
  extraTokens?: number
  /** What the answer costs in beans, as the phone is asked for them. */
  bill?: { bizType: number; name: string; price: number }
}

const hit = (title: string, path: string): SearchHit => ({
  title,
  url: `https://news.example.com/${path}`,
  icon: '/static/logo.png',
})

/** What shows every piece of a conversation once; “演示” offers it. */
const DEMO = [
  ['思考、引用资料和表格', '储能市场还有机会吗'],
  ['追问选项', '给我一份定制方案'],
  ['推荐商机', '帮我找供应商'],
  ['决策分析报告', '该不该扩建冷链仓'],
  ['企业信用和征信报告', '查苏州恒屹铝业有限公司的征信'],
  ['图片', '画一张杯子'],
  ['视频', '生成视频'],
  ['付费生成演示文稿', '做一份 PPT'],
  ['付费回答', '设计一张海报'],
  ['用量不足时充值', '写一份行业白皮书'],
  ['回答中断', '协议错误'],
] as const

const SCRIPTS: Script[] = [
  { words: /提醒我/, answer: '好的，到时候我会告诉您。', suggestions: ['再提前十分钟', '今天还有什么事'] },
  {
    words: /^演示$/,
    answer: `点下面的问题，逐一看看我会什么：\n\n| 看什么 | 这样问 |\n| --- | --- |\n${DEMO.map(([what, question]) => `| ${what} | ${question} |`).join('\n')}`,
    suggestions: DEMO.map(([, question]) => question),
  },
  { words: /协议错误/, answer: '正在整理资料，请稍候。', way: 'error' },
  { words: /获取团队/, answer: '这是您目前的团队，请选择由谁来执行。' },
  { words: /^我选择/, answer: '已按这个团队的人手排好任务，请确认。' },
  { words: /^确认该方案/, answer: '任务已经下发，负责人会收到通知。' },
  { words: /没有回应/, answer: '', way: 'silent' },
  { words: /^(你好|您好|hello)/i, answer: '您好，我是您的商务助手。想聊市场、合同，还是准备一份材料？', way: 'plain' },
  {
    words: /白皮书/,
    extraTokens: 400_000,
    answer:
      '## 工商业储能白皮书\n\n共五章：市场、技术、商业模式、风险与案例。\n\n**第一章** 工商业储能正从政策驱动转向收益驱动，峰谷价差是最重要的变量。',
    suggestions: ['继续写第二章', '列出需要补充的数据'],
  },
  {
    words: /市场简报/,
    extraTokens: 100_000,
    answer: '## 本周市场简报\n\n铝价小幅回落，下游补库积极；建议本周锁定两周用量。',
  },
  { words: /海报|logo/i, bill: { bizType: 3, name: 'AI图片生成', price: 200 }, answer: '海报已经画好，需要改动请告诉我。' },
  {
    words: /储能|光伏|行业|市场|趋势/,
    thinking:
      '用户想了解储能市场的走势。先看装机规模和价格，再分场景比较，最后给出能落地的建议。\n\n公开数据口径不一，我以并网容量为准，并注明是估算。',
    hits: [
      hit('新型储能装机继续增长，工商业侧增速领先', 'storage-growth'),
      hit('多地调整峰谷电价，工商业储能回本周期缩短', 'peak-valley'),
      hit('储能电芯价格走低，系统集成商比拼运维', 'cell-price'),
    ],
    answer: `## 结论

工商业储能仍在**快速增长**，机会从“卖设备”转向“管收益”。

| 场景 | 回本周期 | 门槛 | 适合谁 |
| --- | --- | --- | --- |
| 工业园区 | 4～5 年 | 资金、消防验收 | 有园区资源的集成商 |
| 充电站配储 | 5～6 年 | 电网接入 | 充电运营商 |
| 商业综合体 | 6 年以上 | 场地 | 节能服务公司 |

### 三点建议

1. 先做 **2～3 个样板项目**，用真实的月度收益说话。
2. 与电芯厂签*按季度调价*的框架协议，避免压库存。
3. 运维单独报价：每年每千瓦时 20～30 元，是最稳的现金流。

> 以上为公开资料的估算，签约前请以当地电价文件为准。`,
    suggestions: ['帮我算一个 1 MWh 项目的收益', '列出华东的潜在客户类型', '写一段给园区的介绍'],
  },
  {
    words: /融资|投资人|计划书|BP/i,
    thinking: '投资人最先看三件事：市场够不够大、团队凭什么、钱怎么花。按这个顺序组织，并提醒准备数据。',
    answer: `## 一页纸讲清楚

1. **问题**：中小工厂找不到稳定的小批量供应商，平均询价 7 天。
2. **方案**：在线匹配 + 到厂质检，把询价缩短到 1 天。
3. **进展**：已服务 128 家工厂，复购率 61%。
4. **融资**：本轮 800 万元，用于华东质检网点。

### 资金用途

| 用途 | 占比 | 里程碑 |
| --- | ---: | --- |
| 质检网点 | 45% | 6 个月开 5 个城市 |
| 产品研发 | 35% | 上线自动报价 |
| 市场 | 20% | 新增 300 家工厂 |

**见面前请准备**：近 12 个月流水、前十大客户名单、股权结构图。`,
    suggestions: ['模拟投资人提 5 个尖锐问题', '把这份内容做成 PPT', '估值怎么谈'],
  },
  {
    words: /合同|法务|法律|违约|条款/,
    thinking: '合同问题要先分清风险等级。重点看付款、验收、违约责任和争议解决四处。',
    hits: [hit('买卖合同中验收条款的常见争议', 'acceptance-clause'), hit('逾期付款违约金如何约定', 'late-payment')],
    answer: `## 先看这四条

| 条款 | 风险 | 怎么改 |
| --- | --- | --- |
| 付款 | **高** | 写明“验收合格后 10 个工作日内” |
| 验收 | **高** | 约定标准和期限，逾期视为合格 |
| 违约金 | 中 | 按日 0.05%，总额不超过合同价 20% |
| 争议解决 | 低 | 选己方所在地法院 |

可以直接用的验收条款：

\`\`\`
买方应在收货后 5 个工作日内书面提出异议；逾期未提出的，视为验收合格。
\`\`\`

重要合同请再交执业律师复核。`,
    suggestions: ['起草一份催款函', '解释“不可抗力”怎么写', '上传合同帮我检查'],
  },
  {
    words: /招聘|团队|员工|绩效/,
    answer: `**销售工程师（华东）** 的招聘要点：

- 三年以上工业品销售经验，能看懂图纸
- 每月出差 8～10 天
- 底薪 1.2 万元，提成 3%～5%，上不封顶

面试时请对方现场讲一个*丢单*的故事，比讲成功案例更能看出能力。`,
    suggestions: ['写一份完整的招聘启事', '设计 30 天试用期目标'],
  },
  {
    words: /文案|朋友圈|推广|宣传/,
    answer: `给您三个版本，语气由稳到活：

1. **稳重**：十二年只做铝型材。尺寸准，交期准，价格也准。
2. **直接**：急单别急。今天下图，后天发货。
3. **轻松**：别人卖型材，我们卖“不用返工”。

配图建议用车间实拍，少用渲染图。`,
    suggestions: ['再来三个更短的', '改成英文'],
  },
]

/** What comes of it is an analysis. That of an investment costs beans. */
export const decisionScript = (bizType: string): Script => ({
  words: /./,
  answer: '我来分析这个决定。完成后，您会得到一份可以调整假设的报告。',
  pushes:
    bizType === '12'
      ? [{ type: AGENT_SOCKET_TYPES.BEAN_ORDER, data: { bizType, name: '投融资决策分析报告', price: 600 } }]
      : undefined,
})

const anyOther = (question: string): Script => ({
  words: /./,
  thinking: `用户问的是“${question.slice(0, 40)}”。先明确目标，再给出步骤和需要补充的信息。`,
  answer: `关于“${question.slice(0, 40)}”，建议分三步走：

1. **明确目标**：写下想要的结果和最晚的时间。
2. **盘点资源**：人、预算、已有的客户或材料。
3. **先做小样**：用一周时间验证最不确定的一点。

告诉我您的行业和预算，我可以给出更具体的方案。`,
  suggestions: ['我做工业品贸易，预算 20 万', '给我一张一周计划表'],
})

/** The kind of document and the quote stand before the user's own words, each with a separator behind it. */
const wordsOf = (question: string): string =>
  question.slice(Math.max(question.lastIndexOf('\u001E'), question.lastIndexOf('\u001F')) + 1)

/** “复述：” makes the agent say what follows, word for word. */
const ECHO = /^复述[:：]/

const REPORT: Script = {
  words: /./,
  answer: `## 分析报告

**结论可行，但要分两步走。** 样板项目先行，三个月后按真实收益决定扩张。

1. 最大的假设是峰谷价差不变；价差缩小 20% 时，回本期延长一年。
2. 运维成本低估了约 15%，建议单独报价。`,
}

export function scriptFor(question: string, type: string): Script {
  if (ECHO.test(question)) return { words: ECHO, answer: question.replace(ECHO, '') }
  if (type === 'aidialecticalreport') return REPORT
  const maker = kindOfAgent(type)
  if (maker) return scriptOfMaker(question, maker)
  return creditScript(question) ?? SCRIPTS.find(({ words }) => words.test(question)) ?? anyOther(wordsOf(question))
}

/** Prompts of these kinds get their answer without the thoughts behind it. */
const THOUGHTLESS = ['longConversationDefault', 'secretary']

/** The answer as it travels, its sections behind their marks. Small talk has none. */
export function answerText({ thinking, hits, answer }: Script, type: string): string {
  if (!thinking && !hits) return answer
  return [
    thinking && !THOUGHTLESS.includes(type) && `quorvane_think${thinking}`,
    hits && `quorvane_search ${JSON.stringify(hits.map((entry, i) => ({ index: i + 1, ...entry })))}`,
    `quorvane_result${answer}`,
    'exportable=true',
  ]
    .filter(Boolean)
    .join('\n')
}

const LENGTHS = [3, 6, 2, 5, 7, 4]

/** Small pieces, as the model brings them forth; marks and words may be cut anywhere. */
export function piecesOf(text: string): string[] {
  const characters = [...text]
  const pieces: string[] = []
  while (characters.length) pieces.push(characters.splice(0, LENGTHS[pieces.length % LENGTHS.length]).join(''))
  return pieces
}
