import { fieldsOf, firstOf, numberOf, parseJson, textOf } from '@/core/answer'
import { newRequestId, RELIABLE_PROTOCOL, type ConversationType } from './agentVocabulary'

/** What the user asks, with all that the service may want to know about it. */
export interface AgentPrompt {
  memoryId?: string
  userMessage: string
  type?: ConversationType
  requestId?: string
  /** Asks for another answer in place of the last one. */
  deleteLast?: boolean
  /** A decision scenario; only a number is sent. */
  decisionType?: number | string
  /** The enterprise that the conversation is about. */
  esId?: number | string
  identityType?: string
  identityId?: number | string
  report?: unknown
}

/** A prompt as it travels. */
export interface AgentStartFrame {
  memoryId: string | null
  requestId: string
  [field: string]: unknown
}

/** What the service says of a turn. Texts that it leaves out are empty. */
export interface AgentTurnEvent {
  eventType: string
  eventId: string
  turnId: string
  memoryId: string | null
  requestId: string
  payload: unknown
}

/** A piece of an answer, or its end. */
export interface AgentChunk {
  /** The same for all. */
  type: 1
  content: string
  turnId?: string
  eventId?: string
  /** Whether a frame belongs to a turn, whose end the service announces. */
  reliable?: true
}

/** The turn has failed. */
export class AgentProtocolError extends Error {
  readonly reliableProtocol = true
  constructor(
    message: string,
    readonly turnId: string,
  ) {
    super(message)
  }
}

/** The service does not take the question; why not is for the user too. */
export class AgentRefusal extends AgentProtocolError {}

export function asText(content: unknown): string {
  const given = content ?? ''
  return typeof given === 'string' ? given : JSON.stringify(given)
}

/** Undefined for text that belongs to no turn. */
export function readTurnEvent(text: string): AgentTurnEvent | undefined {
  const event = text.startsWith('{') ? fieldsOf(parseJson(text)) : {}
  const eventType = textOf(event.eventType).toUpperCase()
  if (!eventType || numberOf(event.protocolVersion) < RELIABLE_PROTOCOL) return undefined
  return {
    eventType,
    eventId: textOf(event.eventId),
    turnId: textOf(event.turnId),
    memoryId: textOf(event.memoryId) || null,
    requestId: textOf(event.requestId),
    payload: event.payload,
  }
}

/** Fields that say nothing are left out. */
export function startFrame(prompt: AgentPrompt): AgentStartFrame {
  const decisionType = numberOf(prompt.decisionType, NaN)
  return {
    memoryId: textOf(prompt.memoryId) || null,
    userMessage: prompt.userMessage,
    type: prompt.type || 'longConversationDefault',
    protocolVersion: RELIABLE_PROTOCOL,
    command: 'START',
    requestId: prompt.requestId || newRequestId(),
    deleteLast: prompt.deleteLast === true || undefined,
    decisionType: Number.isFinite(decisionType) ? decisionType : undefined,
    esId: textOf(prompt.esId) || undefined,
    identityType: firstOf(prompt.identityType),
    identityId: firstOf(prompt.identityId),
    report: prompt.report ?? undefined,
  }
}
