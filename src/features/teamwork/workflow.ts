import { fieldsOf, jsonOf, listOf, numberOf, textOf, type Fields } from '@/core/answer'
import type { Conversation, ConversationRules, Message, Push } from '@/features/conversation/types'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { offerTeams, place, TEAM_PUSHES } from './pushes'

interface CreatedPlan {
  id: string
  title: string
}

declare module '@/features/conversation/types' {
  interface Parts {
    /** Ways to reach the goal. */
    plans: { plans: { name: string; steps: string }[]; selected: number; taken?: boolean }
    /** What the agent offers to do next; `text` is then said in the user's name. `hasMoved`: the server is at that step already. */
    nextStep: { status: number; text: string; hasMoved?: boolean; taken?: boolean }
    /** The team that works on it can be changed. */
    team: { teamId: string }
    /** The project stands. */
    createdPlan: CreatedPlan
  }
}

/** A step comes as a record or as its JSON, alone or inside another one. */
function readWorkflowStep({ data }: Push): Fields & { status: number } {
  const outer = fieldsOf(jsonOf(data))
  const inner = fieldsOf(jsonOf(outer.data))
  const step = 'status' in inner ? { ...outer, ...inner } : outer
  return { ...step, status: numberOf(step.status) }
}

/** The status of the step that ends the workflow. */
const PROJECT_CREATED = 99

export function workflowPlanStepsText(plan: unknown): string {
  const { process, steps, description, text } = fieldsOf(plan)
  const list = [process, steps].find(Array.isArray)
  return list ? list.join(' -> ') : textOf(description, text, plan)
}

/** What is known of the plan already stays where the news do not tell it. */
function addCreatedPlan(message: Pick<Message, 'parts'>, { id, title }: CreatedPlan): void {
  const known = message.parts.find(part => part.kind === 'createdPlan')
  if (known) Object.assign(known, { id: id || known.id, title: title || known.title })
  else message.parts.push({ kind: 'createdPlan', id, title })
}

/** The agent may say in its answer alone that the project stands. */
export function detectProjectCreated(message: Pick<Message, 'parts'>): void {
  const answer = message.parts.find(part => part.kind === 'answer')
  const text = answer?.resultContent || answer?.thinkContent || ''
  if (!/项目创建成功/.test(text)) return
  const title = /项目名称[\s*]*[:：](.*)/.exec(text)?.[1] ?? ''
  addCreatedPlan(message, { id: '', title: title.replace(/[*#]/g, '').trim() })
}

/** The last team that the conversation speaks of. */
const knownTeam = ({ messages }: Conversation): string =>
  messages
    .flatMap(({ parts }) => parts)
    .filter(part => part.kind === 'team')
    .findLast(({ teamId }) => teamId)?.teamId ?? ''

/** Leads from a goal to a project: its plan, its team, its tasks, step by step. */
export const WORKFLOW_PUSHES: ConversationRules['pushes'] = {
  ...TEAM_PUSHES,
  [AGENT_SOCKET_TYPES.SELECT_TEAM]: offerTeams('我选择的团队是{name}'),
  [AGENT_SOCKET_TYPES.WORKFLOW_RECOMMEND]: ({ data, turn }) => {
    const plans = listOf(jsonOf(data)).map(plan => ({
      name: textOf(fieldsOf(plan).name),
      steps: workflowPlanStepsText(plan),
    }))
    place({ kind: 'plans', plans, selected: 0 }, turn)
  },
  [AGENT_SOCKET_TYPES.EDIT_TEAM]: ({ data, frame, turn }, conversation) => {
    const teamId = textOf(frame.teamId, fieldsOf(data).teamId, data) || knownTeam(conversation)
    place({ kind: 'team', teamId }, turn)
  },
  [AGENT_SOCKET_TYPES.WORKFLOW_NEXT_STEP]: push => {
    const { turn } = push
    const step = readWorkflowStep(push)
    if (step.status !== PROJECT_CREATED) {
      return place({ kind: 'nextStep', status: step.status, text: textOf(step.msg) }, turn)
    }
    const message = turn.newestAnswer() ?? turn.add({ parts: [] })
    addCreatedPlan(message, {
      id: textOf(step.itemId, step.projectId, step.planId, step.id),
      title: textOf(step.planName, step.projectName, step.name, step.title),
    })
  },
}
