import { listOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { takeHandOffs } from '@/features/conversation/handOff'
import { whenIdle, whenPageIdle } from '@/features/conversation/livingConversations'
import { PATIENCE } from '@/features/conversation/turn'
import type { ConversationPage, ConversationRules, Message, Part, PartKind, Turn, TurnRules } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'

/** A team that can take on what the AI has planned. */
interface TeamOption {
  teamName: string
  memberNames: string[]
}

declare module '@/features/conversation/types' {
  interface Parts {
    /** The user is to choose a team. `words` tell the agent which; `stays`: they may choose again. */
    teams: { teams: TeamOption[]; words: string; stays?: boolean; taken?: boolean }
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

/** The order in which cards stand under an answer, whichever comes first. */
const ORDER: readonly PartKind[] = ['project', 'team', 'teams', 'tasks', 'plans', 'nextStep', 'createdPlan']

export function place(card: Part, turn: Turn): void {
  const { parts } = turn.attach(card)
  parts.sort((one, other) => ORDER.indexOf(one.kind) - ORDER.indexOf(other.kind))
}

type PushTable = ConversationRules['pushes']

export const offerTeams =
  (words: string, stays = false): PushTable[number] =>
  ({ data, turn }) =>
    place({ kind: 'teams', teams: rowsOf(data).map(teamOf), words, stays }, turn)

/** What the agent needs from a team, from its choice to the plan of its work. */
export const TEAM_PUSHES: PushTable = {
  [AGENT_SOCKET_TYPES.SELECT_TEAM]: offerTeams('我选择{name}'),
  [AGENT_SOCKET_TYPES.SHOW_TASK_INFO]: ({ data, turn }) => place({ kind: 'tasks', tasks: rowsOf(data) }, turn),
  [AGENT_SOCKET_TYPES.PROJECT_PROPOSAL]: ({ data, turn }, conversation) => {
    const content = textOf(data)
    const isOffered = () => turn.newestAnswer()?.parts.some(({ kind }) => kind === 'project')
    if (content) whenIdle(conversation, () => void (isOffered() || place({ kind: 'project', content }, turn)))
  },
}

/** Has the agent look for the team that the user has just built or changed on another page, once it is free. */
export function tellOfTeam(talk: ConversationPage): void {
  const left = takeHandOffs('autoSendTeamCreatedMessage', 'autoSendTeamUpdatedMessage')
  const tell = (text: string) => whenPageIdle(talk, () => tellAgent(talk, text), PATIENCE)
  if (left.autoSendTeamCreatedMessage) tell('团队创建完成，帮我重新获取团队')
  else if (left.autoSendTeamUpdatedMessage) tell('团队信息已更改,请帮我重新获取团队信息')
}

/**
 * Says something to the agent in the user's name, also on pages where somebody else answers. False when it has to wait. `mark` hears
 * whether it has been said: once the user has stopped the answer, it may be said anew. One that has failed can be had where it stands.
 */
export function tellAgent(
  talk: ConversationPage,
  text: string,
  shown = translateText(text),
  mark: (isTold: boolean) => void = () => {},
): boolean {
  const { conversation } = talk
  const hasFailed = ({ parts }: Message) => parts.some(({ kind }) => kind === 'notice')
  const isUnheard = (message: Message) => conversation.turnOf(message)?.state === 'unheard'
  const onEnd: TurnRules['onEnd'] = (message, isWhole) => mark(isWhole || hasFailed(message) || isUnheard(message))
  const isAsked = talk.ask(shown, { sent: text, rules: { answer: undefined, onEnd } })
  if (isAsked) mark(true)
  return isAsked
}
