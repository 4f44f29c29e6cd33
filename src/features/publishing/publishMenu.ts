import { HeartHandshake, LifeBuoy, MessageCircle, PenLine } from 'lucide-static'
import { TAB_ICONS } from '@/components/tabIcons'
import { leaveHandOffs } from '@/features/conversation/handOff'
import { ITEM_GROUPS } from '@/features/items/kinds'
import { requireRealNameForPublish } from '@/features/realName/requireRealName'
import { translateText } from '@/i18n'
import { openPage } from '@/platform/pages'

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

const FREE_POST: PublishItem = { label: '随心发', icon: PenLine, form: 'freeRelease/freeRelease' }

export const PUBLISH_MENU_GROUPS: readonly { title: string; items: readonly PublishItem[] }[] = [
  ...ITEM_GROUPS.map(({ title, kinds }) => {
    const items = kinds.map(({ label, icon, pageType }) => ({ label, icon, type: pageType }))
    return { title, items: title === '内容发布' ? [...items, FREE_POST] : items }
  }),
  { title: '互助', items: HELP_ITEMS },
]

/** False for a user who has to prove their name first. */
export const openPublishItem = (item: PublishItem): Promise<boolean> =>
  requireRealNameForPublish(
    () => {
      const { type, form } = item
      if (form) return openPage(`packageBenefactor/benefactor/${form}`)
      leaveHandOffs({ navigateToQuorvane: true, publishMode: 'ai', preSelectedPublishType: type })
      return openPage('packagePublish/publish/aiPublish')
    },
    { publishTypeName: translateText(item.label) },
  )

/** The app's main pages; `view` is what is to be seen there first. */
export const PUBLISH_MENU_TABS: readonly { label: string; icon: string; page: string; view?: string; isPrivate?: boolean }[] = [
  { label: '商务', icon: TAB_ICONS.business, page: 'pages/home/home' },
  { label: '圈层', icon: TAB_ICONS.circle, page: 'pages/benefactor/benefactor' },
  { label: '消息', icon: MessageCircle, page: 'pages/benefactor/benefactor', view: 'message' },
  { label: '工作', icon: TAB_ICONS.work, page: 'pages/work/work', isPrivate: true },
  { label: '我的', icon: TAB_ICONS.own, page: 'pages/my/my', isPrivate: true },
]
