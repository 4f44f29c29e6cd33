import { expect, test } from 'vitest'
import { createConversation } from '@/features/conversation/conversation'
import { LATER_PUSHES } from './laterKinds'

test('companies are told by name, once', () => {
  const conversation = createConversation()
  const data = [{ name: '澜川新材' }, { enterpriseName: '北岸冷链', name: '北岸' }]
  for (let i = 0; i < 2; i++) LATER_PUSHES[47]!({ type: 47, data, frame: {} }, conversation)
  expect(conversation.messages.map(({ parts }) => parts)).toMatchObject([[{ resultContent: '澜川新材\n\n北岸冷链' }]])
})
