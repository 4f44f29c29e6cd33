import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { accountOfPhone, perAccount } from '../world'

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
    .post('/client/creditinvestigation/info/share', async c => {
      const { esId, shareUserId, qualificationCode } = await c.req.json()
      if (!esId || !qualificationCode || !Number.isFinite(shareUserId)) return c.json(refuse('邀请链接已失效'))
      const operated = operatedBy(c.var.account)
      if (!operated.some(company => company.esId === esId)) operated.push({ esId, companyName: '', isFirstFillCreditInfo: 0 })
      return c.json(ok())
    }),
} satisfies Family
