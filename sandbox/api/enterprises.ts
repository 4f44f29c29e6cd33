/*
 * Serves company data to a signed-in account: a name lookup, the header and profile of the company
 * in use, saving that profile, and image uploads. The header, detail and save routes first resolve
 * the company from the account's identities and refuse while a person is in use. Profiles sit in
 * one map, created on first use and shared by all accounts, so what one administrator saves shows
 * for everybody acting for a company of that name.
 */
import { Hono } from 'hono'
import type { EnterpriseProfile } from '@/api/enterprises'
import { people } from '../people'
import { ok, refuse, type Env, type Family } from '../server'
import { accounts, type Account } from '../world'
import { FIRST_NEW_ID, identitiesOf, REJECT_REASON, type Identity } from './identity'
import { employeeOf } from './mineProfile'
import { keepFile } from './storage'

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

/** The company that the account acts for now. */
const companyInUse = (account: Account): Identity | undefined =>
  identitiesOf(account).find(({ identityType, currentSelected }) => identityType === 'COMPANY' && currentSelected === 0)

/**
 * Counts accounts that hold the identity at all, not only those that have it in use.
 */
const membersOf = ({ identityId }: Identity): number =>
  accounts.filter(account => identitiesOf(account).some(identity => identity.identityId === identityId)).length

/** What the companies of the ready account tell of themselves. */
const KNOWN = { intro: '为制造企业提供供应链数据服务，客户遍布长三角。', industryTagNames: ['软件和信息技术', '供应链管理'] }

/** What is known of companies, by their names. */
const profiles = new Map<string, EnterpriseProfile>()

function profileOf({ mainTitle, identityName, identityId }: Identity): EnterpriseProfile {
  // The full title is the map key where there is one. Company 70002 has an empty mainTitle and is
  // therefore kept under its identityName.
  const enterpriseName = mainTitle || identityName
  const profile = profiles.get(enterpriseName) ?? {
    logo: '',
    enterpriseName,
    shortName: '',
    ...(identityId < FIRST_NEW_ID ? KNOWN : { intro: '', industryTagNames: [] }),
  }
  // Stored even when just made, because the save route writes into the returned object and later
  // reads have to get that same object.
  profiles.set(enterpriseName, profile)
  return profile
}

const NO_COMPANY = refuse('当前不是企业身份')

export default {
  signedIn: new Hono<Env>()
    .get('/client/credit/investigations/selectComanyName', c => {
      // Without a keyword this is an empty string, which every name includes, so the whole
      // register comes back.
      const keyword = c.req.query('companyName') ?? ''
      return c.json(ok(companies.filter(name => name.includes(keyword)).map(name => ({ name }))))
    })
    .get('/client/enterprise/home/header', c => {
      const company = companyInUse(c.var.account)
      if (!company) return c.json(NO_COMPANY)
      // Later keys win: the profile overrides employee fields of the same name, and the keys
      // written out below override both. Company 70001 reports a fixed 46 employees, while one
      // with id 80000 or above has its accounts counted.
      return c.json(
        ok({
          ...employeeOf(c.var.account),
          ...profileOf(company),
          enterpriseEsId: company.enterpriseEsId ?? company.identityId,
          role: company.subTitle === '管理员' ? 'ADMIN' : 'MEMBER',
          employeeCount: company.identityId < FIRST_NEW_ID ? 46 : membersOf(company),
          verifyStatus: company.verifyStatus,
          rejectReason: company.verifyStatus === '已驳回' ? REJECT_REASON : '',
        }),
      )
    })
    .get('/client/enterprise/profile/detail', c => {
      const company = companyInUse(c.var.account)
      return c.json(company ? ok(profileOf(company)) : NO_COMPANY)
    })
    .post('/client/enterprise/profile/save', async c => {
      const company = companyInUse(c.var.account)
      if (!company) return c.json(NO_COMPANY)
      if (company.subTitle !== '管理员') return c.json(refuse('只有管理员可以修改企业资料'))
      const profile = await c.req.json<EnterpriseProfile>()
      if (!profile.enterpriseName?.trim() || !Array.isArray(profile.industryTagNames)) return c.json(refuse('企业资料不完整'))
      // Merges into the stored profile, so fields that the request leaves out keep their values.
      Object.assign(profileOf(company), profile)
      return c.json(ok())
    })
    .post('/client/file/upload', async c => {
      const { file } = await c.req.parseBody()
      // A plain text field arrives as a string, not a File, and is refused here before arrayBuffer
      // is called on it.
      if (!(file instanceof File) || !file.type.startsWith('image/')) return c.json(refuse('请选择图片'))
      return c.json(ok(keepFile(file.name, new Uint8Array(await file.arrayBuffer()), file.type)))
    }),
} satisfies Family
