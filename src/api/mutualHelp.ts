import { firstOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { localTime } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'
import { recordIn, textPage, UNWRITTEN } from './circle'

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
  time: string
  desc: string
  author: { id: string; name: string; role: string; avatar: string }
  /** How urgent a request is, from 0 to 3. */
  urgency?: number
}

const urgencyOf = (kind: HelpKind, row: Fields) => (kind === 'needhelp' ? numberOf(row.urgencyLevel, -1) : undefined)

const FILTERS = { helpother: 'quorvaneNobleHelpOther', needhelp: 'quorvaneNobleNeedHelp' }

export const listHelp = async (kind: HelpKind, page: { pageNum: number; pageSize: number }): Promise<HelpListEntry[]> =>
  rowsOf(
    await httpGet(`/client/noble/${kind}/list`, {
      [FILTERS[kind]]: JSON.stringify(UNWRITTEN),
      ...textPage(page),
      name: '',
    }),
  ).map(row => ({
    id: textOf(row.id),
    title: textOf(row.name),
    time: localTime(row.createTime),
    desc: textOf(row.content),
    author: {
      id: textOf(row.createBy, row.userId, row.userID),
      name: textOf(row.nickName),
      role: textOf(row.identityName),
      avatar: textOf(row.avatarUrl),
    },
    urgency: urgencyOf(kind, row),
  }))

const NEW_HELP = {
  id: '',
  releaseUserId: 0,
  urgencyLevel: 0,
  labels: '',
  thumbnailPath: '',
  imgPaths: '',
  deleteFlag: 0,
  params: {},
}

/** `name` says what it is about, `itemType` of which category, `content` more of it, and `feeDescription` what it costs. */
export const addHelpOffer = (help: Fields) => httpPost('/client/noble/helpother/add', { ...UNWRITTEN, ...NEW_HELP, ...help })
export const addHelpRequest = (help: Fields) => httpPost('/client/noble/needhelp/add', { ...NEW_HELP, ...help })

/** An offer of help or a request for it, in full. */
export interface HelpDetail {
  title: string
  fee: string
  category: string
  urgency?: number
  /** Stands above the content of some requests. */
  subtitle: string
  content: string
  /** Known to the chat service by `id`; that is empty when nobody can be talked with. */
  author: { id: string; name: string; avatar: string; role: string; reputation: number; strength: number }
}

/** The publisher's id stands under one of these names. */
const AUTHOR_IDS = [
  'username',
  'userName',
  'account',
  'accid',
  'releaseUserId',
  'releaseUserID',
  'publisherUserId',
  'publisherUserID',
  'userId',
  'userID',
]

const helpDetail =
  (kind: HelpKind) =>
  async (id: string): Promise<HelpDetail | undefined> => {
    const record = recordIn(await httpGet(`/client/noble/${kind}/${encodeURIComponent(id)}`))
    return (
      record && {
        title: textOf(record.service, record.name, record.projectTitle),
        fee: textOf(record.feeDescription, record.quoteExample, record.feeExample),
        category: textOf(record.itemType),
        urgency: urgencyOf(kind, record),
        subtitle: textOf(record.helpScopeTitle),
        content: textOf(record.helpScope, record.content, record.description),
        author: {
          // New records say 0 where they name nobody.
          id: textOf(...AUTHOR_IDS.map(name => record[name] || undefined)),
          name: textOf(record.nickName, record.userName, record.username),
          avatar: textOf(record.avatarUrl),
          role: textOf(record.identityName),
          reputation: numberOf(record.reputationTotal),
          strength: numberOf(record.strengthTotal),
        },
      }
    )
  }

export const getHelpOffer = helpDetail('helpother')
export const getHelpRequest = helpDetail('needhelp')
