import { createApp, h, nextTick, reactive } from 'vue'
import { expect, test, vi } from 'vitest'
import { generateConversationFile } from '@/api/conversations'
import { getWallet } from '@/api/wallet'
import { createConversation } from '@/features/conversation/conversation'
import type { Conversation, ConversationPage } from '@/features/conversation/types'
import { openPage, setPageRoutes } from '@/platform/pages'
import { pause } from '@/platform/pause'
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

function openTalk() {
  setPageRoutes([{ path: 'talk' }])
  openPage('talk')
  const talk = reactive({ conversation: createConversation('1'), askAgain: vi.fn() }) as unknown as ConversationPage
  let beans!: ReturnType<typeof useBeanPay>
  const card = { setup: () => ((beans = useBeanPay()), () => '') }
  createApp({ setup: () => (provideBeanPay(talk, 'longConversation'), () => h(card)) }).mount(document.createElement('div'))
  const show = async (conversation: Conversation) => {
    Object.assign(talk, { conversation })
    await nextTick()
  }
  return { talk, beans, show, first: talk.conversation }
}
const order = readBeanOrder({ bizType: '9', price: 600 })

test('a tap on a card does nothing in the conversation that the user has gone on to', async () => {
  const { talk, beans, show } = openTalk()
  vi.mocked(getWallet).mockResolvedValue({ balance: 900 })
  const parts = [
    { kind: 'price' as const, ...order },
    { kind: 'order' as const, order },
  ]
  const offers = parts.map(part => ({ part, message: talk.conversation.lastTurn.add({ parts: [part] }) }))
  for (const offer of offers) {
    const paid = beans.pay(offer)
    void show(createConversation())
    await paid
  }
  expect([beans.isAsking, vi.mocked(talk.askAgain).mock.calls.length]).toEqual([false, 0])
  await beans.pay(offers[0]!)
  const paid = beans.pay(offers[1]!)
  await vi.waitFor(() => expect(beans.isAsking).toBe(true))
  expect([beans.isAsking, vi.mocked(talk.askAgain).mock.calls.length]).toEqual([true, 1])

  // The server makes it later: until then it is known to be paid.
  vi.useFakeTimers()
  vi.mocked(generateConversationFile).mockResolvedValueOnce('')
  beans.answer(true)
  await paid
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  expect(storage.get('kept:beanPayments')).toMatchObject([{ price: 600, isDone: true }])
})

test('what waits for beans goes on where it was wanted', async () => {
  const { beans, show, first } = openTalk()
  const goOn = vi.fn()
  beans.offerBeans(first, { requiredBeans: 600, currentBalance: 0, shortageContext: '' }, goOn)
  const other = createConversation()
  await show(other)
  let tell!: (wallet: { balance: number }) => void
  vi.mocked(getWallet).mockReturnValueOnce(new Promise(resolve => (tell = resolve)))
  await show(first)
  await show(other)
  tell({ balance: 900 })
  await pause(0)
  expect(goOn).not.toHaveBeenCalled()
  vi.mocked(getWallet).mockResolvedValue({ balance: 900 })
  await show(first)
  await vi.waitFor(() => expect(goOn).toHaveBeenCalledOnce())
})

test('what the server has refused to make can be paid for again', async () => {
  vi.mocked(generateConversationFile).mockRejectedValue({ code: 500 })
  const mark = vi.fn()
  await expect(orderWork(createConversation('1'), { type: '9', name: '' }, mark)).rejects.toEqual({ code: 500 })
  expect(mark).toHaveBeenLastCalledWith(false)
})
