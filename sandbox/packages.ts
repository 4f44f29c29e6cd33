/** What the server sells, as its lists show it. Prices in fen, bonus beans in hundredths. */
export interface PackageRow {
  id: number
  packageType: string
  name: string
  payPrice: number
  bonusPrice?: number
  marketPrice?: number
  remark?: string
  hot?: boolean
  recommended?: boolean
  productId?: string
  fullAmount?: number
  giftAmount?: number
  /** The kind of credit report that a plan pays for. */
  report?: 'basic' | 'premium'
}

const beans = (id: number, yuan: number, bonusBeans: number, more: Partial<PackageRow> = {}): PackageRow => ({
  id,
  packageType: '0001',
  name: `${yuan} 金豆`,
  payPrice: Math.round(yuan * 100),
  bonusPrice: bonusBeans * 100,
  ...more,
})

const plan = (id: number, packageType: string, name: string, yuan: number, more: Partial<PackageRow> = {}): PackageRow => ({
  id,
  packageType,
  name,
  payPrice: yuan * 100,
  ...more,
})

/** A year of a level. Whoever recharges 100 beans as a member gets `giftAmount` on top, in hundredths. */
const membership = (
  id: number,
  packageType: string,
  name: string,
  yuan: number,
  marketYuan: number,
  gifts: Partial<PackageRow> = {},
): PackageRow =>
  plan(id, packageType, name, yuan, {
    marketPrice: marketYuan * 100,
    productId: packageType === '6001' ? undefined : `com.velmo.quorvane.member${id}`,
    ...(gifts.giftAmount && { fullAmount: 10_000 }),
    ...gifts,
  })

export const PACKAGES: readonly PackageRow[] = [
  beans(11, 6, 0),
  beans(12, 9.9, 0, { productId: 'com.velmo.quorvane.starter' }),
  beans(13, 30, 3),
  beans(14, 68, 8),
  beans(15, 128, 18, { hot: true }),
  beans(16, 328, 50),

  plan(21, '2001', '征信报告', 68, { report: 'basic' }),
  plan(22, '2001', '报告+决策分析', 128, { report: 'premium' }),
  plan(23, '2002', '完整征信报告', 98),

  plan(31, '5001', '信用核验年度会员', 980, {
    marketPrice: 198_000,
    remark: '企业信息核验、信用档案展示、优先推荐',
    recommended: true,
  }),
  plan(32, '5001', '信用核验月度会员', 128, { remark: '企业信息核验、信用档案展示' }),

  membership(39, '1001', '达人会员', 198, 398, { giftAmount: 500 }),
  membership(41, '1001', '新锐会员', 688, 1288, { giftAmount: 800 }),
  membership(43, '1001', '精英会员', 1688, 2988, { giftAmount: 1200 }),
  membership(44, '1001', '领军会员', 3688, 5988, { giftAmount: 2000 }),
  membership(65, '1001', '领航会员', 4999, 7499),
  membership(66, '1001', '杰出会员', 9999, 14_999),
  membership(67, '1001', '掌舵会员', 19_999, 29_999),

  membership(53, '6001', '专业版', 1988, 3988, { bonusPrice: 50_000, giftAmount: 2000 }),
  membership(54, '6001', '旗舰版', 4988, 9988, { bonusPrice: 120_000, giftAmount: 5000 }),
  membership(55, '6001', '尊享版', 9988, 19_988, { bonusPrice: 300_000, giftAmount: 10_000 }),
  membership(56, '6001', '至尊版', 29_988, 49_988, { bonusPrice: 1_000_000, giftAmount: 20_000 }),

  membership(71, '7001', '专业版', 2988, 4988),
  membership(72, '7001', '旗舰版', 6988, 9988),
]
