import { listOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { whenIdle } from '@/features/conversation/livingConversations'
import type { Conversation, ConversationPage, ConversationRules, Part, PartKind } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { PUSH } from '@/realtime/agentVocabulary'

/** A team that can take on what the AI has planned. */
export interface TeamOption {
  teamName: string
  memberNames: string[]
}

declare module '@/features/conversation/types' {
  interface Parts {
    /** The user is to choose a team. `words` tell the agent which. */
    teams: { teams: TeamOption[]; words: string }
    /** Who is to do what by when. */
    tasks: { tasks: Fields[]; confirmed?: boolean }
    /** What is planned needs a team. */
    project: { content: string }
  }
}

const teamOf = (team: Fields): TeamOption => ({
  teamName: textOf(team.teamName),
  memberNames: listOf(team.memberNames).map(name => textOf(name)),
})

/** In this order the cards stand under an answer, whichever comes first. */
const ORDER: readonly PartKind[] = ['project', 'team', 'teams', 'tasks', 'plans', 'nextStep', 'createdPlan']

export function place(card: Part, conversation: Conversation): void {
  const { parts } = conversation.attach(card)
  parts.sort((one, other) => ORDER.indexOf(one.kind) - ORDER.indexOf(other.kind))
}

type PushTable = ConversationRules['pushes']

/** `words` tell the agent which team the user has chosen. */
export const offerTeams =
  (words: string): PushTable[number] =>
  ({ data }, conversation) =>
    place({ kind: 'teams', teams: rowsOf(data).map(teamOf), words }, conversation)

/** What the agent needs from a team, from its choice to the plan of its work. */
export const TEAM_PUSHES: PushTable = {
  [PUSH.SELECT_TEAM]: offerTeams('我选择{name}'),
  [PUSH.SHOW_TASK_INFO]: ({ data }, conversation) => place({ kind: 'tasks', tasks: rowsOf(data) }, conversation),
  [PUSH.PROJECT_PROPOSAL]: ({ data }, conversation) => {
    const content = textOf(data)
    const isOffered = () => conversation.newestAnswer()?.parts.some(({ kind }) => kind === 'project')
    if (content) whenIdle(conversation, () => void (isOffered() || place({ kind: 'project', content }, conversation)))
  },
}

/** Says something to the agent in the user's name, also on pages where somebody else answers. False when it has to wait. */
export const tellAgent = (page: ConversationPage, text: string, shown = translateText(text)): boolean =>
  page.ask(shown, { sent: text, rules: { answer: undefined } })
