import { dataOf, fieldsOf, jsonOf, textOf, type Fields } from '@/core/answer'
import { isLoggedIn, session } from '@/core/session'
import { deviceInfo, deviceLanguages } from '@/platform/device'

/** The version of the protocol from which on a frame with an `eventId` comes again until it is acknowledged. */
export const RELIABLE_PROTOCOL = 2

/** What the agent service pushes outside its answers. */
export interface AgentCommonFrame extends Fields {
  type?: unknown
  data?: unknown
  /** See `RELIABLE_PROTOCOL`. */
  protocolVersion?: unknown
  eventId?: unknown
  notificationTargets?: unknown
}

/** What the frames of the agent service bring, by their type. */
export const AGENT_SOCKET_TYPES = {
  CONNECT_SUCCESS: 1,
  HEARTBEAT: 2,
  SELECT_TEAM: 3,
  SHOW_TASK_INFO: 4,
  DIALECTICAL_REPORT: 5,
  PROJECT_PROPOSAL: 6,
  CAREER_RECOMMEND: 7,
  WORKFLOW_RECOMMEND: 8,
  EDIT_TEAM: 9,
  WORKFLOW_NEXT_STEP: 10,
  SUPPLEMENT_QUESTIONS: 11,
  /** Questions whose answers are the user's next message. */
  TURN_QUESTIONS: 12,
  BEAN_ORDER: 13,
  /** The quota is used up, or an answer costs beans. */
  TOKEN_QUOTA_EXHAUSTED: 14,
  EXECUTION_PROGRESS: 15,
  EXECUTION_RECORD: 16,
  EXECUTION_END: 17,
  REPLY_SUGGESTIONS: 18,
  PUSH_CONVERSATION_IMAGE: 19,
  /** Also the secretary's word that it has said something. */
  ANALYSIS_PLAN: 20,
  ANALYSIS_PROGRESS: 21,
  ANALYSIS_VERSIONS: 22,
  ANALYSIS_VERSION: 23,
  TOKEN_BASE_QUOTA_USED: 25,
  TOKEN_QUOTA_WARNING: 27,
  CREDIT_FILE_STEP: 45,
  CREDIT_FILE_OVERVIEW: 46,
  COMPANY_SEARCH_RECOMMEND: 47,
  MUTUAL_AID_PROMPT: 48,
  AGENT_STATUS: 49,
  AI_GENERATE_IMAGE: 50,
  AI_GENERATE_VIDEO: 51,
  MESSAGE_CHUNK: 100,
  MESSAGE_COMPLETE: 101,
} as const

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

const isStatus = (value: unknown): boolean => Number(fieldsOf(value).type) === AGENT_SOCKET_TYPES.AGENT_STATUS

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
