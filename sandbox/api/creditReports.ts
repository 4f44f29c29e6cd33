import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { reportOn } from '../agent/register'
import { companyNamed, companyOfEsId, creditDetailOf, factsOf } from '../creditDetails'
import { pdfOf } from '../documents'
import { packageOfId, reportRights } from '../orders'
import { ok, pageOf, refuse, type Env, type Family } from '../server'
import { book } from '../wallet'
import { demoAccount, HOUR, perAccount, timeText, type Account } from '../world'
import { companies } from './enterprises'
import { keepFile } from './storage'

interface CreditRecord {
  id: number
  type: 0 | 1
  companyName: string
  createTime: string
  status: 0 | 1
  fieldName?: string
  fileName?: string
  url?: string
}

const agoText = (hours: number) => timeText(Date.now() - hours * HOUR)

/** Whom the account has asked about, and the files that it has had made. */
const recordsOf = perAccount((account): CreditRecord[] => {
  if (account !== demoAccount) return []
  const queries = companies.slice(0, 13).map((companyName, i): CreditRecord => {
    return { id: 4100 - i, type: 0, companyName, createTime: agoText(5 + i * 31), status: i === 1 ? 0 : 1 }
  })
  const file = { type: 1, fieldName: '司法案件', fileName: '司法案件.pdf' } as const
  return [
    ...queries,
    { ...file, id: 5102, companyName: companies[0]!, createTime: agoText(1), status: 0 },
    { ...file, id: 5101, companyName: companies[1]!, createTime: agoText(52), status: 1, url: 'wendang.pdf' },
  ]
})

let nextId = 6001
const newRecord = (companyName: string) => ({ id: nextId++, companyName, createTime: timeText(Date.now()) })

/** The account has asked about a company. */
export function noteCreditQuery(account: Account, companyName: string): void {
  recordsOf(account).unshift({ ...newRecord(companyName), type: 0, status: 1 })
}

/** A report takes its time. */
const REPORT_MS = 2500
interface Work {
  readyAt: number
  url: string
}
/** What is being made or has yet to be fetched, by package and company. */
const worksOf = perAccount(() => new Map<string, Work>())

export default {
  signedIn: new Hono<Env>()
    .get('/client/creditinvestigation/info/overview/detail', c => {
      const company = companyOfEsId(c.req.query('esId') ?? '')
      return c.json(company ? ok(creditDetailOf(company)) : refuse('未查询到该企业的征信信息'))
    })
    .get('/client/credit/investigations/selectComanyInfo', c => {
      const { companyName = '' } = c.req.query()
      const company = companyNamed(companyName)
      return c.json(ok(company ? factsOf(company) : { companyName }))
    })
    .get('/client/login/getmemberprivileges', async c => {
      const { id = '', name = '', esId = '' } = c.req.query()
      const { account } = c.var
      const sold = packageOfId(id)
      const company = companyOfEsId(esId) ?? companyNamed(name)
      if (sold?.packageType !== '2001') return c.json(refuse('套餐不存在'))
      if (!company) return c.json(refuse('未查询到该企业'))
      const works = worksOf(account)
      const key = `${id} ${company.enterpriseName}`
      const work = works.get(key)
      if (work && work.readyAt <= Date.now()) {
        works.delete(key)
        return c.json(ok(null, { status: 2, url: work.url }))
      }
      if (!work) {
        const rights = reportRights(account)
        if (rights[sold.report!]) rights[sold.report!]--
        else if (!book(account, sold.name, -sold.payPrice)) return c.json(refuse('金豆不足，请先充值'))
        const companyName = company.enterpriseName
        const url = keepFile(`${randomUUID()}.pdf`, pdfOf(reportOn(company)))
        noteCreditQuery(account, companyName)
        const fileName = `${companyName}_${sold.name}.pdf`
        const file: CreditRecord = { ...newRecord(companyName), type: 1, status: 0, fieldName: sold.name, fileName }
        recordsOf(account).unshift(file)
        setTimeout(() => Object.assign(file, { status: 1, url }), REPORT_MS)
        works.set(key, { readyAt: Date.now() + REPORT_MS, url })
      }
      return c.json(ok(null, { status: 1 }))
    })
    .get('/client/credit/company-credit-select-export-record', c => {
      const { pageNum, pageSize, type } = c.req.query()
      const rows = recordsOf(c.var.account).filter(record => String(record.type) === type)
      return c.json({ code: 200, msg: '查询成功', rows: pageOf(rows, pageNum, pageSize), total: rows.length })
    }),
} satisfies Family
