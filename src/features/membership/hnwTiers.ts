/** A tier of the circle of high net worth, from the first on. Texts are looked up where they are shown. */
export interface HnwTier {
  shortName: string
  levelBadge: string
  cardImage: string
  /** In yuan. */
  originalPriceYear: number
  /** The ground of the page's head, and what is written on the card. */
  theme: { bg: string; text: string }
  introLines: readonly string[]
  introHighlight: string
  bodyParagraphs: readonly string[]
  /** What it costs to reach an audience; it stands before this paragraph, or behind all. */
  reachFeatureText: string
  reachFeatureInsertIndex: number
  bannerText: string
  benefits: readonly { label: string; value: string; subValue?: string; type?: 'reach' }[]
}

const LABELS = ['精准人脉推荐', '年度私席邀请', '年度精英研习', '专家顾问系统', '私人知识库'] as const

const benefitsOf = (values: readonly string[], [level, team]: readonly [string, string], reach: string): HnwTier['benefits'] => [
  ...LABELS.map((label, i) => ({ label, value: values[i]! })),
  { label: '重大事件响应', value: level, subValue: team },
  { label: '内容推流触达', value: reach, subValue: '优惠价', type: 'reach' },
]

export const HNW_TIERS: readonly HnwTier[] = [
  {
    shortName: '领航',
    levelBadge: '圈层 Lv III',
    cardImage: '/static/personVip/pilot.png',
    originalPriceYear: 7499,
    theme: { bg: '#ffe2cf', text: '#9E512C' },
    introLines: ['为正在打开局面的企业主和专业人士准备：先认识对的人，再谈对的事。'],
    introHighlight: '每月 10 位精准人脉，由平台逐一确认意向后引荐',
    bodyParagraphs: [
      '加入后，专属顾问会用半小时了解您的行业、所在城市和当前目标，作为全年推荐的依据。',
      '每年两次小规模私席，每席不超过十二人，话题提前公布，席间不做推销。',
      '决策遇到难题时，可随时请专家顾问系统从市场、财务和法务三个角度给出意见。',
      '您的资料只存放在私人知识库中，未经同意不会用于推荐以外的用途。',
    ],
    reachFeatureText: '发布的内容可按 1 元一次触达圈层内的相关人士，用多少付多少。',
    reachFeatureInsertIndex: -1,
    bannerText: '走得远的人，往往先选对了同路人。',
    benefits: benefitsOf(['10位/月', '2次/年', '2次/年', '50W', '2GB'], ['3级响应', '专属团队'], '1元 / 触达'),
  },
  {
    shortName: '杰出',
    levelBadge: '圈层 Lv II',
    cardImage: '/static/personVip/jiechu.png',
    originalPriceYear: 14_999,
    theme: { bg: '#dedfeb', text: '#27346B' },
    introLines: ['为已有规模、正在寻找下一条增长曲线的经营者准备。'],
    introHighlight: '每月 30 位精准人脉，并可指定行业与职务',
    bodyParagraphs: [
      '专属顾问每季度与您复盘一次：认识了谁、谈成了什么、下一季度要见谁。',
      '每年三次私席与三次精英研习，可携一位合伙人同行。',
      '遇到重大事件，专属团队一周内介入，协助梳理事实、对接法务与传播资源。',
      '私人知识库扩展至 5GB，足以放下一家企业多年的方案与合同。',
    ],
    reachFeatureText: '内容触达圈层内的相关人士，单价降至 0.8 元一次。',
    reachFeatureInsertIndex: 3,
    bannerText: '真正的资源，是有人愿意为你多说一句话。',
    benefits: benefitsOf(['30位/月', '3次/年', '3次/年', '75W', '5GB'], ['2级响应', '一周内介入'], '0.8元 / 触达'),
  },
  {
    shortName: '掌舵',
    levelBadge: '圈层 Lv I',
    cardImage: '/static/personVip/zhangduo.png',
    originalPriceYear: 29_999,
    theme: { bg: 'radial-gradient(circle at 50% 0, #fdf3dd, #ead9b8)', text: '#774705' },
    introLines: ['为掌管全局的人准备：时间最少，判断最重。'],
    introHighlight: '每月 100 位精准人脉，由资深顾问亲自筛选',
    bodyParagraphs: [
      '一位资深顾问全年只服务少数会员，熟悉您的企业，也熟悉您的习惯。',
      '每年四次私席，可由您出题、由平台邀人，地点随您的行程安排。',
      '遇到重大事件，团队三天内全面介入，直到事情告一段落。',
      '专家顾问系统与 10GB 私人知识库相通，每次分析都以您自己的资料为底。',
    ],
    reachFeatureText: '内容触达圈层内的相关人士，享最低单价 0.5 元一次。',
    reachFeatureInsertIndex: 3,
    bannerText: '掌舵的人看得远，是因为身边有人替他看着近处。',
    benefits: benefitsOf(['100位/月', '4次/年', '4次/年', '100W', '10GB'], ['1级响应', '3天内全面介入'], '0.5元 / 触达'),
  },
]
