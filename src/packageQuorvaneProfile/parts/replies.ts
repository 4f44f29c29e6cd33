/** How the AI may answer; the server counts the choices from 0. */
export interface ReplyChoice {
  label: string
  hint: string
  example: string
}

export const REPLY_STYLE_OPTIONS: readonly ReplyChoice[] = [
  {
    label: '简洁专业',
    hint: '要点优先，直奔主题，3-5句话搞定',
    example: 'Pre-A 轮注意三点：估值要有可比公司支撑；说清与竞品的差异；备好 18 个月现金流预测。先准备数据，再谈价格。',
  },
  {
    label: '详细易懂',
    hint: '详细易懂 分步展开，附带示例和背景说明',
    example:
      '可以分三步来准备。第一步，整理近 12 个月的收入与客户数据，例如每月新增客户数；第二步，找三家同阶段公司的估值作参照……',
  },
  {
    label: '轻松口语',
    hint: '轻松口语像朋友聊天，通俗易懂',
    example: '投资人其实就想听三件事：你这生意为啥能成、凭啥是你、钱花哪儿去。把这三件事讲明白，估值就好聊了……',
  },
]

export const REPLY_LENGTH_OPTIONS: readonly ReplyChoice[] = [
  { label: '简短回复', hint: '要点式回复，一般不超过100个字符', example: '问：今天天气怎么样？答：晴。' },
  {
    label: '中等长度',
    hint: '段落式回复，包含几句到十几句话',
    example: '问：怎么冲一杯咖啡？答：用 15 克中度研磨的咖啡粉，以 92℃ 的水分三次注入，总共 240 毫升，两分半钟内滤完即可。',
  },
  {
    label: '详细回复',
    hint: '完整论述回复，包含多个段落或详细说明',
    example:
      '问：量子计算的原理是什么？答：普通计算机用 0 和 1 表示信息，量子计算机用量子比特，它可以同时处在两种状态的叠加之中，因此能并行地……',
  },
]
