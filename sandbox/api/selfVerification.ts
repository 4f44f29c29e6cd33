/*
 * Collects what an account hands in about its company: shareholders, pictures of the premises and
 * quality records. Shareholders and pictures are replaced whole by each save, while quality
 * records are added or updated one at a time by id. Everything is kept in memory per account, and
 * the read calls return it as last saved.
 */
import { Hono } from 'hono'
import { people } from '../people'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount } from '../world'

interface Shareholder {
  id: number
  name: string
  identity: string
  asset: string
}
type Quality = Record<'qualityFilePath' | 'productFilePath' | 'siteVideoFilePath', string> & { id: number; type: 0 | 1 }

/** What a company has handed in to raise its credit. */
const evidenceOf = perAccount(account => ({
  shareholders: (account === demoAccount
    ? [
        { id: 1, name: '林知夏', identity: '联合创始人', asset: '3200000' },
        { id: 2, name: '杭州北岸创业投资合伙企业', identity: '机构股东', asset: '12000000.5' },
      ]
    : []) as Shareholder[],
  sceneFiles: account === demoAccount ? '/static/items/park.webp,/static/items/gears.webp' : '',
  qualities: [] as Quality[],
}))

/**
 * Lies above the sample ids 1 and 2. Shareholders and quality records of all accounts draw from
 * it, so no two of them get the same new id.
 */
let nextId = 301

export default {
  signedIn: new Hono<Env>()
    .get('/client/credit/shareholders/list', c => c.json(ok(evidenceOf(c.var.account).shareholders)))
    .post('/client/credit/shareholders/batchSaveData', async c => {
      const rows = await c.req.json<Omit<Shareholder, 'id'>[]>()
      // A word as asset becomes NaN and fails the comparison, as does a negative amount, while
      // zero passes. An empty array passes too and clears the list.
      const isWhole = Array.isArray(rows) && rows.every(({ name, identity, asset }) => name && identity && Number(asset) >= 0)
      if (!isWhole) return c.json(refuse('股东信息不完整'))
      // The id comes after the spread, so one sent by the client is replaced. Each save numbers
      // all rows afresh, so shareholder ids do not outlive a save.
      evidenceOf(c.var.account).shareholders = rows.map(row => ({ ...row, id: nextId++ }))
      return c.json(ok())
    })
    .get('/client/credit/scenerys', c => {
      const { account } = c.var
      // Colleagues are people whose company begins with the same four characters. The account's
      // company is tested first because every name starts with empty text, and an account without
      // a company would otherwise match everybody.
      const colleagues = people.filter(one => account.company && one.account.company.startsWith(account.company.slice(0, 4)))
      // Each third person, at positions 2, 5 and so on, is shown without a real name, so that both
      // states occur in the list.
      const userList = colleagues.map(({ account: { name } }, i) => ({
        nickName: name,
        realName: i % 3 === 2 ? '' : name,
        realNameStatus: i % 3 === 2 ? 0 : 1,
      }))
      return c.json(ok({ userList, filePath: evidenceOf(account).sceneFiles }))
    })
    .post('/client/credit/scenerys', async c => {
      const { filePath } = await c.req.json<{ filePath?: string }>()
      if (filePath === undefined || /file:\/\//.test(filePath)) return c.json(refuse('文件地址无效'))
      evidenceOf(c.var.account).sceneFiles = filePath
      return c.json(ok())
    })
    .get('/client/credit/qualitys', c => c.json(ok(evidenceOf(c.var.account).qualities)))
    .post('/client/credit/qualitys', async c => {
      const given = await c.req.json<Quality>()
      const { qualities } = evidenceOf(c.var.account)
      // A missing id becomes NaN, which equals no id, so the record is then taken as new.
      const known = qualities.find(({ id }) => id === Number(given.id))
      if (given.id && !known) return c.json(refuse('记录不存在'))
      // For a known id this is the stored object itself, so the assignment below updates the list
      // without putting anything back.
      const record = known ?? { ...given, id: nextId++ }
      // The id is read before the copying starts and written last, so the record keeps its number
      // even if the request sent it as text or left it empty. Fields that were not sent keep their
      // old values.
      Object.assign(record, given, { id: record.id })
      if (!known) qualities.push(record)
      return c.json(ok({ id: record.id }))
    }),
} satisfies Family
