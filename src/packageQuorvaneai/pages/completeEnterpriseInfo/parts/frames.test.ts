import { expect, test } from 'vitest'
import { createConversation } from '@/features/conversation/conversation'
import type { RecordEditor } from '@/features/companies/creditFile/useRecordEditor'
import type { Part } from '@/features/conversation/types'
import { editorsOf, overviewStateOf } from './editing'
import { takeStepFrame } from './frames'
import type { Company } from './steps'

const open = (esId = '7') => {
  const company: Company = { esId, name: '', drafts: {} }
  const conversation = createConversation()
  const take = (step: string, data: object = {}) => takeStepFrame({ type: 45, data: { step, ...data } }, conversation, company)
  const steps = () =>
    conversation.messages.flatMap(({ parts }) => parts).filter((part): part is Part<'creditStep'> => part.kind === 'creditStep')
  return { company, conversation, take, steps }
}

test('a step that the agent shows again is updated in its place, until the user has said something', () => {
  const { conversation, take, steps } = open()
  const shown = () => steps().map(({ words, records }) => [words.split('\n')[0], records.length])
  take('股东信息', { operateType: 1, cardInfo: [] })
  take('股东信息', { operateType: 1, cardInfo: [{ name: '林知夏' }] })
  expect(shown()).toEqual([['资质信息已确认', 1]])
  conversation.addTurn({ parts: [{ kind: 'text', text: '好' }] })
  take('股东信息', { operateType: 1, cardInfo: [] })
  expect(shown()).toEqual([
    ['资质信息已确认', 1],
    ['股东信息已更新', 0],
  ])
})

test('a card that comes too late, of an answer that the user has stopped, gives way to that of the next one', () => {
  const { conversation, take, steps } = open()
  const shown = () => steps().map(({ step }) => step)
  conversation.addTurn({ parts: [{ kind: 'text', text: '公司照片' }] })
  const answer = conversation.lastTurn.add({ parts: [] })
  Object.assign(conversation.lastTurn, { state: 'answering', writes: answer.id })
  take('股东信息')
  take('企业形象')
  expect([shown(), answer.parts.length]).toEqual([['企业形象'], 1])

  take('高管团队', { operateType: 2 })
  editorsOf(steps()[0]!).exec = { isChanged: () => true } as RecordEditor
  take('高管团队', { operateType: 1 })
  expect(steps()[0]!.editing).toBe(true)
  take('股东信息')
  expect(shown()).toEqual(['高管团队', '股东信息'])
})

test('a new overview leaves the form alone that the user has opened in the one before', () => {
  const { company, conversation } = open()
  const show = (name: string) => {
    conversation.addTurn({ parts: [{ kind: 'text', text: '好' }] })
    takeStepFrame({ type: 46, shareholders: [{ name }] }, conversation, company)
    return conversation.messages.flatMap(({ parts }) => parts).filter(part => part.kind === 'creditOverview')
  }
  const [first] = show('林知夏')
  overviewStateOf(first!).editing = { key: 'qual' }
  expect(show('周一恒').map(({ snapshot }) => snapshot.records?.shareholder?.[0]?.name)).toEqual(['周一恒'])
  overviewStateOf(first!).editing = undefined
  expect(show('沈立群')).toHaveLength(2)
})

test('records are read under all their names, and finances are there even when nothing is known of them', () => {
  const { take, steps } = open()
  take('股东信息', { cardInfo: [{ name: '林知夏', ratio: '30%' }] })
  take('财务概况')
  expect(steps().map(({ records }) => records)).toMatchObject([[{ proportion: '30' }], [{ annualRevenue: undefined }]])
})

test.each<[why: string, frame: unknown]>([
  ['no such step', { type: 45, data: { step: '别的' } }],
  ['a company that is no record', { type: 45, data: { step: '工商基础信息', cardInfo: [] } }],
  ['plain text', '股东信息'],
])('not a step: %s', (_, frame) => {
  const { company, conversation } = open()
  expect([takeStepFrame(frame, conversation, company), conversation.messages.length]).toEqual([false, 0])
})

test('without a credit file, a form that the agent shows belongs to the conversation', () => {
  const { company, take, steps } = open('')
  take('高管团队', { operateType: 2, cardInfo: [{ name: '周一恒' }], nextStep: '下一步，企业形象' })
  expect(steps()).toMatchObject([{ esId: '', editing: true, next: '产品/服务信息', records: [{ name: '周一恒' }] }])
  expect(company.drafts.exec).toHaveLength(1)
})
