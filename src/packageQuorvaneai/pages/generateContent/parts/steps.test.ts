import { expect, test } from 'vitest'
import { wholeExecutionRecord } from '@/core/executionRecords'
import { createConversation } from '@/features/conversation/conversation'
import type { NewMessage, Part } from '@/features/conversation/types'
import { readBeanOrder } from '@/features/generation/orders'
import { generationSteps } from './steps'

const ai = (part: Part): NewMessage => ({ role: 'ai', parts: [part] })
const question: NewMessage = { role: 'user', parts: [{ kind: 'text', text: '做一份介绍' }] }
const offer = (isConfirmed: boolean) => ai({ kind: 'offer', selectedType: 70, isConfirmed })
const order = ai({ kind: 'order', order: readBeanOrder({ price: 100 }) })
const task = (status: number) => ai({ kind: 'task', task: wholeExecutionRecord({ id: 1, status }) })
const step = (status: number) => ai({ kind: 'nextStep', status, text: '', taken: true })

test.each<[messages: NewMessage[], steps: string]>([
  [[], 'loading pending pending'],
  [[question, offer(false)], 'loading pending pending'],
  [[question, offer(true)], 'completed loading pending'],
  [[question, offer(true), order], 'completed pending pending'],
  [[question, offer(true), task(0)], 'completed completed loading'],
  [[question, offer(true), task(1)], 'completed completed completed'],
  // What failed was not delivered.
  [[question, offer(true), task(3)], 'completed completed pending'],
  [[question, offer(true), task(5)], 'completed completed pending'],
  [[question, task(1), question], 'loading pending pending'],
  [[question, task(1), offer(false)], 'loading pending pending'],
  [[question, task(0), question], 'completed completed loading'],
  [[question, step(0), question], 'completed loading pending'],
  [[question, step(3)], 'completed completed completed'],
])('after %j the steps are %s', (messages, steps) =>
  expect(generationSteps(createConversation('1', messages)).join(' ')).toBe(steps),
)
