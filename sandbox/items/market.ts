import type { Fields } from '@/core/answer'
import type { ItemType } from '@/features/items/kinds'
import { days, type Seed } from './seed'

interface Shelf {
  /** What the last columns stand for. */
  columns: string
  /** What all of them share. */
  common?: Fields
  /** Publisher, name, picture if any, tags, and the columns above. */
  items: string
}

/** More of every kind, so that there is something to scroll and search through. */
const SHELVES: Record<ItemType, Shelf> = {
  supply_chain: {
    columns: 'introduction price minimumPrice',
    common: { type: 0 },
    items: `
周弈衡 | 无氧铜线盘，当日发货 | copper | 铜线,现货 | 0.1–2.0 毫米全规格，每盘附检测报告。 | 78200 | 7820
吴桂芳 | 冰糖橙产地直发，整车可谈 | oranges | 水果,产地直供 | 自家合作社 1200 亩果园，采后 24 小时内装车。 | 5.6 | 2800
江月明 | 武夷岩茶，礼盒可定制 | tea | 茶叶,礼品 | 自家山场，三道炭焙。200 盒起可印企业标识。 | 268 | 5360
韩嘉树 | 精密齿轮来图加工 | gears | 齿轮,来图加工 | 模数 0.5–8，磨齿精度 5 级，打样 7 天。 | 45 | 2000
马俊杰 | 五层瓦楞纸箱，小单也做 | boxes | 包装,纸箱 | 200 只起订，可印刷，珠三角隔日送达。 | 3.2 | 640
徐清禾 | 聚氨酯保温板，导热系数 0.022 | | 保温材料,冷链 | B1 级阻燃，厚度 30–150 毫米，可按冷库尺寸裁切。 | 86 | 8600`,
  },
  provide_services: {
    columns: 'introduction price minimumPrice',
    common: { type: 1 },
    items: `
方既白 | 合同审查与股权架构设计 | | 法律服务,股权 | 首次咨询免费，三个工作日出书面意见。 | 3800 | 3800
温若棠 | 材料成分与老化检测 | bottles | 检测,CNAS | 具备 CNAS 与 CMA 资质，常规项目三天出报告。 | 600 | 600
顾南星 | 工业品牌与包装设计 | samples | 设计,品牌 | 先做市场走访再出稿，做过 40 多个制造业品牌。 | 26000 | 12000
孟廷章 | 华东—华南冷藏整车运输 | containers | 冷链,物流 | 9 米 6 与 13 米冷藏车 60 台，全程温度可查。 | 7200 | 7200`,
  },
  career_financing: {
    columns: 'summary financingAmount revenueAmount',
    common: { policy: '投后按季度披露财务数据，重大事项一票否决。', projectDetails: '资金用于扩充产能和交付团队。' },
    items: `
赵临川 | 冷链调度软件，服务 86 家生鲜企业 | | 融资,冷链,软件 | 续费率 94%，单车空驶率平均下降 17%。 | 8000000 | 12600000
徐清禾 | 高性能保温材料中试线融资 | bottles | 融资,新材料 | 已有三家冰箱厂验证通过，缺一条年产 2000 吨的中试线。 | 15000000 | 3800000
罗启铭 | 国产运动控制芯片 Pre-A 轮 | chip | 融资,芯片 | 首批 5 万片已交付，客户为包装机械和机床厂。 | 20000000 | 9200000
江月明 | 茶旅融合项目，出让 10% 股权 | tea | 融资,文旅 | 山场、民宿和体验工坊已经营两年，现金流为正。 | 3000000 | 4100000`,
  },
  government_courtship_financing: {
    columns: 'introduction investmentAmount period rateOfReturn',
    common: { type: 0, policy: '设备投资按 15% 补贴，人才公寓三年免租。' },
    items: `
何以宁 | 临港园区屋顶光伏，征集投资方 | solar | 政府项目,光伏,合作 | 可用屋顶 8.6 万平方米，园区统一消纳，电价协议 20 年。 | 32000000 | 20 | 9.5
孙怡然 | 集成电路封测基地供地 120 亩 | chip | 政府项目,集成电路 | 双回路供电，配套超纯水厂，年内可摘牌。 | 800000000 | 5 | 11
何以宁 | 港口多式联运中心招商 | containers | 政府项目,物流 | 自有铁路专用线，保税与非保税仓各 4 万平方米。 | 260000000 | 4 | 8
孙怡然 | 老厂房改造文创街区招商 | park | 政府项目,文创 | 毗邻地铁站，首期 32 栋，整栋或分层均可。 | 12000000 | 2 | 10`,
  },
  bidding_procurement: {
    columns: 'introduction requirement budgetAmount',
    common: {
      type: 1,
      bidOpeningTime: `${days(16)} 09:30:00`,
      submitBidDeadlineTime: `${days(15)} 17:00:00`,
      bidOpeningLocation: '线上开标',
      bidLocation: '招标平台电子投递',
    },
    items: `
陈静 | 食品级纸袋年度采购，月用量 30 万只 | boxes | 包装,年度采购 | 覆盖华东 120 家门店，分月交付。 | 须有食品接触材料生产许可。 | 960000
何以宁 | 园区 5 MW 屋顶光伏施工 | solar | 光伏,工程 | 含支架、逆变器安装与并网。 | 电力工程施工总承包三级及以上。 | 16800000
陆文竹 | 恒温仓货架与输送线 | | 仓储,设备 | 仓库净高 9 米，共 3200 个货位。 | 提供近两年同类项目验收单。 | 2350000
叶舒窈 | 春季对接会展台搭建 | booth | 会展,搭建 | 标准展位 180 个，特装 12 个，工期三天。 | 搭建材料须可回收。 | 680000`,
  },
  find_partner: {
    columns: 'introduction treatment requirement',
    items: `
宋怀瑾 | 手作陶瓷杯，寻华东区域代理 | cups | 合作,代理 | 景德镇自有柴窑，现有 40 家买手店在售。 | 区域独家，首批铺货可退换。 | 有家居或礼品渠道。
罗启铭 | 找一位懂销售的联合创始人 | | 合作,合伙人 | 控制器已量产，缺能把产品卖给机床厂的人。 | 10%–20% 股权，分四年成熟。 | 五年以上工业品销售经验。
魏子淳 | 城市展览项目，找场地合伙人 | booth | 合作,会展 | 内容和票务团队齐全，需要 2000 平方米以上的场地。 | 票房五五分成。 | 场地有消防验收。`,
  },
  business_investment: {
    columns: 'introduction policy investmentAmount',
    common: { type: 0 },
    items: `
陆文竹 | 恒温仓 6,000 平方米招租，可分租 | boxes | 招商,仓储 | 15–25 度恒温，六个卸货口，最小 800 平方米起租。 | 签三年免两个月租金。 | 180000
陈静 | 谷禾烘焙城市加盟 | | 招商,加盟,餐饮 | 中央工厂配送半成品，单店 40 平方米即可开业。 | 总部派店长驻店 30 天。 | 350000
周雨桐 | 家居生活馆联营招商 | cups | 招商,零售 | 提供全套陈列和 600 个单品，按月结算。 | 滞销品 90 天内可退。 | 200000
韩嘉树 | 机电产业园配套加工企业入驻 | gears | 招商,制造 | 园内有 12 家整机厂，订单就近承接。 | 首年租金减半。 | 1500000`,
  },
  training_enrollment: {
    columns: 'course certificateName durationSemester trainingCost',
    common: {
      studyTime: '周末 9:00–17:00',
      registrationStartDate: days(-12),
      registrationEndDate: days(25),
      briefRegulations: '小班授课，缺课可以补听。',
      faculty: '由从业十年以上的企业讲师授课。',
    },
    items: `
邓雅文 | 制造业班组长训练营 | books | 培训,管理 | 排产、带人、质量复盘，每课一个真实案例。 | 结业证书 | 6 周 | 2980
罗启铭 | PLC 编程与调试实操班 | chip | 培训,自动化 | 一人一台实训设备，结课前独立调通一条小线。 | 电工（中级） | 2 个月 | 4600
方既白 | 企业合同风险公开课 | | 培训,法律 | 买卖、租赁、劳务三类合同的常见陷阱。 | 无 | 1 天 | 0
江月明 | 评茶员周末班 | tea | 培训,茶 | 六大茶类审评、拼配和保存。 | 评茶员（四级） | 8 周 | 3600`,
  },
  meeting_courtship: {
    columns: 'introduction potentialTenants cost',
    common: {
      startTime: `${days(48)} 09:00:00`,
      endTime: `${days(50)} 17:00:00`,
      registrationStartTime: `${days(-8)} 09:00:00`,
      registrationEndTime: `${days(35)} 18:00:00`,
    },
    items: `
叶舒窈 | 苏杭春季产业对接会，展位预订中 | booth | 会展,对接会 | 300 家采购商到场，按需求提前配对。 | 五金、包装、食品原料企业 | 3800
何静 | 华东包装与印刷展 | boxes | 会展,包装 | 同期举办绿色包装论坛。 | 纸品、印刷设备、油墨企业 | 9800
魏子淳 | 城市咖啡生活节市集招商 | cups | 会展,市集 | 两天预计 3 万人次，水电和雨棚齐全。 | 咖啡、烘焙、家居品牌 | 1200
吴桂芳 | 云南特色农产品采购大会 | oranges | 会展,农产品 | 产地参观一天，洽谈两天，食宿统一安排。 | 商超、生鲜平台、餐饮集团 | 1600`,
  },
  consult_imagetext: {
    columns: 'content',
    items: `
程亦航 | 冷链赛道一季度融资盘点 | growth | 投资,冷链 | 共 17 起，金额同比上升 22%，资金明显向设备端集中。
孟廷章 | 旺季订舱，这三件事提前做 | containers | 物流,外贸 | 先锁舱位再定船期；单证提前五天核对；备选一条海铁联运线路。
徐清禾 | 保温材料怎么选：一张表看懂 | | 新材料,冷链 | 导热系数只是起点，还要看吸水率、阻燃等级和长期老化。
韩嘉树 | 齿轮箱异响的五种原因 | gears | 设备,维护 | 先听频率，再看油样，最后才拆箱。
长三角先进材料产业创新联合体秘书处 王思远 | 联合体发布先进材料年度目录 | samples | 新材料,行业动态 | 共收录 318 家企业、1260 种材料，会员可免费查询。`,
  },
  consult_video: {
    columns: 'description videoPath',
    items: `
孟廷章 | 码头的一天：从卸船到出闸 | containers | 物流,港口 | 平均 38 分钟，一只箱子就离开了港口。 | /static/items/containers.webm
韩嘉树 | 齿轮是怎样咬合的 | gears | 制造,科普 | 慢放看清每一个齿的受力。 | /static/items/gears.webm
周明远 | 三十秒看型材挤压 | profiles | 铝型材,工厂 | 一根铝棒变成一支型材。 | `,
  },
}

const read = (itemType: ItemType): Seed[] => {
  const { columns, common, items } = SHELVES[itemType]
  return items
    .trim()
    .split('\n')
    .map(line => {
      const [publisher = '', name = '', picture = '', labels, ...values] = line.split('|').map(cell => cell.trim())
      const own = Object.fromEntries(columns.split(' ').map((column, i) => [column, values[i]]))
      return [publisher, itemType, name, picture && `${picture}.webp`, { labels, ...common, ...own }]
    })
}

const shelves = (Object.keys(SHELVES) as ItemType[]).map(read)

/** One of each kind, and then the next. */
export const MARKET: readonly Seed[] = [0, 1, 2, 3, 4, 5].flatMap(place =>
  shelves.flatMap(shelf => (shelf[place] ? [shelf[place]] : [])),
)
