import { expect, test } from 'vitest'
import { splitThinkResult } from '@/features/answers/answerText'
import { createConversation } from '@/features/conversation/conversation'
import { detectProjectCreated, WORKFLOW_PUSHES } from './workflow'

function talk(text = '好的') {
  const conversation = createConversation('7')
  const answer = conversation.lastTurn.add({ parts: [{ kind: 'answer', ...splitThinkResult(text) }] })
  const push = (type: number, data: unknown, frame = {}) =>
    WORKFLOW_PUSHES[type]!({ type, data, frame, turn: conversation.lastTurn }, conversation)
  const card = (kind: string) => answer.parts.find(part => part.kind === kind)
  return { conversation, answer, push, card }
}

test.each([
  [
    { id: 5, status: 2, msg: '创建项目' },
    { status: 2, text: '创建项目' },
  ],
  [JSON.stringify({ status: 1, msg: '外', data: { status: 2, msg: '内' } }), { status: 2, text: '内' }],
  [
    { id: 5, data: JSON.stringify({ status: '3' }) },
    { status: 3, text: '' },
  ],
])('the step %j is offered', (data, step) => {
  const { push, card } = talk()
  push(10, data)
  expect(card('nextStep')).toMatchObject(step)
})

test.each([
  ['项目创建成功\n\n**项目名称**： **样板 项目**\n负责人：陈', undefined, { id: '', title: '样板 项目' }],
  ['项目创建成功\n项目名称: 样板', { status: 99, data: { status: 99, planId: 8 } }, { id: '8', title: '样板' }],
  ['好的', { status: 99, itemId: 9, projectName: '样板' }, { id: '9', title: '样板' }],
  ['项目名称：样板', undefined, undefined],
])('%j with the push %j leads to the plan %j', (text, data, plan) => {
  const { answer, push, card } = talk(text)
  detectProjectCreated(answer)
  if (data) push(10, data)
  if (plan) expect(card('createdPlan')).toMatchObject(plan)
  else expect(card('createdPlan')).toBeUndefined()
})

test('plans are read in all their forms', () => {
  const { push, card } = talk()
  push(8, JSON.stringify([{ name: '快', process: ['问', '做'] }, { steps: ['做'] }, { description: '说' }, '直接做']))
  expect(card('plans')).toMatchObject({
    plans: [
      { name: '快', steps: '问 -> 做' },
      { name: '', steps: '做' },
      { name: '', steps: '说' },
      { name: '', steps: '直接做' },
    ],
  })
  push(8, '{"broken')
  expect(card('plans')).toMatchObject({ plans: [] })
})

test('cards keep their order, the first project and the team that is known', () => {
  const { conversation, answer, push, card } = talk()
  push(10, { status: 1 })
  push(9, '77')
  push(6, '一')
  push(6, '二')
  push(4, [])
  expect(answer.parts.map(({ kind }) => kind)).toEqual(['answer', 'project', 'team', 'tasks', 'nextStep'])
  expect(card('project')).toMatchObject({ content: '一' })
  conversation.addTurn({ parts: [{ kind: 'text', text: '换人' }] })
  push(9, {})
  expect(conversation.messages.at(-1)!.parts).toMatchObject([{ kind: 'team', teamId: '77' }])
})
