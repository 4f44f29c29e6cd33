import type { ConversationRules } from '@/features/conversation/types'
import CreatedPlanLink from './CreatedPlanLink.vue'
import NextStepButton from './NextStepButton.vue'
import PlansCard from './PlansCard.vue'
import TaskExecutor from './TaskExecutor.vue'
import TaskInfoTable from './TaskInfoTable.vue'
import TeamLink from './TeamLink.vue'

export const TEAM_CARDS: ConversationRules['cards'] = { teams: TaskExecutor, tasks: TaskInfoTable, project: TeamLink }

/** With the steps of a whole project, from its goal to its plan. */
export const WORKFLOW_CARDS: ConversationRules['cards'] = {
  ...TEAM_CARDS,
  team: TeamLink,
  plans: PlansCard,
  nextStep: NextStepButton,
  createdPlan: CreatedPlanLink,
}
