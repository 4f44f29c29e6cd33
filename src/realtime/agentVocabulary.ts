import { dataOf, fieldsOf, jsonOf, textOf, type Fields } from '@/core/answer'
import { isLoggedIn, session } from '@/core/session'
import { deviceInfo, deviceLanguages } from '@/platform/device'

/** What the agent service pushes outside its answers. */
export interface AgentCommonFrame extends Fields {
  type?: unknown
  data?: unknown
  /** From 2 on, a frame with an `eventId` comes again until it is acknowledged. */
  protocolVersion?: unknown
  eventId?: unknown
  notificationTargets?: unknown
}

export const AGENT_SOCKET_TYPES = {
  CONNECT_SUCCESS: 1,
  HEARTBEAT: 2,
  SELECT_TEAM: 3,
  SHOW_TASK_INFO: 4,
  DIALECTICAL_REPORT: 5,
  CAREER_RECOMMEND: 7,
  WORKFLOW_RECOMMEND: 8,
  EDIT_TEAM: 9,
  WORKFLOW_NEXT_STEP: 10,
  SUPPLEMENT_QUESTIONS: 11,
  TOKEN_QUOTA_EXHAUSTED: 14,
  EXECUTION_PROGRESS: 15,
  EXECUTION_RECORD: 16,
  REPLY_SUGGESTIONS: 18,
  PUSH_CONVERSATION_IMAGE: 19,
  TOKEN_BASE_QUOTA_USED: 25,
  COMPANY_SEARCH_RECOMMEND: 47,
  MUTUAL_AID_PROMPT: 48,
  AGENT_STATUS: 49,
  AI_GENERATE_IMAGE: 50,
  AI_GENERATE_VIDEO: 51,
  MESSAGE_CHUNK: 100,
  MESSAGE_COMPLETE: 101,
} as const

type FrameName = keyof typeof AGENT_SOCKET_TYPES
type Unnamed = 'AGENT_STATUS' | 'TOKEN_QUOTA_EXHAUSTED' | 'TOKEN_BASE_QUOTA_USED'

/** What a frame is raised as after "message". */
export type FrameEvent = Exclude<FrameName, Unnamed> | 'unknown'

const { AGENT_STATUS, SUPPLEMENT_QUESTIONS, TOKEN_QUOTA_EXHAUSTED, TOKEN_BASE_QUOTA_USED } = AGENT_SOCKET_TYPES

const EVENTS = new Map<number, FrameEvent | undefined>([
  ...Object.entries(AGENT_SOCKET_TYPES).map(([name, code]) => [code, name as FrameEvent] as const),
  [AGENT_STATUS, 'unknown'],
  [TOKEN_QUOTA_EXHAUSTED, undefined],
  [TOKEN_BASE_QUOTA_USED, undefined],
])

/** The event that a frame is raised as after "message", with what its listeners get; none for the quota pushes. */
export function eventOfFrame(frame: AgentCommonFrame): [name: FrameEvent, payload: AgentCommonFrame] | undefined {
  const code = Number(frame.type)
  if (code === SUPPLEMENT_QUESTIONS) {
    const content = (frame.data ?? frame) as AgentCommonFrame
    return Array.isArray(fieldsOf(content).questions) ? ['SUPPLEMENT_QUESTIONS', content] : ['EXECUTION_RECORD', frame]
  }
  const name = EVENTS.has(code) ? EVENTS.get(code) : 'unknown'
  return name && [name, frame]
}

/** What a prompt is for; the server chooses its agent by it. */
export const CONVERSATION_TYPES = [
  'longConversationDefault',
  'longConversationDeptThinking',
  'longConversationEnterpriseInfo',
  'aiwork',
  'humanMachine',
  'aidialectical',
  'aidialecticalreport',
  'aidebate',
  'aidebateopposition',
  'aidecision',
  'secretary',
  'aiAgentPpt',
  'aiAgentImage',
  'aiAgentVideo',
  'aiAgentDocument',
  'aiAgentReport',
  'aiAgentProductDesign',
] as const

export type ConversationType = (typeof CONVERSATION_TYPES)[number]

const TYPES_OF_MODES: Readonly<Record<string, ConversationType>> = {
  'deep-thinking': 'aiwork',
  'human-machine': 'humanMachine',
  'deep-decision': 'aidialectical',
  debate: 'aidebate',
  'debate-opposition': 'aidebateopposition',
  'dialectical-report': 'aidialecticalreport',
  decision: 'aidecision',
}

export const conversationTypeForMode = (mode?: string): ConversationType =>
  (mode && TYPES_OF_MODES[mode]) || 'longConversationDefault'

/** Whose channels these are. Empty while nobody is signed in: then no agent channel opens. */
export const currentAgentAccountId = (): string => (isLoggedIn() ? session.accountId : '')

/** The agent answers in the phone's language, whatever the app's is; a browser always gets Chinese. */
export const agentSocketLanguage = (): 'zh' | 'en' =>
  deviceInfo().platform !== 'web' && /^en/i.test(deviceLanguages()[0] ?? '') ? 'en' : 'zh'

export const newRequestId = (): string => `req_${Date.now()}_${Math.random().toString(36).slice(2, 10)}`

const END_MARKS = ['end', '[end]', '"end"']

/** Whether a piece of an answer says that the answer is over. */
export const isStreamEndChunk = (chunk: string): boolean => END_MARKS.includes(chunk.trim())

/** The picture addresses of a push. */
export function pushImageList(frame: unknown): string[] {
  const { images } = dataOf(frame)
  if (!Array.isArray(images)) return []
  return images
    .flat()
    .filter(entry => typeof entry === 'string')
    .map(entry => entry.trim())
    .filter(Boolean)
}

export function pushKeywords(frame: unknown): string[] {
  const { keywords } = dataOf(frame)
  return Array.isArray(keywords) ? keywords.filter(keyword => typeof keyword === 'string') : []
}

const isStatus = (value: unknown): boolean => Number(fieldsOf(value).type) === AGENT_STATUS

function wordsOf(value: unknown): string {
  const { text, content, payload } = fieldsOf(value)
  return textOf(text, content) || textOf(fieldsOf(payload).text, fieldsOf(payload).content)
}

/** What the agent says that it is doing; empty for a frame that is no status. The server wraps statuses up to twice. */
export function agentStatusText(frame: unknown): string {
  const content = jsonOf(fieldsOf(frame).data ?? frame)
  if (content === undefined || !(isStatus(content) || isStatus(frame))) return ''
  return wordsOf(jsonOf(fieldsOf(content).data)) || wordsOf(content) || wordsOf(frame)
}
