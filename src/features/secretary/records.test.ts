import { expect, test } from 'vitest'
import { rebuildMessagesFromHistory } from '@/features/conversation/stored/storedMessages'
import { TALK_RECORDS } from './records'

test('stored invitations in a row are one card', () => {
  const invitation = { role: 'AI', content: '邀请好友', messageSource: 'BUSINESS_NOTICE' }
  const records = [invitation, { ...invitation, type: 1 }, { role: 'AI', content: '早上好' }, invitation]
  const kinds = rebuildMessagesFromHistory(records, TALK_RECORDS).map(({ parts }) => parts[0]!.kind)
  expect(kinds).toEqual(['invitation', 'answer', 'invitation'])
})
