import { firstOf, numberOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'
import { rowsOf, textPage } from './circle'

/** Help that somebody offers or asks for, as paths name them. */
export type HelpKind = 'helpother' | 'needhelp'

/** The user's own offers or requests. */
export const listMyHelp = async (kind: HelpKind, page: { pageNum: number; pageSize: number }) =>
  rowsOf(await httpGet(`/client/my/noble/${kind}/list`, textPage(page))).map(row => ({
    id: textOf(row.id),
    name: textOf(row.title, row.name),
    picture: textOf(row.image),
    readCount: numberOf(firstOf(row.readCount, row.browseCount)),
  }))

export const removeMyHelp = (kind: HelpKind, ids: string[]) => httpPost(`/client/my/noble/${kind}/remove`, { ids })

/** An offer of help or a request for it, as others see it. */
export interface HelpListEntry {
  id: string
  title: string
  /** As the server writes it. */
  time: string
  desc: string
  author: { id: string; name: string; role: string; avatar: string }
  /** How urgent a request is, from 0 to 3. */
  urgency?: number
}

const EMPTY_FILTER = { createBy: '', createTime: '', updateBy: '', updateTime: '', remark: '', params: {} }
const FILTERS = { helpother: 'quorvaneNobleHelpOther', needhelp: 'quorvaneNobleNeedHelp' }

export const listHelp = async (kind: HelpKind, page: { pageNum: number; pageSize: number }): Promise<HelpListEntry[]> =>
  rowsOf(
    await httpGet(`/client/noble/${kind}/list`, {
      [FILTERS[kind]]: JSON.stringify(EMPTY_FILTER),
      ...textPage(page),
      name: '',
    }),
  ).map(row => ({
    id: textOf(row.id),
    title: textOf(row.name),
    time: textOf(row.createTime),
    desc: textOf(row.content),
    author: {
      id: textOf(row.createBy, row.userId, row.userID),
      name: textOf(row.nickName),
      role: textOf(row.identityName),
      avatar: textOf(row.avatarUrl),
    },
    urgency: kind === 'needhelp' ? numberOf(row.urgencyLevel, -1) : undefined,
  }))
