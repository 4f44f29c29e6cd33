import type { ConversationRules } from '@/features/conversation/types'
import ProjectCard from './ProjectCard.vue'
import TaskExecutor from './TaskExecutor.vue'
import TaskInfoTable from './TaskInfoTable.vue'

export const TEAM_CARDS: ConversationRules['cards'] = { teams: TaskExecutor, tasks: TaskInfoTable, project: ProjectCard }
