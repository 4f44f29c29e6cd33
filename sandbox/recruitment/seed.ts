import type { Fields } from '@/core/answer'
import { item, itemsOf } from '../api/identity'
import { personNamed } from '../people'
import { timeText, type Account } from '../world'
import { codeOfIndustry } from './catalogue'

/** A job, or what somebody offers as an employee. */
export interface HireRecord extends Fields {
  id: number
  owner: Account
}

let nextId = 1
export const newRecord = (owner: Account, fields: Fields): HireRecord => ({
  ...fields,
  id: nextId++,
  owner,
  createTime: timeText(),
})

const industry = (name: string) => ({ industry: name, industryTagName: name, industryTagCode: codeOfIndustry(name) })
const NATURES = { 全职: '0', 兼职: '1', 应届: '2' }

type Job = [
  owner: string,
  postName: string,
  nature: keyof typeof NATURES,
  industry: string,
  place: string,
  salary: string,
  duties: string,
  wanted: string,
]
const JOBS: Job[] = [
  [
    '林知夏',
    '渠道销售经理',
    '全职',
    '冷链物流',
    '杭州',
    '15-20K',
    '开发华东的生鲜客户；维护现有渠道；每月提交销售预测',
    '三年以上冷链或食品行业经验\n能接受每月一周出差',
  ],
  ['陈默', '工艺工程师', '全职', '金属制品', '无锡', '12-15K', '负责挤压工艺；处理现场异常', '材料或机械专业；看得懂英文标准'],
  ['周雨桐', '产品设计师', '兼职', '陶瓷', '宁波', '面议', '每季设计一个杯型系列', '有量产作品'],
  ['赵启明', '自动化工程师', '全职', '电气机械', '成都', '15-20K', '产线电气设计；上门调试', '熟悉主流 PLC；能出差'],
  ['马俊杰', '冷链调度员', '全职', '冷链物流', '广州', '5-8K', '安排车辆和司机；跟踪箱温', '做过城配调度'],
  ['何静', '展会执行', '应届', '会展服务', '上海', '3-5K', '现场搭建和接待', '细心，愿意学'],
  ['邓雅文', 'AI 产品经理', '全职', '人工智能', '苏州', '20K以上', '把决策分析做成客户用得上的产品', '五年以上产品经验'],
]

type Resume = [owner: string, wanted: string, nature: keyof typeof NATURES, industry: string, place: string, more: Fields]
const RESUMES: Resume[] = [
  [
    '林知夏',
    '供应链顾问',
    '兼职',
    '供应链',
    '杭州',
    {
      birthday: '1990-03-07',
      education: '硕士',
      experience: '12 年',
      salary: '面议',
      skillTag: '冷链运营,供应链规划,会展策划',
      skill: '搭建过覆盖华东六市的冷链网络；能帮制造企业把履约成本降一成',
      resumePath: '/client/storage/fetch/产品手册.pdf',
    },
  ],
  [
    '罗启铭',
    '自动化工程师',
    '全职',
    '电气机械',
    '昆山',
    {
      birthday: '1994-11-20',
      education: '本科',
      experience: '6 年',
      salary: '15-20K',
      skillTag: 'PLC,机器人',
      skill: '独立调试过十二条包装线',
    },
  ],
  [
    '韩嘉树',
    '采购经理',
    '全职',
    '大宗商品',
    '上海',
    {
      birthday: '1988-06-02',
      education: '本科',
      experience: '10 年',
      salary: '20K以上',
      skillTag: '比价,谈判',
      skill: '管过两亿元的年度采购',
    },
  ],
  [
    '魏子淳',
    '策展人',
    '兼职',
    '会展服务',
    '杭州',
    { education: '硕士', experience: '4 年', skillTag: '展陈,文案', skill: '做过三届地方非遗展' },
  ],
]

const contactOf = ({ phone, name, avatar }: Account) => ({ username: phone, userName: name, userAvatar: avatar })

export const jobs: HireRecord[] = JOBS.map(([name, postName, nature, field, address, salary, skill, responsibilities]) => {
  const { account } = personNamed(name)
  const proved = itemsOf(account)
  if (!proved.length) proved.push(item('企业高管', account.company, '已认证'))
  return newRecord(account, {
    postName,
    postId: `9${nextId}`,
    jobNature: NATURES[nature],
    jobType: nature === '兼职' ? '兼职' : '全职',
    ...industry(field),
    address,
    salary,
    skill,
    responsibilities,
    companyId: proved[0]!.id,
    companyName: proved[0]!.organizationName,
  })
})

export const resumes: HireRecord[] = RESUMES.map(([name, postId, nature, field, address, more]) => {
  const { account } = personNamed(name)
  return newRecord(account, { postId, jobNature: NATURES[nature], ...industry(field), address, ...more })
})

/** A record as others see it. */
export const shown = ({ owner, ...fields }: HireRecord): Fields => ({ ...fields, ...contactOf(owner) })
