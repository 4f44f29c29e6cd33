import { readBusinessInfo } from '@/api/enterprises'
import { fieldsOf, isRecord, jsonOf, numberOf, rowsOf, textOf } from '@/core/answer'
import type { Conversation, ConversationRules, Part } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { isHalfWritten, overviewStateOf } from './editing'
import { ENTERPRISE_INFO_STEPS, type Company } from './steps'
import { tryStep } from './trial'
import { buildCreditSnapshot, readRecords } from './verify/snapshot'

const BUSINESS = '工商基础信息'

/** "下一步，股东信息" takes the agent to "股东信息". */
export const stripNextStepPrefix = (text: string): string => text.replace(/^下一步\s*[,，、]?\s*(?=\S)/, '').trim()

const stepOf = (part: Part): string | undefined => ('step' in part ? part.step : undefined)

/** An overview in which the user has gone on to change something. */
const isInUse = (part: Part) => part.kind === 'creditOverview' && !!overviewStateOf(part).editing

/**
 * Shows a card. What the agent says again since the last question takes the place of what it has said before, as does what it says
 * of the file that the user is working on.
 */
function show(part: Part, { messages, lastTurn }: Conversation): void {
  const { replies, newestAnswer, attach, add } = lastTurn
  const earlier = messages
    .flatMap(message => message.parts.filter(other => replies.includes(message) || isInUse(other)))
    .findLast(other => other.kind === part.kind && stepOf(other) === stepOf(part))
  // The form under the user's fingers stays open.
  if (earlier) Object.assign(earlier, part, isHalfWritten(earlier) && { editing: true })
  else if (newestAnswer()?.parts.some(isHalfWritten)) add({ parts: [part] })
  else attach(part)
}

/** Takes what the agent says about the file, on whichever channel. False for anything else. */
export function takeStepFrame(value: unknown, conversation: Conversation, company: Company): boolean {
  const frame = fieldsOf(jsonOf(value))
  const payload = isRecord(frame.data) ? frame.data : frame
  const type = numberOf(payload.type ?? frame.type)
  if (type === AGENT_SOCKET_TYPES.CREDIT_FILE_OVERVIEW) {
    const info = fieldsOf(payload.enterpriseInfo)
    Object.assign(company, {
      esId: textOf(info.esId, info.id, payload.esId, company.esId),
      name: textOf(info.name, info.companyName, company.name),
    })
    show({ kind: 'creditOverview', esId: company.esId, snapshot: buildCreditSnapshot(payload) }, conversation)
    return true
  }
  const name = textOf(payload.step)
  const card = payload.cardInfo
  if (
    type !== AGENT_SOCKET_TYPES.CREDIT_FILE_STEP ||
    (name === BUSINESS ? !isRecord(card) : !Object.hasOwn(ENTERPRISE_INFO_STEPS, name))
  )
    return false
  if (name === BUSINESS) {
    const info = readBusinessInfo(fieldsOf(card))
    Object.assign(company, { esId: textOf(fieldsOf(card).id, company.esId), name: info.companyName || company.name })
    const { esId } = company
    show({ kind: 'creditBusiness', esId, name: company.name, info: info.creditCode ? info : undefined }, conversation)
    return true
  }

  const { module, edit, intro, updated } = ENTERPRISE_INFO_STEPS[name]!
  const records = module ? readRecords(module, card) : []
  company.esId = (isRecord(card) ? [card] : rowsOf(card)).map(record => textOf(record.esId)).find(Boolean) ?? company.esId
  const operation = numberOf(payload.operateType)
  if (operation === 2 && !company.esId && tryStep(name, conversation, company, records)) return true
  const wasShown = conversation.turns
    .slice(0, -1)
    .some(({ replies }) => replies.some(({ parts }) => parts.some(part => stepOf(part) === name)))
  const words = operation === 1 ? (wasShown ? updated : intro) : operation === 2 ? edit : ''
  show(
    {
      kind: 'creditStep',
      step: name,
      words: words && translateText(words),
      esId: company.esId,
      records,
      asksToConfirm: operation === 1,
      editing: operation === 2 || !module,
      next: stripNextStepPrefix(textOf(payload.nextStep)),
    },
    conversation,
  )
  return true
}

export const stepPushes = (company: Company): ConversationRules['pushes'] => ({
  [AGENT_SOCKET_TYPES.CREDIT_FILE_STEP]: ({ frame }, conversation) => void takeStepFrame(frame, conversation, company),
  [AGENT_SOCKET_TYPES.CREDIT_FILE_OVERVIEW]: ({ frame }, conversation) => void takeStepFrame(frame, conversation, company),
})
