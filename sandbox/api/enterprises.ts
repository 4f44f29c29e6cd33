import { Hono } from 'hono'
import { people } from '../people'
import { ok, type Env, type Family } from '../server'

const others = [
  '北京融创智联科技有限公司',
  '深圳融合供应链管理有限公司',
  '杭州远景新能源设备有限公司',
  '苏州恒泰精密制造有限公司',
]

/** Many people only tell what their company is called for short. */
const isRegistered = (name: string) => /(公司|中心|合作社|事务所)$/.test(name)

/** The register of companies, as far as anybody looks things up in it. */
export const companies = [...new Set([...people.map(({ account }) => account.company).filter(isRegistered), ...others])]

export default {
  signedIn: new Hono<Env>().get('/client/credit/investigations/selectComanyName', c => {
    const keyword = c.req.query('companyName') ?? ''
    return c.json(ok(companies.filter(name => name.includes(keyword)).map(name => ({ name }))))
  }),
} satisfies Family
