import { expect, test } from 'vitest'
import { wholeExecutionRecord } from '@/core/executionRecords'
import { createConversation } from '@/features/conversation/conversation'
import { rebuildMessagesFromHistory } from '@/features/conversation/stored/storedMessages'
import type { Part } from '@/features/conversation/types'
import { ANALYSIS_RECORDS } from '@/features/decisions/report/analyses'
import { findOpenOrder, goodsOf, ORDER_PUSHES, ORDER_RECORDS, readBeanOrder } from './orders'

test.each([
  // The server counts in hundredths of a bean, but for two fields.
  [
    { bizType: 9, price: 1999, balance: '3600', originalPrice: 5000 },
    { name: 'AI PPT', price: 1999, balance: 3600, originalPrice: 5000 },
  ],
  [
    { biz_type: '5', price: '', beans: 30.6, marketPrice: 3000 },
    { bizType: '5', price: 3060, balance: 0, originalPrice: 0 },
  ],
  [
    { bizType: 15, title: '选址', price: -100 },
    { name: '选址', description: '含方案对比 · 风险评估 · 行动计划', price: 0 },
  ],
  [
    { bizType: 99, name: '完整报告', price: 'x' },
    { name: '完整报告', subject: '完整报告', description: '优质AI生成内容', price: 0 },
  ],
])('the order %j is offered as %j', (order, shown) => expect(readBeanOrder(order)).toMatchObject(shown))

test('an offer takes the place of the awaited answer, and ends with the next one or with its work', () => {
  const conversation = createConversation()
  const waiting = conversation.lastTurn.add({ parts: [] })
  Object.assign(conversation.lastTurn, { state: 'answering', writes: waiting.id })
  conversation.begin({ stop: () => conversation.remove(waiting) })
  const offer = () => {
    ORDER_PUSHES[13]!({ type: 13, data: { bizType: 9 }, frame: {}, turn: conversation.lastTurn }, conversation)
    return (conversation.messages.at(-1)!.parts[0] as Part<'order'>).order
  }
  const first = offer()
  expect(conversation.messages).toHaveLength(1)
  conversation.addTurn({ parts: [{ kind: 'text', text: '再等等' }] })
  expect(findOpenOrder(conversation)?.order).toBe(first)
  const second = offer()
  expect(findOpenOrder(conversation)?.order).toBe(second)
  // Paid for once, until it is made.
  const goods = goodsOf(first, conversation)
  expect(goodsOf(second, conversation)).toBe(goods)
  conversation.lastTurn.add({
    parts: [{ kind: 'task', task: wholeExecutionRecord({ id: 7 }) }],
  })
  expect(findOpenOrder(conversation)).toBeUndefined()
  expect(goodsOf(second, conversation)).not.toBe(goods)
})

test('a stored analysis ends the offer of a decision, and no other', () => {
  const isOpen = (bizType: number) => {
    const offer = { role: 'AI', type: 13, data: { bizType, price: 600 } }
    const report = { role: 'AI', type: 22, data: { versions: [{ version_id: 'v1', status: 'COMPLETED', result: '{}' }] } }
    const messages = rebuildMessagesFromHistory([offer, report], { ...ORDER_RECORDS, ...ANALYSIS_RECORDS })
    expect(messages).toHaveLength(2)
    return !!findOpenOrder(createConversation('m1', messages))
  }
  expect([isOpen(12), isOpen(9)]).toEqual([false, true])
})
