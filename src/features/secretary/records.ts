import { RECORD_TYPES } from '@/api/conversations'
import { textOf, type Fields } from '@/core/answer'
import { COMPANY_RECORDS } from '@/features/companies/talk/companies'
import { COMMON_RECORDS } from '@/features/conversation/stored/storedMessages'
import type { ConversationRules } from '@/features/conversation/types'
import { ANALYSIS_RECORDS } from '@/features/decisions/report/analyses'
import { DEEP_DEBATE_RECORDS } from '@/features/deepDebate/inConversation'
import { ORDER_RECORDS } from '@/features/generation/orders'

/** Asks the user to invite friends, once however often it stands there in a row. */
const isInvitation = (record?: Fields): boolean => textOf(record?.messageSource).toLowerCase() === 'business_notice'

/**
 * How the pages on which the secretary talks read what is stored. They share its conversation: what one of them could not read
 * would be gone from the others too.
 */
export const TALK_RECORDS: ConversationRules['records'] = {
  ...COMMON_RECORDS,
  ...COMPANY_RECORDS,
  ...ORDER_RECORDS,
  ...ANALYSIS_RECORDS,
  ...DEEP_DEBATE_RECORDS,
  [RECORD_TYPES.plainAnswer]: (record, index, all) => {
    if (!isInvitation(record)) return DEEP_DEBATE_RECORDS[RECORD_TYPES.plainAnswer]!(record, index, all)
    return isInvitation(all[index - 1]) ? [] : [{ kind: 'invitation' }]
  },
}
