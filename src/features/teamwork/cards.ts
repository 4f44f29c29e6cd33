import type { Cards } from '@/features/conversation/types'
import CreatedPlanLink from './CreatedPlanLink.vue'
import NextStepButton from './NextStepButton.vue'
import PlansCard from './PlansCard.vue'
import TaskExecutor from './TaskExecutor.vue'
import TaskInfoTable from './TaskInfoTable.vue'
import TeamLink from './TeamLink.vue'

export const TEAM_CARDS: Cards = { teams: TaskExecutor, tasks: TaskInfoTable, project: TeamLink }

/** The cards of teams, and those of a whole project from its goal to its plan. */
export const WORKFLOW_CARDS: Cards = {
  ...TEAM_CARDS,
  team: TeamLink,
  plans: PlansCard,
  nextStep: NextStepButton,
  createdPlan: CreatedPlanLink,
}
