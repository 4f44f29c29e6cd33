import { expect, test } from 'vitest'
import { createConversation } from '@/features/conversation/conversation'
import { quotaPushes } from '@/features/quota/quotaPushes'
import { ref } from 'vue'
import { LATER_PUSHES } from './laterKinds'

const exhausted = { quotaType: 'token', scene: 'EXTRA_CONSENT_REQUIRED' }

test.each([
  [47, [{ name: '澜川新材' }, { enterpriseName: '北岸冷链', name: '北岸' }], '澜川新材\n\n北岸冷链'],
  [14, { name: '海报', price: 3000 }, '海报：需要 30.00 金豆'],
  [14, exhausted, ''],
])('push %i with %j is told once', (type, data, words) => {
  const conversation = createConversation()
  const quota = quotaPushes(ref({ openByQuotaEvent: () => true }) as never)
  for (const pushes of [LATER_PUSHES, quota, LATER_PUSHES, quota]) pushes[type]?.({ type, data, frame: {} }, conversation)
  expect(conversation.messages.map(({ parts }) => parts)).toMatchObject([
    [type === 47 ? { resultContent: words } : words ? { kind: 'notice', text: words } : { kind: 'quota', isUsedUp: true }],
  ])
})
