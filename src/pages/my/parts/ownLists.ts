import { deleteCareerItem, getCareerItemRows, updateCareerItem } from '@/api/careerItems'
import { listMyCircleItems, removeMyCircleItems, updateMyCircleItemStatus } from '@/api/circle'
import { listMyHelp, removeMyHelp, type HelpKind } from '@/api/mutualHelp'
import { deleteJob, listCompanyJobs } from '@/api/recruitment'
import type { JobPost } from '@/api/recruitmentRecords'
import { numberOf, textOf } from '@/core/answer'
import type { PageQuery } from '@/core/pagedRows'
import { session } from '@/core/session'
import { openItemDetail } from '@/features/items/itemActions'
import { CAREER_ITEM_KINDS, CAREER_ITEM_STATUS, kindOfItemType, type CareerItemKind } from '@/features/items/kinds'
import { openPage, pageUrl } from '@/platform/pages'

/** Something that the user has published. */
export interface OwnItem {
  id: string
  name: string
  picture?: string
  readCount?: number
  likeCount?: number
  commentCount?: number
  status?: number
  job?: JobPost
}

/** What its owner can do with an item. */
interface OwnerAction {
  label: '上架' | '下架' | '编辑' | '删除'
  run(): unknown
}

export interface OwnList {
  /** In Simplified Chinese; translated where it is shown. */
  label: string
  load(page: PageQuery): Promise<OwnItem[]>
  open(item: OwnItem): unknown
  actions(item: OwnItem): OwnerAction[]
  /** Words for the states that are worth a word. */
  states?: Readonly<Record<number, string>>
  /** Where more of it is made. */
  publish: string
  /** Tells pages that show what everybody has published. */
  event?: 'free:updated' | 'help:updated'
}

const { published, offShelf, draft, rejected } = CAREER_ITEM_STATUS

const careerList = (kind: CareerItemKind): OwnList => ({
  label: kind.label,
  states: { 0: '已发布', 1: '已下架', 2: '草稿', 3: '审核中', 4: '未通过' },
  publish: `/packagePublish/publish/${kind.form}`,
  load: async page =>
    (await getCareerItemRows({ ...page, itemType: kind.itemType }, '/ownRelease')).map(row => ({
      id: textOf(row.id),
      name: textOf(row.name),
      picture: textOf(row.thumbnailPath),
      readCount: numberOf(row.browseCount),
      likeCount: numberOf(row.likeCount),
      commentCount: numberOf(row.commentCount),
      // A state that is told but empty is the first one.
      status: row.status === undefined ? -1 : numberOf(row.status),
    })),
  open: ({ id }) => openItemDetail({ id, itemType: kind.itemType }, { from: 'my' }),
  actions: ({ id, status = -1 }) => [
    ...(status === published ? [{ label: '下架', run: () => updateCareerItem(id, offShelf) } as const] : []),
    ...(status === offShelf || status === draft ? [{ label: '上架', run: () => updateCareerItem(id, published) } as const] : []),
    ...([offShelf, draft, rejected].some(one => one === status)
      ? [
          {
            label: '编辑',
            run: () => openPage(pageUrl(`/packagePublish/publish/${kind.form}`, { mode: 'edit', id })),
          } as const,
        ]
      : []),
    { label: '删除', run: () => deleteCareerItem(id) },
  ],
})

const POST_OFF_SHELF = 2

const freePosts: OwnList = {
  label: '随心发',
  states: { 0: '已发布', [POST_OFF_SHELF]: '已下架' },
  publish: '/packageBenefactor/benefactor/freeRelease/freeRelease',
  event: 'free:updated',
  load: listMyCircleItems,
  open: ({ id }) => openPage(pageUrl('/packageSettings/pages/myFreeDetails/myFreeDetails', { id, from: 'my' })),
  actions: ({ id, status }) => [
    ...(status === published ? [{ label: '下架', run: () => updateMyCircleItemStatus(id, POST_OFF_SHELF) } as const] : []),
    ...(status === POST_OFF_SHELF
      ? ([
          { label: '上架', run: () => updateMyCircleItemStatus(id, published) },
          { label: '编辑', run: () => openPage(pageUrl('/packageSettings/pages/myFreeEdit/myFreeEdit', { id })) },
        ] as const)
      : []),
    { label: '删除', run: () => removeMyCircleItems([id]) },
  ],
}

const helpList = (label: string, kind: HelpKind, pages: 'helping' | 'seeking'): OwnList => ({
  label,
  publish: `/packageBenefactor/benefactor/${pages}Publish/${pages}Publish`,
  event: 'help:updated',
  load: page => listMyHelp(kind, page),
  open: ({ id }) => openPage(pageUrl(`/packageBenefactor/benefactor/${pages}Details/${pages}Details`, { id, from: 'my' })),
  actions: ({ id }) => [{ label: '删除', run: () => removeMyHelp(kind, [id]) }],
})

const jobs: OwnList = {
  label: '招聘',
  publish: '/packageTalent/pages/talentJobPublish/talentJobPublish',
  load: async page => (await listCompanyJobs(session.clientId, page)).map(job => ({ id: job.id, name: job.title, job })),
  open: ({ id, name }) =>
    openPage(pageUrl('/packageTalent/pages/talentJobDetail/talentJobDetail', { postId: id, jobName: name, fromMy: '1' })),
  actions: ({ id }) => [
    { label: '编辑', run: () => openPage(pageUrl('/packageTalent/pages/talentJobPublish/talentJobPublish', { id })) },
    { label: '删除', run: () => deleteJob(id) },
  ],
}

const byChannel = [...CAREER_ITEM_KINDS].sort((a, b) => a.channel - b.channel)
const financing = kindOfItemType('career_financing')!

/** What the user may have published, in the order of the tabs; only who hires has jobs. */
export const ownLists = (isRecruiter: boolean): OwnList[] => [
  freePosts,
  careerList(financing),
  ...(isRecruiter ? [jobs] : []),
  helpList('来帮忙', 'helpother', 'helping'),
  helpList('求帮忙', 'needhelp', 'seeking'),
  ...byChannel.filter(kind => kind !== financing).map(careerList),
]
