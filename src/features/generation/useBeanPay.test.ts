import { createApp, h, reactive } from 'vue'
import { expect, test, vi } from 'vitest'
import { generateConversationFile } from '@/api/conversations'
import { getWallet } from '@/api/wallet'
import { createConversation } from '@/features/conversation/conversation'
import type { ConversationPage } from '@/features/conversation/types'
import { openPage, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { readBeanOrder } from './orders'
import { forgetBeanPay, orderWork, provideBeanPay, useBeanPay } from './useBeanPay'

vi.mock('@/api/wallet')
vi.mock('@/api/conversations', async original => ({ ...(await original<object>()), generateConversationFile: vi.fn() }))

test.each([
  ['what can be paid elsewhere stays', '{"memoryId":"7"}', { memoryId: '7' }],
  ['what waits where nothing can be paid goes', '{"memoryId":"9999"}', undefined],
  ['what cannot be read goes', '{"memoryId"', undefined],
])('%s', (_, stored, left) => {
  localStorage.setItem('longConvPendingBeanPayResume', stored)
  forgetBeanPay('9999')
  expect(storage.get('longConvPendingBeanPayResume')).toEqual(left)
  expect(localStorage.getItem('longConvPendingBeanPayResume')).toBe(left ? stored : null)
})

test('a tap on a card does nothing in the conversation that the user has gone on to', async () => {
  setPageRoutes([{ path: 'talk' }])
  openPage('talk')
  const talk = reactive({ conversation: createConversation('1'), askAgain: vi.fn() }) as unknown as ConversationPage
  let beans!: ReturnType<typeof useBeanPay>
  const card = { setup: () => ((beans = useBeanPay()), () => '') }
  createApp({ setup: () => (provideBeanPay(talk, 'longConversation'), () => h(card)) }).mount(document.createElement('div'))
  vi.mocked(getWallet).mockResolvedValue({ balance: 900 })

  const order = readBeanOrder({ bizType: '9', price: 600 })
  const offers = [
    { kind: 'price' as const, ...order },
    { kind: 'order' as const, order },
  ].map(part => ({
    part,
    message: talk.conversation.lastTurn.add({ parts: [part] }),
  }))
  for (const offer of offers) {
    const paid = beans.pay(offer)
    Object.assign(talk, { conversation: createConversation() })
    await paid
  }
  expect([beans.isAsking, vi.mocked(talk.askAgain).mock.calls.length]).toEqual([false, 0])
  await beans.pay(offers[0]!)
  void beans.pay(offers[1]!)
  await vi.waitFor(() => expect(beans.isAsking).toBe(true))
  expect([beans.isAsking, vi.mocked(talk.askAgain).mock.calls.length]).toEqual([true, 1])
})

test('what the server has refused to make can be paid for again', async () => {
  vi.mocked(generateConversationFile).mockRejectedValue({ code: 500 })
  const mark = vi.fn()
  await expect(orderWork(createConversation('1'), { type: '9', name: '' }, mark)).rejects.toEqual({ code: 500 })
  expect(mark).toHaveBeenLastCalledWith(false)
})
