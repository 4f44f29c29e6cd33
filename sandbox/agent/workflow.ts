/*
 * Leads a user from a goal to a project by matching the opening words of each question. The first
 * question offers plans, a plan choice offers teams, a team choice lays out tasks, the
 * confirmation offers the last step, and that one adds the plan to the account. No progress is
 * stored here: goal, plan and team are read again from the earlier questions each time, so their
 * wording is what carries the state.
 */
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { addPlan, dayText, newTask, type Task } from '../plans'
import type { Account } from '../world'
import { chooseTeam, type WorkTeam } from '../workTeams'
import type { Push } from './pushes'
import { SAMPLES } from './samples'
import type { Script } from './scripts'

/** Names a plan after the first words of its goal. */
const nameOf = (goal: string): string => /^(?:我?(?:想|要)+|请?帮我)?([^，。,.;；\n]{0,20}[a-z]*)/i.exec(goal)![1]!

const sample = (type: number): Push => ({ type, data: SAMPLES.find(known => known.type === type)?.data })

/**
 * The third plan holds its steps under `steps` and the others under `process`, so readers must
 * accept both. The list goes to the client as it stands.
 */
const PLANS = [
  { name: '稳步推进', process: ['确认需求', '设计方案', '验证样板', '批量交付'] },
  { name: '快速上线', process: ['确认需求', '直接打样', '批量交付'] },
  { name: '合作共建', steps: ['寻找伙伴', '分工签约', '同步实施', '共同验收'] },
]

const CHOOSES = '我选择的团队是'
const DAYS_PER_STEP = 10

/** Each step of the way that the user has chosen, for one of the team after another. */
function tasksFor({ members }: WorkTeam, questions: readonly string[]): Task[] {
  // The plan is recognised by the exact question, such as 帮我选择快速上线, which gives three steps.
  // Without such a question the first plan serves.
  const { process, steps } = PLANS.find(({ name }) => questions.includes(`帮我选择${name}`)) ?? PLANS[0]!
  const people = [...members.keys()]
  // The members take turns: with three people the fourth step goes back to the first one. Step 0
  // covers days 0 to 9 and step 1 days 10 to 19, so no two steps overlap. The team needs at least
  // one member.
  return (process ?? steps).map((content, i) =>
    newTask({
      content,
      executor: people[i % people.length]!,
      startDate: dayText(i * DAYS_PER_STEP),
      planFinishDate: dayText((i + 1) * DAYS_PER_STEP - 1),
    }),
  )
}

/** How the agent leads from a goal to a project: its answer to each question, and what it offers with it. */
export function workflowStep(account: Account, question: string, earlier: readonly string[]): Script | undefined {
  // The first question of the conversation is the goal: 我想开咖啡店，预算十万 gives 开咖啡店.
  const goal = nameOf(earlier[0] ?? question)
  const step = (thinking: string, answer: string, ...pushes: Push[]): Script => ({ words: /./, thinking, answer, pushes })

  if (/^复述|协议错误|没有回应/.test(question)) return undefined
  if (question.startsWith('创建项目')) {
    // The latest choice counts, since the user may have picked another team on the way.
    const choice = earlier.findLast(asked => asked.startsWith(CHOOSES))
    const team = choice && chooseTeam(account, choice.replace(CHOOSES, ''))
    // Without a known team the plan is added with its name alone. Otherwise the tasks are worked
    // out again from the same questions as those shown for confirmation.
    addPlan(account, { name: goal, ...(team && { status: 0, team, tasks: tasksFor(team, earlier) }) })
    return step(
      '方案、团队和任务都已确认，可以立项。',
      `项目创建成功\n\n项目名称：**${goal}**\n\n负责人会在任务看板里看到自己的任务。`,
    )
  }
  if (question.startsWith('确认该方案')) {
    // `msg` is the text that the branch above looks for, so the two must change together.
    const next = { type: AGENT_SOCKET_TYPES.WORKFLOW_NEXT_STEP, data: { id: 5001, status: 2, msg: '创建项目' } }
    return step('任务没有冲突，时间可行。', '任务已经确认。点“下一步”，我来创建项目。', next)
  }
  if (question.startsWith(CHOOSES)) {
    const team = chooseTeam(account, question.replace(CHOOSES, ''))
    if (!team) return step('没有这个团队。', '没有找到这个团队，请重新选择。', sample(AGENT_SOCKET_TYPES.SELECT_TEAM))
    const data = tasksFor(team, earlier).map(({ id, content, executor, startDate, planFinishDate }, i) => ({
      businessId: id,
      serialNumber: i + 1,
      content,
      name: executor.name,
      startDate,
      planFinishDate,
    }))
    const answer = '已按这个团队的人手排好任务，请确认。人手不合适，可以先修改团队。'
    return step(
      '按每个人的专长和空闲时间分工。',
      answer,
      { type: AGENT_SOCKET_TYPES.SHOW_TASK_INFO, data },
      { type: AGENT_SOCKET_TYPES.EDIT_TEAM, data: { teamId: String(team.id) } },
    )
  }
  // This comes after the checks for fixed openings, so a conversation may also start with one of
  // those.
  if (!earlier.length) {
    const offer = `目标明确了：**${goal}**。我按投入和速度准备了几种流程，请选一种。`
    return step('先把目标拆成阶段，再比较快慢和风险。', offer, { type: AGENT_SOCKET_TYPES.WORKFLOW_RECOMMEND, data: PLANS })
  }
  // Whatever reaches this point is taken as the choice of a plan, even without the prefix.
  const plan = question.replace(/^帮我选择/, '')
  const team = `好的，按“${plan}”推进。现在需要一个团队：选已有的，或者为这个项目新建一个。`
  return step('方案定了，接下来缺执行的人。', team, sample(AGENT_SOCKET_TYPES.SELECT_TEAM), {
    type: AGENT_SOCKET_TYPES.PROJECT_PROPOSAL,
    data: `${goal}：${plan}`,
  })
}
