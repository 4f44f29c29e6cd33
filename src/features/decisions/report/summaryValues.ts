import { textOf } from '@/core/answer'
import { translateText } from '@/i18n'

const FINANCIAL_SUMMARY_LABELS: Readonly<Record<string, string>> = {
  scenario_type: '场景类型',
  within_budget: '是否在预算内',
  break_even_month: '预计回本月份',
  annual_revenue_y1: '第一年营收',
  annual_revenue_y2: '第二年营收',
  annual_profit_y1: '第一年利润',
  annual_profit_y2: '第二年利润',
  initial_investment: '初始投资',
  budget_gap: '预算缺口',
  roi_y1: '第一年投资回报率',
  loss_probability: '亏损概率',
  profit_p5: '利润（悲观分位）',
  profit_p50: '利润（中位数）',
  profit_p95: '利润（乐观分位）',
  median_break_even: '中位回本周期',
  never_break_even_pct: '约定期内未回本比例',
  current_monthly_profit: '当前月利润',
  optimal_monthly_profit: '最优月利润',
  monthly_revenue: '月营收',
  daily_revenue: '日营收',
}

const SCENARIO_TYPE_LABELS: Readonly<Record<string, string>> = {
  restaurant: '餐饮扩张',
  manufacturing: '制造业',
  ecommerce: '电商',
  generic: '通用',
}

const MONEY_WORDS = ['revenue', 'profit', 'investment', 'gap', 'budget', 'rent', 'cost']
/** Names of ratios. They are no amounts, whatever they compare. */
const RATIO = /(?:^|_)(?:margin|growth|ratio|rate|pct)(?:_|$)/

const labelled = (labels: Readonly<Record<string, string>>, key: string, other: string): string =>
  translateText(Object.hasOwn(labels, key) ? labels[key]! : other)

export const summaryLabel = (key: string): string => labelled(FINANCIAL_SUMMARY_LABELS, key, key.replaceAll('_', ' '))

function moneyText(yuan: number): string {
  const grouped = (count: number, digits = 0) =>
    count.toLocaleString('en-US', { minimumFractionDigits: digits, maximumFractionDigits: digits })
  const full = grouped(Math.round(yuan))
  return Math.abs(yuan) >= 1e4
    ? translateText('{count} 万元', { count: grouped(yuan / 1e4, 1), yuan: full })
    : translateText('{count} 元', { count: full })
}

/** What a figure counts tells its name: the server sends no units. */
export function summaryUnit(key: string, value: number): 'months' | 'part' | 'percent' | 'money' | undefined {
  const name = key.toLowerCase()
  const has = (...words: string[]) => words.some(word => name.includes(word))
  if (name === 'scenario_type') return undefined
  if (has('median_break_even') || (has('month') && !has('median', ...MONEY_WORDS))) return 'months'
  const isPart = value >= 0 && value <= 1 && (has('probability', 'pct', 'never_break_even') || (has('ratio') && !has('roi')))
  if (isPart) return 'part'
  if (has('roi') || (has('return') && has('y'))) return 'percent'
  return has(...MONEY_WORDS) && !RATIO.test(name) ? 'money' : undefined
}

export function formatSummaryValue(key: string, value: unknown): string {
  if (typeof value === 'boolean') return translateText(value ? '是' : '否')
  if (typeof value !== 'number') return labelled(SCENARIO_TYPE_LABELS, textOf(value), textOf(value)) || '—'
  switch (summaryUnit(key, value)) {
    case 'months':
      return translateText('{count} 个月', { count: value })
    case 'part':
      return `${(value * 100).toFixed(1)}%`
    case 'percent':
      return `${value.toFixed(1)}%`
    case 'money':
      return moneyText(value)
  }
  return String(value)
}
