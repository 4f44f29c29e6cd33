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
