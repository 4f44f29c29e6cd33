import { reactive, ref } from 'vue'
import { listPendingExecution } from '@/api/tasks'
import { countPublishedItems, listPublishedItems, listUnconfirmedItems, type PublishedItem } from '@/api/workPlans'
import type { PageQuery } from '@/core/pagedRows'
import { tellingFailure } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { usePagedList } from '@/features/lists/usePagedList'
import { showToast } from '@/platform/feedback'

const OFFLINE = '网络错误，请检查网络连接'
/** How far down the list a plan is looked for. */
const MAX_PAGES = 40

/** What waits for the user, and the plans that others carry out for them: while these are not shown, only their number. */
export function useTaskBoard(showsPlans: () => boolean) {
  const unconfirmed = useLoad(tellingFailure(listUnconfirmedItems, OFFLINE))
  const pending = useLoad(tellingFailure(listPendingExecution, OFFLINE))
  /** Undefined as long as nobody knows. */
  const total = ref<number>()
  const plans = usePagedList(
    tellingFailure(async (page: PageQuery) => {
      const answer = await listPublishedItems(page)
      total.value = answer.total
      const { items } = answer
      return answer.total ? { rows: items, isLast: page.pageNum * page.pageSize >= answer.total } : items
    }, OFFLINE),
  )
  const countPlans = async () => void (total.value = await countPublishedItems().catch(() => total.value))
  /** Plans that the user has opened or closed; of the others the first is open. */
  const opened = reactive(new Map<string, boolean>())
  /** The plan that the user has come for. */
  const wanted = ref('')
  const isOpen = ({ id }: PublishedItem) => opened.get(id) ?? id === plans.rows[0]?.id

  return reactive({
    unconfirmed,
    pending,
    plans,
    total,

    isOpen,
    wanted,
    toggle: (plan: PublishedItem) => void opened.set(plan.id, !isOpen(plan)),

    reload: () =>
      Promise.all([unconfirmed.run(), pending.run(), showsPlans() ? plans.restart({ keepRows: true }) : countPlans()]),

    /** Opens this plan alone, however far down it is. */
    async show(id: string) {
      const find = () => plans.rows.find(plan => plan.id === id)
      for (let page = 0; !find() && !plans.ended && !plans.failed && page < MAX_PAGES; page++) await plans.more()
      if (!find()) return plans.failed ? undefined : showToast('未在列表中找到该任务，请稍后再试')
      for (const plan of plans.rows) opened.set(plan.id, plan.id === id)
      wanted.value = id
    },
  })
}

export type TaskBoard = ReturnType<typeof useTaskBoard>
