import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { accountOfPhone, perAccount } from '../world'
import { identitiesOf } from './identity'

/** A company whose credit file the account fills, as an operator in its name. */
interface OperatedCompany {
  esId: string
  companyName: string
  /** 0: its verification was begun; 1: it was just certified; else its file is complete. */
  isFirstFillCreditInfo?: 0 | 1
}

export const operatedBy = perAccount((): OperatedCompany[] => [])

export default {
  open: new Hono()
    /** Gives an account companies to fill the credit files of. */
    .post('/control/credit', async c => {
      const { phone, companies } = await c.req.json<{ phone: string; companies: OperatedCompany[] }>()
      const account = accountOfPhone(phone)
      if (!account) return c.json(refuse('账号不存在'))
      operatedBy(account).splice(0, Infinity, ...companies)
      return c.json(ok())
    }),

  signedIn: new Hono<Env>()
    .get('/client/creditinvestigation/info/operator-esids', c =>
      c.json(ok({ esIds: operatedBy(c.var.account).map(({ esId, companyName }) => ({ esId, companyName })) })),
    )
    .get('/client/creditinvestigation/info/credit-info-fill-qualification', c => {
      const isFirstFillCreditInfo = operatedBy(c.var.account).find(
        ({ esId }) => esId === c.req.query('esId'),
      )?.isFirstFillCreditInfo
      return c.json(ok({ hasQualification: isFirstFillCreditInfo !== undefined, isFirstFillCreditInfo }))
    })
    .get('/client/enterprise/home/header', c => {
      const company = identitiesOf(c.var.account).find(
        ({ identityType, currentSelected }) => identityType === 'COMPANY' && currentSelected === 0,
      )
      if (!company) return c.json(refuse('当前不是企业身份'))
      return c.json(
        ok({
          enterpriseEsId: company.identityId,
          enterpriseName: company.mainTitle || company.identityName,
          role: company.subTitle === '管理员' ? 'ADMIN' : 'MEMBER',
          intro: '为制造企业提供供应链数据服务，客户遍布长三角。',
          employeeCount: 46,
          industryTagNames: ['软件和信息技术', '供应链管理'],
          verifyStatus: company.verifyStatus,
        }),
      )
    }),
} satisfies Family
