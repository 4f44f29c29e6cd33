import { RECORD_TYPES, TALK_TYPES } from '@/api/conversations'
import type { Fields } from '@/core/answer'
import { DAY } from '../world'
import { pastAnalysis, recordOf } from './analysisProject'
import { REGISTER, told } from './register'

interface StoredTalk {
  memoryId: string
  title: string
  selectedType: number
  time: number
  contents: (Fields & { role: 'USER' | 'AI' | 'CUSTOM'; content: string })[]
}

const user = (content: string) => ({ role: 'USER' as const, content })
const ai = (content: string, more: Fields = {}) => ({ role: 'AI' as const, content, ...more })
const hit = (index: number, title: string, path: string) => ({ index, title, url: `https://news.example.com/${path}`, icon: '' })

const supplier = told(REGISTER[0]!)

/** What the ready account has talked about so far, newest first. */
export const storedTalks = (name: string): StoredTalk[] => [
  {
    memoryId: '9999',
    title: '硅基秘书',
    selectedType: TALK_TYPES.secretary,
    time: Date.now() - 40 * 60_000,
    contents: [
      ai(
        `${name}，早上好。今天有两件事值得先办：

1. **恒屹铝业的报价**明天到期，上次谈到单价 21.6 元/公斤。
2. 下午 3 点与华东园区的招商负责人通话，资料在“园区合作”里。

要我先把报价的底线算出来吗？`,
        { messageSource: 'proactive' },
      ),
    ],
  },
  {
    memoryId: '1767340800123',
    title: '冷链项目融资',
    selectedType: TALK_TYPES.deepThinking,
    time: Date.now() - 0.3 * DAY,
    contents: [
      user('冷链项目缺一笔钱，先做股权融资还是贷款？'),
      ai(
        `### 三种方式对比

| 方式 | 到账 | 成本 |
| --- | --- | --- |
| 股权融资 | 3–6 个月 | 出让 10%–15%<sup>1</sup> |
| 知识产权质押 | 3–5 周 | 年化约 4.2%<sup>2</sup> |
| 订单贷 | 7 天内 | 年化约 6.5% |

- **先贷后融**：用质押贷款补足半年现金流
- 续约率升到 90% 再谈 A 轮，估值更稳`,
        {
          type: RECORD_TYPES.answer,
          think: '公司有 3 项软件著作权，可作质押。现金流够用 5 个月，股权融资至少要 3 个月，得先补上空档。',
          searchResult: JSON.stringify([
            hit(1, '冷链行业融资月报', 'cold-chain-funding'),
            hit(2, '知识产权质押贷款指引', 'ip-pledge'),
            hit(3, '生鲜供应链投资回顾', 'fresh-review'),
          ]),
          exportable: true,
        },
      ),
      user('写一份融资计划书。'),
      ai('好的，开始生成融资计划书文档，完成后我会告诉您。'),
      {
        role: 'CUSTOM',
        content: '',
        fileTaskProgressVo: {
          id: '69001',
          memoryId: '1767340800123',
          name: '冷链项目融资计划书',
          status: 1,
          progress: '100',
          type: '3',
          fileUrl: '/client/storage/fetch/产品手册.pdf',
          description: '12 页，含财务预测与股权方案',
        },
      },
    ],
  },
  {
    memoryId: pastAnalysis.memoryId,
    title: '冷链仓扩建决策',
    selectedType: TALK_TYPES.usual,
    time: Date.now() - 1.2 * DAY,
    contents: [
      user(pastAnalysis.question),
      ai('', { type: RECORD_TYPES.analysisVersions, taskId: pastAnalysis.taskId, data: JSON.stringify(recordOf(pastAnalysis)) }),
    ],
  },
  {
    memoryId: '1767081600789',
    title: '给型材库存画一张宣传图',
    selectedType: 71,
    time: Date.now() - 3 * DAY,
    contents: [
      user('给型材库存画一张宣传图'),
      ai('需求已经清楚：一张横版宣传图，突出现货和交期。确认后我就开始制作。'),
      {
        role: 'CUSTOM',
        content: '',
        fileTaskProgressVo: {
          id: '70003',
          memoryId: '1767081600789',
          name: '型材库存宣传图',
          status: 1,
          progress: '100',
          type: '1',
          fileUrl: '/client/storage/fetch/型材库存.webp',
        },
      },
    ],
  },
  {
    memoryId: '1767081600456',
    title: '采购合同的付款条款',
    selectedType: TALK_TYPES.usual,
    time: Date.now() - 3 * DAY,
    contents: [
      user('对方要求货到付款 30%，验收后付 70%，这样写行不行？'),
      ai(`可以，但要补两句话，否则“验收”会拖成无限期：

1. 买方应在到货后 **5 个工作日**内验收，逾期未提出书面异议的，视为合格。
2. 尾款在验收合格后 10 个工作日内付清，逾期按日 0.05% 计违约金。`),
      user('顺便看看这批货的样子'),
      ai('', { type: RECORD_TYPES.media, url: '/static/items/profiles.webp,/static/items/copper.webp' }),
    ],
  },
  {
    memoryId: '1766500000987',
    title: '自建仓库还是租用',
    selectedType: TALK_TYPES.research,
    time: Date.now() - 9 * DAY,
    contents: [
      user('冷链业务该自建仓库，还是继续租用？'),
      ai(
        `**先租后建。** 双方在三点上达成一致：

1. 两年内货量仍会波动 30% 以上，租用的弹性更值钱。
2. 自建的单位成本要到日均 400 托盘才低于租用。
3. 现在签五年租约并写入优先购买权，就能保留自建的机会。`,
        { type: RECORD_TYPES.answer, think: '正方主张自建：长期成本更低。反方主张租用：货量还不稳定。比较两者的盈亏平衡点。' },
      ),
    ],
  },
  {
    memoryId: '1766300000654',
    title: '华东园区储能样板',
    selectedType: TALK_TYPES.planning,
    time: Date.now() - 12 * DAY,
    contents: [
      user('三个月内在华东做出一个储能样板'),
      ai('目标明确了：**华东园区储能样板**。我按投入和速度准备了几种流程，请选一种。'),
      user('帮我选择稳步推进'),
      ai('好的，按“稳步推进”推进。现在需要一个团队。'),
      user('我选择的团队是华东市场组'),
      ai('已按这个团队的人手排好任务，请确认。'),
      user('确认该方案'),
      ai('任务已经确认。点“下一步”，我来创建项目。'),
      user('创建项目'),
      ai('项目创建成功\n\n项目名称：**华东园区储能样板**\n\n负责人会在任务看板里看到自己的任务。', {
        type: RECORD_TYPES.answer,
        think: '方案、团队和任务都已确认，可以立项。',
      }),
    ],
  },
  {
    memoryId: '1765440000789',
    title: '找一批 6063 铝型材供应商',
    selectedType: TALK_TYPES.usual,
    time: Date.now() - 20 * DAY,
    contents: [
      user('找一批 6063 铝型材供应商，月用量 20 吨'),
      ai('按您的用量和交期，这两家更合适：', {
        type: RECORD_TYPES.items,
        careerRecommendationVos: [
          { id: 3101, itemType: 'supply_chain', name: '6063 铝合金型材，按图开模', thumbnailPath: '/static/items/profiles.webp' },
          { id: 3102, itemType: 'supply_chain', name: '紫铜排现货，当日发', thumbnailPath: '/static/items/copper.webp' },
        ],
      }),
      user('第一家查一下征信'),
      ai(supplier.markdown, { type: RECORD_TYPES.company, data: JSON.stringify(supplier) }),
    ],
  },
  {
    memoryId: '1748736000321',
    title: '华东销售工程师的招聘启事',
    selectedType: TALK_TYPES.usual,
    time: Date.now() - 260 * DAY,
    contents: [
      user('写一份华东销售工程师的招聘启事'),
      ai(
        '**销售工程师（华东）**\n\n- 三年以上工业品销售经验，能看懂图纸\n- 每月出差 8～10 天\n- 底薪 1.2 万元，提成 3%～5%，上不封顶',
      ),
    ],
  },
]
