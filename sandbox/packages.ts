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

export const PACKAGES: readonly PackageRow[] = [
  beans(11, 6, 0),
  beans(12, 9.9, 0, { productId: 'com.velmo.quorvane.starter' }),
  beans(13, 30, 3),
  beans(14, 68, 8),
  beans(15, 128, 18, { hot: true }),
  beans(16, 328, 50),

  plan(21, '2001', '征信报告', 68, { report: 'basic' }),
  plan(22, '2001', '征信报告+AI解读+决策分析', 128, { report: 'premium' }),
  plan(23, '2002', '完整征信报告', 98),

  plan(31, '5001', '信用核验年度会员', 980, {
    marketPrice: 198_000,
    remark: '企业信息核验、信用档案展示、优先推荐',
    recommended: true,
  }),
  plan(32, '5001', '信用核验月度会员', 128, { remark: '企业信息核验、信用档案展示' }),

  plan(39, '1001', '达人会员', 198, { marketPrice: 39_800, productId: 'com.velmo.quorvane.personal1' }),
  plan(41, '1001', '杰出会员', 688, { marketPrice: 128_800, productId: 'com.velmo.quorvane.personal2' }),
  plan(61, '6001', '专业会员', 1988, { marketPrice: 398_800 }),
  plan(62, '6001', '精英会员', 4988, { marketPrice: 998_800 }),
]
