import { createAccount, demoAccount } from './world'

const person = (phone: string, name: string, company: string) => createAccount(phone, { name, company, fresh: false })

/** People who use the app beside whoever tries it out. They can sign in like anybody else. */
export const people = [
  demoAccount,
  person('13900010001', '陈默', '江苏恒铝型材股份有限公司'),
  person('13900010002', '周雨桐', '宁波拾器日用品有限公司'),
  person('13900010003', '赵启明', '成都启明智能装备有限公司'),
  person('13900010004', '孙怡然', '苏州工业园区招商服务中心'),
  person('13900010005', '马俊杰', '广州速联供应链管理有限公司'),
  person('13900010006', '何静', '上海博展会议服务有限公司'),
  person('13900010007', '欧阳文轩', '深圳前海文轩股权投资基金管理有限公司'),
  person('13900010008', '吴桂芳', '云南桂芳农业专业合作社'),
]
