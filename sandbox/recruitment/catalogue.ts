/** Industries by their groups, and the jobs that people have there. */
const CATALOGUE: Record<string, [industries: string, positions: string]> = {
  制造业: ['金属制品 新材料 电气机械 食品饮料 陶瓷', '工艺工程师 电气工程师 自动化工程师 质量主管 生产经理'],
  '互联网/软件': ['电子商务 企业服务 人工智能', 'AI 产品经理 产品经理 前端工程师 数据分析师 C++ 工程师'],
  物流仓储: ['冷链物流 仓储服务 供应链', '冷链调度员 仓储主管 供应链经理'],
  商务服务: ['会展服务 检测认证 法律服务 人力资源', '展会项目经理 策展人 法务经理 招聘顾问'],
  贸易: ['大宗商品 进出口 批发零售', '销售经理 渠道销售经理 大客户经理 采购专员 外贸业务员'],
}

const groups = Object.entries(CATALOGUE)

export const industries = groups.flatMap(([pname, [names]], i) =>
  names.split(' ').map((name, j) => ({ id: 100 * (i + 1) + j, name, code: `I${i + 1}${j + 1}`, pId: i + 1, pname })),
)

export const positions = groups.flatMap(([category, [, names]], i) =>
  // A blank within a name follows a Latin letter or sign.
  names.split(/(?<![A-Za-z+]) /).map((name, j) => ({ id: 1000 * (i + 1) + j, name, pnameall: `${category} / ${name}` })),
)

export const codeOfIndustry = (name: string): string => industries.find(one => one.name === name)!.code
