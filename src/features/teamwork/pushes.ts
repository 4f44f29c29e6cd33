import { fieldsOf, listOf, textOf, type Fields } from '@/core/answer'
import { whenIdle } from '@/features/conversation/livingConversations'
import type { ConversationPage, ConversationRules } from '@/features/conversation/types'
import { translateText } from '@/i18n'

/** A team that can take on what the AI has planned. */
export interface TeamOption {
  teamName: string
  memberNames: string[]
}

declare module '@/features/conversation/types' {
  interface Parts {
    /** The user is to choose a team. */
    teams: { teams: TeamOption[] }
    /** Who is to do what by when. */
    tasks: { tasks: Fields[]; confirmed?: boolean }
    /** What is planned needs a team. */
    project: { content: string }
  }
}

const teamOf = (team: Fields): TeamOption => ({
  teamName: textOf(team.teamName),
  memberNames: listOf<unknown>(team.memberNames).map(name => textOf(name)),
})

/** What the agent needs from a team, from its choice to the plan of its work. */
export const TEAM_PUSHES: ConversationRules['pushes'] = {
  3: ({ data }, conversation) => void conversation.attach({ kind: 'teams', teams: listOf(data).map(teamOf) }),
  4: ({ data }, conversation) => void conversation.attach({ kind: 'tasks', tasks: listOf(data).map(fieldsOf) }),
  6: ({ data }, conversation) => {
    const content = textOf(data)
    if (content) whenIdle(conversation, () => void conversation.attach({ kind: 'project', content }))
  },
}

/** Says something to the agent in the user's name, also on pages where somebody else answers. False when it has to wait. */
export const tellAgent = (page: ConversationPage, text: string, shown = translateText(text)): boolean =>
  page.ask(shown, { sent: text, rules: { answer: undefined } })
