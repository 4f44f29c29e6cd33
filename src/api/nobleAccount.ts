import { dataOf, fieldsOf, firstOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { httpGet } from '@/core/request'
import { textPage } from './circle'
import { readPerson, type Person } from './im'

/** How often the user may do something in the network, and has. */
interface EngineRightUsage {
  total: number
  used: number
  remain: number
  /** Granted anew each day. */
  isDaily: boolean
}

function usageOf(right: unknown): EngineRightUsage {
  const { total, used, remain, useDaily } = fieldsOf(right)
  return {
    total: numberOf(total),
    used: numberOf(used),
    remain: numberOf(firstOf(remain) ?? numberOf(total) - numberOf(used)),
    isDaily: !!useDaily,
  }
}

/** Rights that the server leaves out count as zero. */
export async function getEngineRightsStat(): Promise<Record<'recommend' | 'swipe' | 'interestMe', EngineRightUsage>> {
  const { recommend, swipe, interestMe } = dataOf(await httpGet('/client/noble/account/rights/stat'))
  return { recommend: usageOf(recommend), swipe: usageOf(swipe), interestMe: usageOf(interestMe) }
}

const interested = (row: Fields): Person => ({
  ...readPerson({ ...row, avatarUrl: firstOf(row.avatarUrl, row.photoFileUrl) }),
  id: textOf(row.userId, row.id),
  name: textOf(row.nickName),
  company: [textOf(row.companyName), textOf(row.identityName)].filter(Boolean).join(' · '),
})

const interestList = (path: string) => async (page: { pageNum: number; pageSize: number }) =>
  rowsOf(await httpGet(`/client/noble/account/interest/${path}`, textPage(page))).map(interested)

/** Whom the user has marked as interesting, and who has marked the user. */
export const listMyInterests = interestList('my')
export const listInterestedInMe = interestList('me')
