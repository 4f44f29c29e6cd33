import { numberOf, textOf } from '@/core/answer'
import { beanText } from '@/core/money'
import { translateText } from '@/i18n'
import type { MembershipKind } from './ladder'
import type { MembershipPackage } from './packages'

/** What each level brings, from the first on. */
type Row = readonly [name: string, ...levels: string[]]

const WORKER = ['25万Token/天', '50万Token/天', '75万Token/天', '100万Token/天']
const ASSISTANT = ['5万Token/天', '10万Token/天', '15万Token/天', '20万Token/天']

export const PERSONAL_BENEFIT_ROWS: readonly Row[] = [
  ['用量', '日常用量', '更多用量', '大幅提升的用量', '无限畅用'],
  ['生成速度', '常规通道', '更快出稿', '优先生成通道', '最高优先级通道'],
  ['AI内容生成PPT·落地页·视频·可视化报告', '周报级', '提案级', '投标级·企业级', '发布会级 无限出品'],
  [
    '决策分析报告',
    '单点决策 一个决策模型',
    '商务决策 多模型交叉验证',
    '企业级决策 全维度·全套模型',
    '董事会级决策 全模型·不限次数',
  ],
  ['知识库', '个人资料库', '团队级知识库', '企业级', '集团级'],
  ['实验功能', '-', '-', '-', '抢先体验'],
]

export const COMPANY_BENEFIT_ROWS: readonly Row[] = [
  ['数据看板', '即将上线', '即将上线', '即将上线', '即将上线'],
  ['专属客服', '-', '✓', '✓', '专属CSM'],
  ['共享办公与会客服务', '-', '✓', '✓', '✓'],
  ['硅基员工(暂未上线)', '四选一', '四选二', '四选三', '四选四'],
  ['硅基销售(暂未上线)', ...WORKER],
  ['硅基客服(暂未上线)', ...WORKER],
  ['硅基分析师(暂未上线)', ...WORKER],
  ['硅基测试工程师(暂未上线)', ...WORKER],
  ['岗位智能体'],
  ['文职', ...ASSISTANT],
  ['法务', ...ASSISTANT],
  ['财务', ...ASSISTANT],
  ['专业PPT', '最多30页 最快15分钟/个', '最多35页 最快12分钟/个', '最多40页 最快10分钟/个', '最多45页 最快8分钟/个'],
  ['广告落地页', '最高1K 最快5分钟/张', '最高2K 最快3分钟/张', '最高2.5K 最快2分钟/张', '最高4K 最快1分钟/张'],
  ['视频生成', '25分钟/次', '20分钟/次', '18分钟/次', '15分钟/次'],
  ['可视化报告', '最多5000字', '最多10000字', '最多15000字', '最多20000字'],
  ['决策分析报告', '标准分析 (1个决策模型)', '深度分析 (2个决策模型)', '全维度分析 (3个决策模型)', '全维度分析 (5个决策模型)'],
  ['硅基秘书-主动式AI', '25万Token', '50万Token', '75万Token', '100万Token'],
  ['个性化知识库空间', '1GB', '2GB', '5GB', '10GB'],
  ['世界精英管理学类培训与学习', '1次/季(2天)', '2次', '3次', '4次'],
  ['高端活动 (峰会、季会、文化体育、餐会)', '-', '2次', '3次', '4次'],
  ['中品质协信用评估等级标志', 'BBB', 'A-AA', 'AAA', 'AAAA-AAAAA'],
  ['重大事件政商法务资源对接安排', '-', '1次小重', '1次中重', '1次重大'],
]

/** What a package itself says of its gifts. */
type Gift = readonly [name: string, read: (fields: MembershipPackage['fields']) => string]

const PERSONAL_GIFTS: readonly Gift[] = [
  [
    '每充100.00金豆得',
    ({ fullAmount, giftAmount }) =>
      numberOf(fullAmount) > 0 && textOf(giftAmount) ? beanText(numberOf(fullAmount) + numberOf(giftAmount)) : '-',
  ],
]
const COMPANY_GIFTS: readonly Gift[] = [
  ['年赠代币', ({ bonusPrice }) => (numberOf(bonusPrice) > 0 ? `¥${Math.trunc(numberOf(bonusPrice) / 100)}` : '-')],
  ['每充100000金豆得', ({ giftAmount }) => (textOf(giftAmount) ? String(100_000 + Math.trunc(numberOf(giftAmount))) : '-')],
]

interface BenefitRow {
  name: string
  /** One for each package. */
  values: string[]
}

export function benefitRows(kind: MembershipKind, packages: readonly MembershipPackage[]): BenefitRow[] {
  const [gifts, rows] = kind === 'personal' ? [PERSONAL_GIFTS, PERSONAL_BENEFIT_ROWS] : [COMPANY_GIFTS, COMPANY_BENEFIT_ROWS]
  return [
    ...gifts.map(([name, read]) => ({ name, values: packages.map(({ fields }) => read(fields)) })),
    ...rows.map(([name, ...levels]) => ({ name, values: packages.map(({ levelSort }) => levels[levelSort - 1] ?? '-') })),
  ]
}

/** What is said of a level beside its price: what most of its buyers want to know. */
export function mainBenefit(kind: MembershipKind, level: MembershipPackage): string {
  if (kind === 'personal') {
    const [usage, speed] = PERSONAL_BENEFIT_ROWS.map(([, ...levels]) => translateText(levels[level.levelSort - 1] ?? ''))
    return [usage, speed].filter(Boolean).join(' · ')
  }
  const [row] = benefitRows(kind, [level])
  return row && row.values[0] !== '-' ? `${translateText(row.name)} · ${translateText(row.values[0]!)}` : ''
}
