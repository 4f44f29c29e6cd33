import { randomUUID } from 'node:crypto'
import { Hono, type MiddlewareHandler } from 'hono'
import { orders } from '../orders'
import { ok, refuse, type Env, type Family } from '../server'
import type { Account } from '../world'
import { operatedBy } from './creditPrompt'
import { identitiesOf } from './identity'

type Row = Record<string, unknown> & { id: number }

/** What a company tells of itself, by the last part of the paths. */
interface CreditFile {
  qualificationcertification: Row[]
  shareholderinfo: Row[]
  executiveteam: Row[]
  productservice: Row[]
  deed: Row[]
  financialoverview?: Row
  image?: Row
  /** Which modules others may see, by their codes. */
  isPublic: Record<number, number>
}

let nextId = 3001
const row = (record: object): Row => ({ ...record, id: nextId++ })

const shareholder = (name: string, type: string, proportion: number, backgroundType = '') =>
  row({ name, type, proportion, backgroundType, userRemark: backgroundType, status: 1 })

const emptyFile = (): CreditFile => ({
  qualificationcertification: [],
  shareholderinfo: [],
  executiveteam: [],
  productservice: [],
  deed: [],
  isPublic: {},
})

const files = new Map<string, CreditFile>([
  [
    '70001',
    {
      ...emptyFile(),
      qualificationcertification: [
        row({ name: '高新技术企业证书', serialNumber: 'GR202633004217', issuingAuthority: '浙江省科学技术厅', status: 1 }),
        row({ name: 'ISO 27001 信息安全管理体系', serialNumber: '0162026ISMS0183', status: 0 }),
      ],
      shareholderinfo: [
        shareholder('林知夏', '自然人', 52),
        shareholder('杭州启程创业投资合伙企业', '机构', 30, '知名投资'),
        shareholder('周一恒', '自然人', 18),
      ],
      executiveteam: [
        row({
          name: '林知夏',
          position: 'CEO / 总经理',
          introduction: '十二年供应链数据经验',
          qualification: '高级经济师',
          status: 1,
        }),
        row({
          name: '周一恒',
          position: 'CTO',
          introduction: '曾负责大型物流平台的调度系统',
          status: 2,
          reviewRemark: '请补充任职证明',
        }),
      ],
      deed: [
        row({ name: '二期数据中心投入使用', times: '2025-09', details: '处理能力提升三倍', materialUrls: '', reportLink: '' }),
      ],
      isPublic: { 0: 1, 1: 1 },
    },
  ],
])

const fileOf = (esId: string): CreditFile => {
  if (!files.has(esId)) files.set(esId, emptyFile())
  return files.get(esId)!
}

/** Whoever administers a company keeps its file, or fills it in by invitation. */
const keeps = (account: Account, esId: string): boolean =>
  identitiesOf(account).some(
    ({ identityId, enterpriseEsId, subTitle }) => String(enterpriseEsId ?? identityId) === esId && subTitle === '管理员',
  ) || operatedBy(account).some(company => company.esId === esId)

/** Undefined for whoever may not see it. */
export const creditFileOf = (account: Account, esId: string): CreditFile | undefined =>
  keeps(account, esId) ? fileOf(esId) : undefined

/** Answers for the company in the query or in the body. */
const ownFile: MiddlewareHandler<Env> = async (c, next) => {
  const esId = c.req.query('esId') ?? String((await c.req.json<{ id?: unknown }>()).id ?? '')
  return keeps(c.var.account, esId) ? next() : c.json(refuse('您没有维护该企业信用档案的权限'))
}

const LISTS = {
  qualificationcertification: ['name'],
  shareholderinfo: ['name', 'type'],
  executiveteam: ['name', 'position', 'introduction'],
  productservice: ['name', 'industryPositioning'],
  deed: ['name', 'times'],
} as const

const counted = (rows: readonly unknown[]) => ({ dataCount: rows.length, hasPendingVerify: rows.length > 0 })

const signedIn = new Hono<Env>()
  .get('/client/creditinvestigation/info/overview', ownFile, c => {
    const file = fileOf(c.req.query('esId')!)
    const part = (code: number, entry: object) => ({ ...entry, isPublic: file.isPublic[code] ?? 0 })
    const photos = String(file.image?.imageUrls ?? '')
      .split(',')
      .filter(Boolean)
    return c.json(
      ok({
        shareholderInfo: part(0, counted(file.shareholderinfo)),
        qualificationCertification: part(1, counted(file.qualificationcertification)),
        executiveTeam: part(2, counted(file.executiveteam)),
        productServiceInfo: part(3, counted(file.productservice)),
        financialOverview: part(4, { countText: file.financialoverview ? '已填' : '未填', hasPendingVerify: true }),
        imageDeed: part(5, photos.length ? { countText: `${photos.length}张`, hasPendingVerify: true } : counted(file.deed)),
      }),
    )
  })
  .put('/client/creditinvestigation/info/public', ownFile, async c => {
    const { id, isPublic, type } = await c.req.json<{ id: string; isPublic: number; type: number }>()
    fileOf(id).isPublic[type] = isPublic
    return c.json(ok())
  })
  .post('/client/creditinvestigation/info', ownFile, async c => {
    const { dissent } = await c.req.json<{ dissent?: string }>()
    return c.json(dissent && dissent.length <= 500 ? ok() : refuse('请填写 500 字以内的异议'))
  })
  .get('/client/creditinvestigation/info/fill-qualification', ownFile, c => c.json(ok(randomUUID())))
  .get('/client/creditinvestigation/financialoverview/info', ownFile, c =>
    c.json(ok(fileOf(c.req.query('esId')!).financialoverview)),
  )
  .get('/client/creditinvestigation/image/info', ownFile, c => {
    const { image, deed } = fileOf(c.req.query('esId')!)
    return c.json(ok({ image, deep: deed }))
  })
  .post('/client/creditinvestigation/:part{financialoverview|image}', ownFile, async c => {
    const { id, ...record } = await c.req.json<{ id: string }>()
    const saved = row(record)
    fileOf(id)[c.req.param('part') as 'image'] = saved
    return c.json(ok(saved.id))
  })
  .delete('/client/creditinvestigation/image/:id', c => {
    const [, file] =
      [...files].find(([esId, { image }]) => String(image?.id) === c.req.param('id') && keeps(c.var.account, esId)) ?? []
    if (!file) return c.json(refuse('照片不存在'))
    file.image = undefined
    return c.json(ok())
  })
  .get('/client/login/hasconsumecondition', c => {
    const paid = [...orders.values()].some(
      ({ account, status, bought }) =>
        account === c.var.account && status === 'paid' && bought?.packageType === c.req.query('packageType'),
    )
    return c.json(ok(paid))
  })

for (const [part, required] of Object.entries(LISTS) as [keyof typeof LISTS, readonly string[]][]) {
  const path = `/client/creditinvestigation/${part}`
  const missing = (record: Record<string, unknown>) => required.some(name => !record[name])
  const find = (account: Account, id: string) => {
    for (const [esId, file] of files) {
      const place = file[part].findIndex(record => String(record.id) === id)
      if (place >= 0 && keeps(account, esId)) return { rows: file[part], place }
    }
    return undefined
  }
  signedIn
    .get(`${path}/list`, ownFile, c => c.json(ok(fileOf(c.req.query('esId')!)[part])))
    .post(path, ownFile, async c => {
      const { id, ...record } = await c.req.json<{ id: string }>()
      if (missing(record)) return c.json(refuse('请填写完整信息'))
      fileOf(id)[part].push(row({ ...record, status: 0 }))
      return c.json(ok())
    })
    .put(`${path}/:id`, async c => {
      const record = await c.req.json<Record<string, unknown>>()
      const found = find(c.var.account, c.req.param('id'))
      if (!found || String(record.id) !== c.req.param('id')) return c.json(refuse('记录不存在'))
      if (missing(record)) return c.json(refuse('请填写完整信息'))
      const stored = found.rows[found.place]!
      found.rows[found.place] = { ...stored, ...record, id: stored.id, status: 0 }
      return c.json(ok())
    })
    .delete(`${path}/:id`, c => {
      const found = find(c.var.account, c.req.param('id'))
      if (!found) return c.json(refuse('记录不存在'))
      found.rows.splice(found.place, 1)
      return c.json(ok())
    })
}

export default { signedIn } satisfies Family
