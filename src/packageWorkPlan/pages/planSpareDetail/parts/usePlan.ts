import { computed, reactive, toRefs, watch } from 'vue'
import { getRealName } from '@/api/realName'
import { getWorkTeamInfo, type WorkTeamInfo } from '@/api/teams'
import {
  fetchItemPlans,
  readProgress,
  saveSelectedItemTeam,
  selectItemTeam,
  updateItemTime,
  type PlanSplit,
  type PlanTeam,
  type PlanTeamMember,
  type WorkItem,
} from '@/api/workPlans'
import { fieldsOf, isAnswered, jsonOf, numberOf, textOf } from '@/core/answer'
import { localDay } from '@/core/dates'
import { askBeforeLosing } from '@/core/leaving'
import { returnTo } from '@/core/navigation'
import { orDone } from '@/core/orDone'
import { runActionThen } from '@/core/runAction'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { whileLoading } from '@/core/waiting'
import { keepForm } from '@/features/forms/keptForm'
import { translateText } from '@/i18n'
import { confirm, showToast } from '@/platform/feedback'
import { onPageShow, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { DRAFT } from '../../../planKinds'

const PLANS_PER_PAGE = 50
const MAX_PAGES = 30

interface Days {
  start: string
  end: string
}

const daysText = ({ start, end }: Days) => `${start} ${end}`
const storedDays = (plan?: WorkItem | null) => daysText({ start: plan?.startTime ?? '', end: plan?.planFinishTime ?? '' })

/** The team that a team page has left for this plan. */
function takeReturnedTeam(itemId: string) {
  const key = 'selectTeamOnPlanSpareReturn'
  const left = fieldsOf(jsonOf(storage.get(key)))
  storage.remove(key)
  const teamId = textOf(left.teamId)
  return teamId && itemId && textOf(left.itemId) === itemId ? { teamId, teamName: textOf(left.teamName) } : undefined
}

/** Everybody once, as the user knows them. */
function membersOf({ members, myFriends = [] }: WorkTeamInfo, me?: { id: string; clientAccountId: string; avatar: string }) {
  const known = new Map<string, PlanTeamMember>()
  for (const { id, roleName: role, ...person } of members) {
    if (!id || known.has(id)) continue
    const friend = myFriends.find(other => other.id === id)
    const name = friend?.name || person.name
    const ownPicture = me && [me.id, me.clientAccountId].includes(id) ? me.avatar : ''
    known.set(id, { id, name, role, avatar: friend?.avatar || person.avatar || ownPicture, external: name.includes('外部') })
  }
  return [...known.values()]
}

/**
 * A plan on its way from a goal to the tasks of a team. The team and the tasks are the page's own until they go out; the phone keeps
 * them until then, or until the user leaves.
 */
export function usePlan() {
  const { query } = usePage()
  const plan = reactive({
    id: textOf(query.id),
    title: query.title || translateText('计划'),
    progress: readProgress(query.progress) ?? 0,
    periodType: numberOf(query.periodType),
    /** Whoever comes back later by an old link may find it under way. */
    status: DRAFT,
    /** Empty until the plan is under way. */
    teamName: '',
    start: localDay(query.startTime),
    end: localDay(query.planFinishTime),
  })

  /** What the page was opened with may be old, or no more than a title. */
  const stored = useLoad(async () => {
    for (let pageNum = 1; plan.id && pageNum <= MAX_PAGES; pageNum++) {
      const { plans, pages } = await fetchItemPlans({ pageNum, pageSize: PLANS_PER_PAGE })
      const found = plans.find(({ id }) => id === plan.id)
      if (found || plans.length < PLANS_PER_PAGE || pageNum >= pages) return found ?? null
    }
    return null
  })
  watch(
    () => stored.data,
    found => {
      if (!found) return
      plan.title = found.name || plan.title
      plan.progress = found.progress ?? plan.progress
      plan.periodType = found.periodType || plan.periodType
      if (!Number.isNaN(found.status)) plan.status = found.status
      plan.teamName = found.teamName
      plan.start = found.startTime || plan.start
      plan.end = found.planFinishTime || plan.end
    },
    { flush: 'sync' },
  )
  void stored.run()
  const change = runActionThen(stored.run)

  const draft = reactive({
    team: undefined as { teamId: string; teamName: string } | undefined,
    split: undefined as PlanSplit | undefined,
    /** The tasks as the AI has split them, before the user changed any. */
    tasksOfAi: '',
    /** The days for which it did, and those that the server had then: it may not take over what the AI proposes. */
    daysOfAi: '',
    daysBefore: '',
  })
  const { team, split } = toRefs(draft)
  /** Whether the user would rather keep tasks that they have changed. */
  const keepsTasks = async (): Promise<boolean> => {
    if (!split.value || JSON.stringify(split.value.tasks) === draft.tasksOfAi) return false
    return !(await confirm({ text: '您改过的任务不会保留。', confirmText: '继续', danger: true }))
  }
  const isUnderPreparation = () => !!team.value && plan.status === DRAFT
  askBeforeLosing(isUnderPreparation)

  const members = useLoad(
    async (known?: PlanTeamMember[]) => {
      if (known) return known
      const [info, me] = await Promise.all([getWorkTeamInfo(team.value!.teamId), getRealName().catch(() => undefined)])
      return membersOf(info, me)
    },
    { question: () => team.value },
  )

  /** Without its members, the team is asked for them. */
  function link({ teamId, teamName, members: known }: Omit<PlanTeam, 'members'> & Partial<PlanTeam>) {
    team.value = { teamId, teamName }
    split.value = undefined
    void members.run(known)
  }

  if (plan.id) keepForm(draft, isUnderPreparation).open(`plan/${plan.id}`)
  if (team.value) void members.run(split.value?.members.length ? split.value.members : undefined)

  onPageShow(() => {
    const returned = takeReturnedTeam(plan.id)
    if (returned) link(returned)
  })

  return reactive({
    plan,
    stored,
    team,
    members,
    split,
    keepsTasks,
    title: computed(() => split.value?.name || plan.title),
    link,

    /**
     * Answers whether the new days are kept. Tasks that the AI has made for other days go. `seen`: the plan as the server had it when
     * the user began to choose.
     */
    async saveTime({ start, end }: Days, seen?: WorkItem | null): Promise<boolean> {
      const outdated = daysText({ start, end }) === draft.daysOfAi ? undefined : split.value
      if (outdated && (await keepsTasks())) return false
      const done = outdated ? '计划时间已更新，原任务拆解已清除，请重新执行「AI自动拆解任务」' : '计划时间已更新'
      const save = async (stopped: AbortSignal) => {
        // Another phone may have moved the day that the user has left alone.
        await stored.run()
        if (stored.failed || stopped.aborted) throw new Error()
        const days = {
          start: start === seen?.startTime ? plan.start : start,
          end: end === seen?.planFinishTime ? plan.end : end,
        }
        if (days.start > days.end) throw { message: '开始日期不能晚于结束日期' }
        const isMoved = async () => {
          await stored.run()
          return !stored.failed && storedDays(stored.data) === daysText(days)
        }
        await orDone(updateItemTime(plan.id, { startDate: days.start, planFinishDate: days.end }), isMoved)
        Object.assign(plan, days)
        // The AI may have split the plan anew since.
        if (split.value === outdated) split.value = undefined
      }
      return change(save, { during: '保存中', done, failed: '保存失败' })
    },

    /** Has the AI split the plan into tasks for the team. */
    async requestSplit() {
      if (!team.value || !plan.id) return showToast('数据不完整')
      const { teamId, teamName } = team.value
      if (!teamId) return showToast('缺少团队或计划信息')
      if (await keepsTasks()) return
      try {
        const answer = await whileLoading(() => selectItemTeam(plan.id, teamId), '正在拆解任务')
        if (!answer) return
        const { startDate, planFinishDate } = answer.split
        if (answer.split.members.length) link({ ...answer.split, teamId, teamName: answer.split.teamName || teamName })
        Object.assign(plan, { start: startDate || plan.start, end: planFinishDate || plan.end })
        Object.assign(draft, {
          split: answer.split,
          tasksOfAi: JSON.stringify(answer.split.tasks),
          daysOfAi: daysText(plan),
          daysBefore: storedDays(stored.data),
        })
        if (answer.message) showToast(answer.message)
      } catch (error) {
        toastError(error, '任务拆解失败，请重试')
      }
    },

    /** Hands the tasks to those who are to do them, and leaves for the list of plans. */
    async confirm() {
      if (!split.value || !plan.id) return showToast('数据不完整')
      const { infeasibilityReasons, teamId, tasks } = split.value
      if (infeasibilityReasons.length) return showToast('团队能力与任务要求不匹配，请调整团队后再确认执行')
      if (!teamId) return showToast('缺少团队信息')
      if (!tasks.length) return showToast('暂无可保存的任务')
      const begin = () =>
        saveSelectedItemTeam(plan.id, teamId, tasks).catch(async (failure: unknown) => {
          // Another phone may have taken somebody out of the team.
          if (isAnswered(failure)) void members.run()
          // The server may have taken them all the same.
          else await stored.run()
          if (plan.status === DRAFT) throw failure
        })
      const hand = async (stopped: AbortSignal) => {
        // An earlier try may have reached the server without an answer, or another phone been first.
        await stored.run()
        if (stored.failed || stopped.aborted) throw new Error()
        const hasBegun = plan.status !== DRAFT
        if (!hasBegun && stored.data && ![draft.daysOfAi, draft.daysBefore].includes(storedDays(stored.data))) {
          split.value = undefined
          throw { message: '计划时间已更改，请重新执行「AI自动拆解任务」' }
        }
        showToast(hasBegun ? '计划已在执行' : (await begin()) || '已确认执行，任务已下发给各执行人')
        storage.set('workPlanListRefresh', '1')
      }
      if (!(await change(hand, { during: '确认执行中', failed: '保存失败，请重试' }))) return
      if (!returnTo('/packageWorkPlan/pages/planList/planList')) showToast('跳转失败')
    },
  })
}

export type PreparedPlan = ReturnType<typeof usePlan>
