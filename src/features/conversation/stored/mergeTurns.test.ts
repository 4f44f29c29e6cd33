import { expect, test } from 'vitest'
import { splitThinkResult } from '@/features/answers/answerText'
import { createConversation } from '@/features/conversation/conversation'
import type { NewMessage, Part } from '@/features/conversation/types'
import { messageAt } from './identity'

const asked = (text: string): NewMessage => ({ role: 'user', parts: [{ kind: 'text', text }], sent: { text } })
const said = (text: string, ...cards: Part[]): NewMessage => ({
  role: 'ai',
  parts: [{ kind: 'answer', ...splitThinkResult(text) }, ...cards],
})
const failed: NewMessage = { role: 'ai', parts: [{ kind: 'notice', text: '没有网络', retry: () => undefined }] }
const offer: Part = { kind: 'offer', selectedType: 70 }
const form: Part = { kind: 'publishForm', form: '', data: {} as never }
const task = (progress: string): Part => ({ kind: 'task', task: { id: '5', name: '', progress } as never })
const ai = (part: Part): NewMessage => ({ role: 'ai', parts: [part] })

const brief = ({ role, parts }: NewMessage) =>
  (role === 'user' ? '?' : '') +
  parts
    .map(part => {
      if (part.kind === 'answer') return part.resultContent
      return part.kind === 'task' ? `task ${part.task.progress}` : 'text' in part ? part.text : part.kind
    })
    .join('+')

const [one, other] = [
  [asked('一'), said('甲')],
  [asked('二'), said('乙')],
]
const word = said('早上好')

test.each<[string, NewMessage[], NewMessage[], string]>([
  ['a question that was never sent', [...one, asked('二'), failed], [...one, word], '?一 甲 早上好 ?二 没有网络'],
  ['one that others were asked after', [asked('二'), failed, ...one], one, '?二 没有网络 ?一 甲'],
  ['a turn that is not stored yet', [...one, ...other], [...one, word], '?一 甲 早上好 ?二 乙'],
  ['an answer that is not stored yet', [...one, ...other], [...one, other[0]!], '?一 甲 ?二 乙'],
  [
    'a card, also one under an answer',
    [ai(form), asked('一'), said('甲', offer)],
    [...one, word],
    'publishForm ?一 甲+offer 早上好',
  ],
  ['a task that is not stored yet', [...one, ai(task('10'))], one, '?一 甲 task 10'],
  ['what the server has never heard of', [ai(form), ...one], [], 'publishForm ?一 甲'],
  ['the card under half an answer', [asked('一'), said('半', offer)], one, '?一 甲+offer'],
])('%s stays', (_, shown, stored, merged) => {
  const conversation = createConversation('7', shown)
  for (let i = 0; i < 2; i++) {
    conversation.sync(stored)
    expect(conversation.messages.map(brief).join(' ')).toBe(merged)
  }
})

test.each<[string, NewMessage[], NewMessage[], string]>([
  ['an answer that has come after all', [asked('一'), failed], one, '?一 甲'],
  ['a question in other words', [asked('一。'), said('甲'), ...other], [...one, ...other], '?一 甲 ?二 乙'],
  ['a task that went on', [...one, ai(task('10'))], [...one, ai(task('90'))], '?一 甲 task 90'],
  [
    'where an old question was asked once more',
    [...one, asked('二'), said('丙'), ...other],
    [...one, asked('二'), ...other, asked('二'), said('丙')],
    '?一 甲 ?二 乙 ?二 丙',
  ],
  [
    'what belongs to which question',
    [...one, ...other, ai(task('10'))],
    [...one, ai(task('90')), ...other],
    '?一 甲 task 90 ?二 乙',
  ],
  ['the order', [...other, ...one], [...one, ...other], '?一 甲 ?二 乙'],
])('the server knows %s better', (_, shown, stored, merged) => {
  const conversation = createConversation('7', shown)
  conversation.sync(stored)
  expect(conversation.messages.map(brief).join(' ')).toBe(merged)
})

test('what is paid for stays so until the work begins', () => {
  const order = { bizType: '9', name: 'AI PPT', price: 600 }
  const sold = (balance: number, isPaid?: boolean): Part => ({ kind: 'order', order: { ...order, balance, isPaid } as never })
  const found = (isOrdered?: boolean): Part => ({
    kind: 'company',
    company: { name: '恒铝', esId: '', creditCode: '' },
    isOrdered,
  })
  const conversation = createConversation('7', [asked('一'), said('甲', found(true)), asked('二'), ai(sold(900, true))])
  conversation.sync([asked('一'), said('甲', found()), asked('二'), ai(sold(1200))])
  const parts = conversation.messages.flatMap(message => message.parts)
  expect(parts).toContainEqual(expect.objectContaining({ kind: 'company', isOrdered: true }))
  expect(parts.filter(({ kind }) => kind === 'order')).toEqual([sold(900, true)])
})

test('a message is found by the place of its record, and the word that a debate has ended by the report after it', () => {
  const conversation = createConversation('7', [ai(form), ...one])
  conversation.sync([
    { ...asked('一'), place: 1 },
    { ...said('甲'), place: 4 },
    { ...asked('二'), place: 2 },
  ])
  expect([1, 2, 3, 4, 5].map(place => messageAt(conversation, place)).map(message => message && brief(message))).toEqual([
    '?一',
    '?二',
    '甲',
    '甲',
    undefined,
  ])
})

test('what another phone has asked does not take the place of a question that is on its way', () => {
  const conversation = createConversation('7', one)
  const turn = conversation.addTurn(asked('二'))
  turn.state = 'sending'
  conversation.sync([...one, asked('三'), said('丙')])
  expect(conversation.messages.map(brief).join(' ')).toBe('?一 甲 ?三 丙 ?二')
})
