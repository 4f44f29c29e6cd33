/*
 * Lets a user search a directory of invented companies and pay for text messages to those chosen.
 * The directory is built once on loading by cycling through the short tables above it, so ids and
 * rows are the same after every start. Searching filters, then pages, and reports the balance;
 * sending counts the chosen companies that exist and books the charge for them.
 */
import { Hono } from 'hono'
import type { IndustryFilter, OutreachSearchRequest, RegionFilter } from '@/api/smsOutreach'
import { ok, pageOf, refuse, type Env, type Family } from '../server'
import { balanceOf, book } from '../wallet'

const PLACES = [
  ['浙江省', '杭州市', '余杭区'],
  ['广东省', '深圳市', '南山区'],
  ['江苏省', '苏州市', '昆山市'],
  ['北京市', '市辖区', '海淀区'],
]
/**
 * The first three words of a row are levels of the industry classification, from wide to narrow;
 * the last one goes into the company name.
 */
const TRADES = [
  ['制造业', '通用设备制造业', '金属加工机械制造', '精密机械'],
  ['制造业', '汽车制造业', '汽车零部件及配件制造', '汽车零部件'],
  ['信息传输、软件和信息技术服务业', '软件和信息技术服务业', '软件开发', '软件'],
  ['批发和零售业', '批发业', '食品、饮料及烟草制品批发', '食品贸易'],
  ['农、林、牧、渔业', '农业', '水果种植', '果业'],
]
const NAMES = ['恒信', '远景', '华联', '智达', '安泰', '博润', '天成', '启明', '金瑞']
const CAPITALS: [range: string, amount: string][] = [
  ['100万以下', '50万元人民币'],
  ['100万-500万', '300万元人民币'],
  ['500万-1000万', '800万元人民币'],
  ['1000万以上', '5000万元人民币'],
]

/**
 * Tables of different lengths are walked with the same index, which mixes their entries. Index 0
 * gives 杭州恒信精密机械有限公司 with the id outreach-1. The founding month runs from 1 to 9, so the fixed 0
 * before it always yields two digits.
 */
const directory = Array.from({ length: 46 }, (_, i) => {
  const [province = '', city = '', county = ''] = PLACES[i % PLACES.length]!
  const [section = '', division = '', group = '', trade] = TRADES[i % TRADES.length]!
  // Runs through positions 1, 0, 3, 2 again and again. The places repeat every four rows as well,
  // so each place is tied to one capital range.
  const [range, registeredCapital] = CAPITALS[(i * 3 + 1) % CAPITALS.length]!
  // Beijing's second level is just called 市辖区, which would make no sense in a company name, so the
  // town is given directly.
  const town = city === '市辖区' ? '北京' : city.slice(0, 2)
  return {
    places: { province, city, county },
    industries: { industryCategory: section, industryMajor: division, industryMinor: group },
    range,
    row: {
      enterpriseEsId: `outreach-${i + 1}`,
      enterpriseName: `${town}${NAMES[i % NAMES.length]}${trade}有限公司`,
      industry: division,
      province,
      city,
      registeredCapital,
      establishDate: `${2001 + (i % 22)}-0${1 + (i % 9)}-18`,
    },
  }
})

/** Whether a filter lets the company through. */
const matches = <T extends RegionFilter | IndustryFilter>(filters: T[] | undefined, company: T) =>
  !filters?.length ||
  filters.some(filter => Object.entries(filter).every(([name, value]) => !value || company[name as keyof T] === value))

export default {
  signedIn: new Hono<Env>()
    // The app knows the national classification by itself.
    .get('/client/enterprise/sms-outreach/industry-cascader', c => c.json(ok([])))
    .post('/client/enterprise/sms-outreach/search', async c => {
      const request = await c.req.json<OutreachSearchRequest>()
      // All four conditions must hold. Of several region or industry filters one is enough, but
      // within a filter each field that is filled in has to agree. A missing keyword, filter list
      // or range list lets every company through.
      const found = directory.filter(
        ({ row, places, industries, range }) =>
          row.enterpriseName.includes(request.keyword ?? '') &&
          matches(request.regionFilters, places) &&
          matches(request.industryFilters, industries) &&
          (request.registeredCapitalRanges?.includes(range) ?? true),
      )
      // Paging comes after filtering, and only the row leaves the server; the places, industries
      // and range beside it serve the filters alone.
      const list = pageOf(found, request.pageNo, request.pageSize).map(({ row }) => row)
      return c.json(ok({ list, total: found.length, goldenbeanBalance: balanceOf(c.var.account) }))
    })
    .post('/client/enterprise/sms-outreach/send', async c => {
      const { enterpriseEsIds } = await c.req.json<{ enterpriseEsIds: string[] }>()
      // Counting directory rows instead of the ids sent means that unknown or repeated ids cost
      // nothing.
      const count = directory.filter(({ row }) => enterpriseEsIds.includes(row.enterpriseEsId)).length
      // Stops before booking, so a request without a known company leaves no entry of zero in the
      // wallet.
      if (!count) return c.json(refuse('未找到可发送的企业'))
      // Three companies book -300 and report a cost of 3, so the booked amount is a hundred times
      // the reported one. The cost is told only if the booking succeeds.
      return c.json(
        book(c.var.account, '合作邀约短信', -100 * count) ? ok({ goldenbeanCost: count }) : refuse('金豆余额不足，请先充值'),
      )
    }),
} satisfies Family
