import { ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { createConversation } from '@/features/conversation/conversation'
import { withPrices } from '@/features/conversation/prices'
import { quotaPushes } from './quotaPushes'
import type { QuotaScene } from './quotaWaits'

const left = (tokenBase: number, tokenOther: number) => ({ quotaType: 'token', tokenBase, tokenOther, tokenSrc: 100_000 })

test.each<[QuotaScene, type: 14 | 25, data: object, card: object | undefined, panel: string]>([
  ['longConversation', 14, left(0, 0), { isUsedUp: true }, 'openRechargeRequired'],
  ['longConversation', 14, left(0, 500), { isUsedUp: true }, 'open'],
  ['longConversation', 25, left(0, 30_000), { isUsedUp: false, tokens: 30_000, percent: 30 }, 'open'],
  ['longConversation', 25, left(9000, 30_000), undefined, 'open'],
  ['generateContent', 25, left(9000, 30_000), { isUsedUp: false }, 'open'],
  ['longConversation', 14, { bizType: 3, price: 200 }, { kind: 'price', price: 200 }, ''],
])('on the page %s push %i with %j is told once, and again after the user has answered', (scene, type, data, card, panel) => {
  let isOpen = false
  const open = () => vi.fn(() => void (isOpen = true))
  const popup = { openByQuotaEvent: () => false, isOpen: () => isOpen, open: open(), openRechargeRequired: open() }
  const conversation = createConversation()
  const pushes = withPrices(quotaPushes(ref(popup) as never, scene), vi.fn())
  const push = () => pushes[type]!({ type, data, frame: {}, turn: conversation.lastTurn }, conversation)
  push()
  push()
  expect(conversation.messages.map(({ parts }) => parts)).toEqual(card ? [[expect.objectContaining(card)]] : [])
  const opened = () =>
    Object.entries(popup).flatMap(([name, open]) => (vi.isMockFunction(open) ? open.mock.calls.map(() => name) : []))
  expect(opened()).toEqual(panel ? [panel] : [])
  isOpen = false
  push()
  expect(opened()).toEqual(panel ? [panel, panel] : [])
})
