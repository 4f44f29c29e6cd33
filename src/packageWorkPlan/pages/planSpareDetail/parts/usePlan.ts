import { computed, reactive, ref } from 'vue'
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
} from '@/api/workPlans'
import { answerMessage, fieldsOf, jsonOf, numberOf, textOf } from '@/core/answer'
import { askBeforeLosing } from '@/core/leaving'
import { returnTo } from '@/core/navigation'
import { whileSending } from '@/core/waiting'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { whenInFront, onPageShow, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { DRAFT } from '../../../planKinds'

const PLANS_PER_PAGE = 50
const MAX_PAGES = 30

/** What the server explains takes longer to read than the app's own words. */
function tell(message: string): void {
  const duration = message.length > 100 ? 12_000 : message.length > 50 ? 8000 : 3500
  showToast({ text: message, duration })
}

const tellFailure = (error: unknown, fallback: string): void => {
  const message = answerMessage(error)
  if (message) tell(message)
  else showToast(fallback)
}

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

/** A plan on its way from a goal to the tasks of a team. The team is the page's own until the tasks go out. */
export function usePlan() {
  const page = usePage()
  const { query } = page
  const plan = reactive({
    id: textOf(query.id),
    title: page.words.title || translateText('计划'),
    progress: readProgress(query.progress) ?? 0,
    periodType: numberOf(query.periodType),
    /** Whoever comes back later by an old link may find it under way. */
    status: DRAFT,
    /** Of a plan that is under way. */
    teamName: '',
    start: textOf(query.startTime).slice(0, 10),
    end: textOf(query.planFinishTime).slice(0, 10),
  })
  const team = ref<PlanTeam>()
  const split = ref<PlanSplit>()
  askBeforeLosing(() => !!split.value)
  const isBusy = ref(false)

  /** One after another: whatever changes the team or its tasks keeps the user from touching them meanwhile. */
  async function run(words: string, failure: string, work: () => Promise<void>) {
    if (isBusy.value) return
    isBusy.value = true
    await whileSending(work, words).catch(error => tellFailure(error, failure))
    isBusy.value = false
  }

  /** What the page was opened with may be old, or no more than a title. */
  async function lookUp() {
    for (let pageNum = 1; plan.id && pageNum <= MAX_PAGES; pageNum++) {
      const { plans, pages } = await fetchItemPlans({ pageNum, pageSize: PLANS_PER_PAGE })
      const found = plans.find(({ id }) => id === plan.id)
      if (found) {
        plan.title = found.name || plan.title
        plan.progress = found.progress ?? plan.progress
        plan.periodType = found.periodType || plan.periodType
        if (!Number.isNaN(found.status)) plan.status = found.status
        plan.teamName = found.teamName
        plan.start = found.startTime.slice(0, 10) || plan.start
        plan.end = found.planFinishTime.slice(0, 10) || plan.end
      }
      if (found || plans.length < PLANS_PER_PAGE || pageNum >= pages) return
    }
  }
  const refresh = () => lookUp().catch(() => undefined)
  void refresh()

  function link(next: PlanTeam) {
    team.value = next
    split.value = undefined
  }

  onPageShow(() => {
    const returned = takeReturnedTeam(plan.id)
    if (!returned) return
    void run('正在加载团队信息', '关联团队数据加载失败', async () => {
      const [info, me] = await Promise.all([getWorkTeamInfo(returned.teamId), getRealName().catch(() => undefined)])
      link({
        teamId: info.teamId || returned.teamId,
        teamName: info.teamName || returned.teamName,
        members: membersOf(info, me),
      })
    })
  })

  return reactive({
    plan,
    team,
    split,
    isBusy,
    title: computed(() => split.value?.name || plan.title),
    link,

    /** Answers whether the new days are kept. Tasks that were made for other days go. */
    async saveTime(start: string, end: string): Promise<boolean> {
      let isSaved = false
      await run('保存中', '保存失败', async () => {
        await updateItemTime(plan.id, { startDate: start, planFinishDate: end })
        const loseTasks = !!split.value && (start !== plan.start || end !== plan.end)
        Object.assign(plan, { start, end })
        if (loseTasks) split.value = undefined
        await refresh()
        isSaved = true
        showToast(loseTasks ? '计划时间已更新，原任务拆解已清除，请重新执行「AI自动拆解任务」' : '计划时间已更新')
      })
      return isSaved
    },

    /** Has the AI split the plan into tasks for the team. */
    async requestSplit() {
      if (!team.value || !plan.id) return showToast('数据不完整')
      const { teamId } = team.value
      if (!teamId) return showToast('缺少团队或计划信息')
      await run('正在拆解任务', '任务拆解失败，请重试', async () => {
        const answer = await selectItemTeam(plan.id, teamId)
        split.value = answer.split
        const { teamName, members, startDate, planFinishDate } = answer.split
        if (members.length) team.value = { teamId, teamName: teamName || team.value!.teamName, members }
        Object.assign(plan, { start: startDate || plan.start, end: planFinishDate || plan.end })
        if (answer.message) tell(answer.message)
      })
    },

    /** Hands the tasks to those who are to do them, and leaves for the list of plans. */
    async confirm() {
      if (!split.value || !plan.id) return showToast('数据不完整')
      const { infeasibilityReasons, teamId, tasks } = split.value
      if (infeasibilityReasons.length) return showToast('团队能力与任务要求不匹配，请调整团队后再确认执行')
      if (!teamId) return showToast('缺少团队信息')
      if (!tasks.length) return showToast('暂无可保存的任务')
      await run('确认执行中', '保存失败，请重试', async () => {
        const message = (await saveSelectedItemTeam(plan.id, teamId, tasks)) || translateText('已确认执行，任务已下发给各执行人')
        storage.set('workPlanListRefresh', '1')
        tell(message)
        const leave = () => returnTo('/packageWorkPlan/pages/planList/planList') || showToast('跳转失败')
        whenInFront(page, leave)
      })
    },
  })
}

export type PreparedPlan = ReturnType<typeof usePlan>
