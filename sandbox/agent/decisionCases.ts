interface Parameter {
  name: string
  label: string
  unit: string
  min: number
  max: number
  step: number
  default: number
}
type Values = Readonly<Record<string, number>>

/** Something to decide, and how the service does the sums for it. Money in yuan. */
export interface DecisionCase {
  words: RegExp
  scenario: 'manufacturing' | 'restaurant' | 'generic'
  steps: string[]
  parameters: Parameter[]
  monthly: (values: Values) => { revenue: number; cost: number }
  budget: number
  advice: (monthsToEven: number) => string
  assumptions: { name: string; value: number; unit: string; source: string; rationale: string }[]
  sources: [title: string, path: string][]
  risks: { name: string; likelihood: number; impact: number }[]
  riskSummary: string
  precautions: string[]
  swot: Record<'strengths' | 'weaknesses' | 'opportunities' | 'threats', string[]>
  swotSummary: string
  forces: Record<string, { level: string; factors: string[] }>
}

const investment = (min: number, max: number, usual: number): Parameter => ({
  name: 'initial_investment',
  label: '初始投资',
  unit: '万元',
  min,
  max,
  step: 10,
  default: usual,
})

const SHOP: DecisionCase = {
  words: /店|餐|咖啡|茶|客流/,
  scenario: 'restaurant',
  steps: ['梳理目标与约束', '调研商圈与租金', '测算单店模型', '评估风险与竞争', '撰写报告'],
  parameters: [
    investment(30, 150, 60),
    { name: 'daily_guests', label: '日均客流', unit: '人', min: 80, max: 400, step: 10, default: 210 },
    { name: 'average_ticket', label: '客单价', unit: '元', min: 20, max: 80, step: 1, default: 38 },
    { name: 'monthly_rent', label: '月租金', unit: '万元', min: 1, max: 8, step: 0.1, default: 3.2 },
  ],
  monthly: ({ daily_guests = 0, average_ticket = 0, monthly_rent = 0 }) => {
    const revenue = 30 * daily_guests * average_ticket
    return { revenue, cost: revenue * 0.38 + monthly_rent * 1e4 + 68_000 }
  },
  budget: 800_000,
  advice: months =>
    months <= 18
      ? `### 结论：可以开，先签短租

按目前的客流和租金，约 **${months} 个月**回本，现金流在第 4 个月转正。

- 与房东谈 **3 个月免租期**和 2 年后的优先续租权
- 先用现有门店的配送试卖新商圈，两周内验证客单价
- 客流低于每天 160 人时及时止损`
      : `### 结论：暂缓，条件还不够好

按这组参数要 **${months > 60 ? '5 年以上' : `${months} 个月`}**才能回本，超过了同类门店的平均水平。

- 把租金压到营收的 15% 以内再签约
- 或者先开外带窗口，投资可减少四成`,
  assumptions: [
    { name: '毛利率', value: 62, unit: '%', source: 'searched', rationale: '同城 28 家同类门店的中位数，已扣除损耗。' },
    { name: '每月人工与能耗', value: 68_000, unit: '元', source: 'estimated', rationale: '按 7 名员工、90 平方米估算。' },
    { name: '第二年营收增速', value: 12, unit: '%', source: 'searched', rationale: '商圈近两年社零增速。' },
    { name: '可用预算', value: 800_000, unit: '元', source: 'user', rationale: '' },
  ],
  sources: [
    ['华东商圈餐饮租金季报', 'rent-report'],
    ['连锁餐饮单店模型拆解', 'unit-economics'],
    ['2026 年餐饮客流观察', 'guest-flow'],
  ],
  risks: [
    { name: '商圈客流不及预期', likelihood: 3, impact: 5 },
    { name: '店长与熟手招不到', likelihood: 4, impact: 3 },
    { name: '食材涨价超过 8%', likelihood: 3, impact: 2 },
    { name: '装修延期影响开业', likelihood: 2, impact: 2 },
  ],
  riskSummary: '最大的不确定来自客流：每天少 30 人，回本就晚 4 个月。',
  precautions: ['签约前连续两周在早晚高峰实测客流', '从老店提拔一名副店长，提前两个月带教'],
  swot: {
    strengths: ['老店复购率 46%', '中央厨房还有三成产能'],
    weaknesses: ['缺少成熟店长', '品牌在新商圈知名度低'],
    opportunities: ['新商圈写字楼入住率上升', '外卖平台对新店有流量扶持'],
    threats: ['两家连锁品牌计划同期开业', '租金每年递增 5%'],
  },
  swotSummary: '优势在供应链和复购，短板在人。先补店长，再谈速度。',
  forces: {
    new_entrants: { level: '高', factors: ['开店门槛低，同品类一年新增 40 家'] },
    buyer_power: { level: '中', factors: ['顾客对价格敏感，但重视出餐速度'] },
    substitutes: { level: '高', factors: ['便利店鲜食和预制菜分流早餐'] },
    supplier_power: { level: '低', factors: ['主要食材有三家以上供应商'] },
    rivalry: { level: '中高', factors: ['500 米内有 6 家同类门店'] },
  },
}

const WAREHOUSE: DecisionCase = {
  words: /仓|厂|产线|设备|扩建|扩产/,
  scenario: 'manufacturing',
  steps: ['梳理目标与约束', '收集市场与成本数据', '建立财务模型', '评估风险与竞争', '撰写报告'],
  parameters: [
    investment(200, 800, 420),
    { name: 'occupancy', label: '平均满仓率', unit: '%', min: 40, max: 95, step: 1, default: 72 },
    { name: 'price_per_pallet', label: '每托月租', unit: '元', min: 60, max: 140, step: 2, default: 96 },
    { name: 'monthly_operations', label: '每月人工与能耗', unit: '万元', min: 8, max: 30, step: 0.5, default: 16.5 },
  ],
  monthly: ({ occupancy = 0, price_per_pallet = 0, monthly_operations = 0 }) => ({
    revenue: (5000 * occupancy * price_per_pallet) / 100,
    cost: monthly_operations * 1e4,
  }),
  budget: 4_500_000,
  advice: months =>
    months <= 30
      ? `### 结论：值得扩建，分两期投入

在当前假设下约 **${months} 个月**回本，高于行业平均水平。

- **一期**先建 3000 托，签下两家年约客户后再启动二期
- 用设备融资租赁覆盖 40% 的投资，保留 6 个月现金流
- 满仓率连续 3 个月低于 60% 时，暂停二期`
      : `### 结论：先不扩建，改租第三方库容

按这组参数，回本需要 **${months > 60 ? '5 年以上' : `${months} 个月`}**，资金占用过长。

- 旺季租用周边库容，单托成本高 9%，但不占资本
- 锁定三家年约客户后再重新测算`,
  assumptions: [
    { name: '设计库容', value: 5000, unit: '托', source: 'user', rationale: '按现有土地和层高测算。' },
    { name: '华东冷库平均租金', value: 96, unit: '元/托/月', source: 'searched', rationale: '取近 12 个月公开报价的中位数。' },
    { name: '第二年营收增速', value: 12, unit: '%', source: 'searched', rationale: '区域生鲜电商订单增速的保守值。' },
    { name: '设备折旧年限', value: 10, unit: '年', source: 'estimated', rationale: '制冷机组与货架的平均寿命。' },
    { name: '建设周期', value: 5, unit: '个月', source: 'estimated', rationale: '含消防验收，不计雨季延误。' },
  ],
  sources: [
    ['华东冷库租金与空置率季报', 'cold-storage-rent'],
    ['冷链物流基础设施投资回顾', 'cold-chain-investment'],
    ['工商业用电价格调整说明', 'power-price'],
    ['生鲜电商区域订单增长数据', 'fresh-orders'],
  ],
  risks: [
    { name: '主要客户流失导致满仓率下降', likelihood: 3, impact: 5 },
    { name: '消防验收延期', likelihood: 4, impact: 3 },
    { name: '电价上调', likelihood: 4, impact: 2 },
    { name: '制冷设备故障', likelihood: 2, impact: 4 },
    { name: '周边新增库容', likelihood: 1, impact: 3 },
  ],
  riskSummary: '收益对满仓率最敏感：每下降 5 个百分点，回本推迟约 3 个月。',
  precautions: ['开工前签下至少两家年约客户，锁定 60% 库容', '向消防部门预审图纸，预留一个月缓冲', '与电网签订分时电价协议'],
  swot: {
    strengths: ['自有土地，无租金压力', '老客户续约率 88%'],
    weaknesses: ['缺少冷链运营经理', '信息系统依赖人工录入'],
    opportunities: ['生鲜电商前置仓需求增长', '冷链建设有专项补贴'],
    threats: ['两公里内有新库在建', '电价存在上调预期'],
  },
  swotSummary: '土地与客户是最稳的底牌，先补上运营管理的短板。',
  forces: {
    new_entrants: { level: '中', factors: ['投资门槛高，但资本正在进入'] },
    buyer_power: { level: '高', factors: ['前三大客户占七成库容', '合同多为一年一签'] },
    substitutes: { level: '低', factors: ['冷链环节难以替代'] },
    supplier_power: { level: '中', factors: ['制冷设备有四家主流厂商'] },
    rivalry: { level: '中高', factors: ['区域空置率 18%，价格竞争明显'] },
  },
}

/** Anything else is looked at as a project of people and money. */
const PROJECT: DecisionCase = {
  words: /./,
  scenario: 'generic',
  steps: ['梳理目标与约束', '收集公开资料', '比较备选方案', '评估风险', '撰写报告'],
  parameters: [
    investment(10, 200, 80),
    { name: 'monthly_gain', label: '每月新增收益', unit: '万元', min: 1, max: 40, step: 0.5, default: 12 },
    { name: 'monthly_cost', label: '每月新增成本', unit: '万元', min: 0, max: 30, step: 0.5, default: 6.5 },
  ],
  monthly: ({ monthly_gain = 0, monthly_cost = 0 }) => ({ revenue: monthly_gain * 1e4, cost: monthly_cost * 1e4 }),
  budget: 1_000_000,
  advice: months =>
    months <= 24
      ? `### 结论：可以做，先试点三个月

预计 **${months} 个月**收回投入。用最小的团队先跑通一个客户，再决定是否扩大。`
      : `### 结论：再等一等

按这组参数，收回投入要 **${months > 60 ? '5 年以上' : `${months} 个月`}**。先把每月成本降下来，或找到愿意预付的客户。`,
  assumptions: [
    { name: '试点周期', value: 3, unit: '个月', source: 'estimated', rationale: '足够看到两轮客户反馈。' },
    { name: '团队投入', value: 4, unit: '人', source: 'estimated', rationale: '两名全职，两名兼职。' },
  ],
  sources: [['中小企业新项目成功率调查', 'pilot-survey']],
  risks: [
    { name: '关键人员离开', likelihood: 2, impact: 5 },
    { name: '客户付款周期变长', likelihood: 4, impact: 4 },
    { name: '需求反复修改', likelihood: 3, impact: 2 },
  ],
  riskSummary: '回款是第一风险，合同里要写明预付款。',
  precautions: ['首付款不低于 30%', '为关键岗位准备一名替补'],
  swot: {
    strengths: ['团队熟悉行业', '决策链短'],
    weaknesses: ['现金储备有限'],
    opportunities: ['客户愿意共同试点'],
    threats: ['竞争对手已有成品'],
  },
  swotSummary: '',
  forces: {},
}

export const caseFor = (question: string): DecisionCase =>
  [WAREHOUSE, SHOP, PROJECT].find(({ words }) => words.test(question)) ?? PROJECT
