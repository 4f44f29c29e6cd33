import {
  BriefcaseBusiness,
  Building2,
  CircleDollarSign,
  CircleUserRound,
  ClipboardList,
  Clapperboard,
  Gavel,
  GraduationCap,
  Handshake,
  HeartHandshake,
  Landmark,
  LifeBuoy,
  MessageCircle,
  Newspaper,
  Orbit,
  Package,
  PenLine,
  Store,
  Tickets,
} from 'lucide-static'
import { requireRealNameForPublish } from '@/features/realName/requireRealName'
import { translateText } from '@/i18n'
import { openPage } from '@/platform/pages'
import { storage } from '@/platform/storage'

export interface PublishItem {
  label: string
  icon: string
  /** What the AI is to help publish, */
  type?: string
  /** or the form that does without it. */
  form?: string
}

/** Help for others in the network, or from them. */
export const HELP_ITEMS: readonly PublishItem[] = [
  { label: '来帮忙', icon: HeartHandshake, form: 'helpingPublish/helpingPublish' },
  { label: '求帮助', icon: LifeBuoy, form: 'seekingPublish/seekingPublish' },
]

export const PUBLISH_MENU_GROUPS: readonly { title: string; items: readonly PublishItem[] }[] = [
  {
    title: '内容发布',
    items: [
      { label: '行业资讯', icon: Newspaper, type: 'CONSULT_IMAGETEXT' },
      { label: '短视频', icon: Clapperboard, type: 'CONSULT_VIDEO' },
      { label: '随心发', icon: PenLine, form: 'freeRelease/freeRelease' },
    ],
  },
  {
    title: '供需服务',
    items: [
      { label: '产品交易', icon: Package, type: 'SUPPLY_CHAIN' },
      { label: '服务交易', icon: BriefcaseBusiness, type: 'PROVIDE_SERVICE' },
      { label: '培训招生', icon: GraduationCap, type: 'TRAINING_ENROLLMENT' },
    ],
  },
  {
    title: '招商引资',
    items: [
      { label: '企业招商', icon: Building2, type: 'BUSINESS_INVESTMENT' },
      { label: '政府招商', icon: Landmark, type: 'GOV_COURTSHIP_FINANCING' },
      { label: '会展招商', icon: Tickets, type: 'MEETING_COURTSHIP' },
      { label: '招标采购', icon: Gavel, type: 'BIDDING_PROCUREMENT' },
    ],
  },
  {
    title: '融资合作',
    items: [
      { label: '投融资', icon: CircleDollarSign, type: 'FINANCING' },
      { label: '找合伙', icon: Handshake, type: 'FIND_PARTNER' },
    ],
  },
  { title: '互助', items: HELP_ITEMS },
]

/** False for a user who has to prove their name first. */
export const openPublishItem = ({ label, type, form }: PublishItem): Promise<boolean> =>
  requireRealNameForPublish(
    () => {
      if (form) return openPage(`packageBenefactor/benefactor/${form}`)
      storage.set('navigateToQuorvane', true)
      storage.set('publishMode', 'ai')
      storage.set('preSelectedPublishType', type)
      return openPage('packagePublish/publish/aiPublish')
    },
    { publishTypeName: translateText(label) },
  )

/** The app's main pages; `view` is what is to be seen there first. */
export const PUBLISH_MENU_TABS: readonly { label: string; icon: string; page: string; view?: string; isPrivate?: boolean }[] = [
  { label: '商务', icon: Store, page: 'pages/home/home' },
  { label: '圈层', icon: Orbit, page: 'pages/benefactor/benefactor' },
  { label: '消息', icon: MessageCircle, page: 'pages/benefactor/benefactor', view: 'message' },
  { label: '工作', icon: ClipboardList, page: 'pages/work/work', isPrivate: true },
  { label: '我的', icon: CircleUserRound, page: 'pages/my/my', isPrivate: true },
]
