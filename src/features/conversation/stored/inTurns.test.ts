import { beforeEach, expect, test } from 'vitest'
import type { Fields } from '@/core/answer'
import { splitThinkResult } from '@/features/answers/answerText'
import { createConversation } from '@/features/conversation/conversation'
import type { Conversation, TurnState } from '@/features/conversation/types'
import { storage } from '@/platform/storage'
import { inTurns } from './inTurns'
import { keep } from './keptTurns'

const [long, short] = ['先看装机规模和价格，再分场景比较。', '交期是七天，可以加急。']
const ask = (content: string) => ({ role: 'USER', content })
const say = (content: string) => ({ role: 'AI', content })
const offer = { role: 'AI', type: 13, data: '{"bizType":9}' }
const price = { role: 'AI', type: 14, data: '{"bizType":3,"price":200}' }

/** The second question was asked while the first was being answered; `heard` of each, in the state that it is in. */
function overlap(...heard: [string, TurnState][]): Conversation {
  const conversation = createConversation('7')
  heard.forEach(([words, state], i) => {
    conversation.addTurn({ parts: [{ kind: 'text', text: `问${i + 1}` }], sent: { text: `问${i + 1}` } })
    if (words) conversation.lastTurn.add({ parts: [{ kind: 'answer', ...splitThinkResult(words) }] })
    Object.assign(conversation.lastTurn, { state, begunAt: 1, begins: words.slice(0, 40) })
  })
  return conversation
}
const brief = ({ role, content, type }: Fields) => (role === 'USER' ? String(content) : (type ?? String(content).slice(0, 2)))

beforeEach(() => storage.remove('kept:unsentQuestions'))

test.each<[string, [string, TurnState][], Fields[], string]>([
  [
    'ended last',
    [
      [long.slice(0, 8), 'unheard'],
      [short, 'over'],
    ],
    [say(short), say(long)],
    '问1 先看 问2 交期',
  ],
  [
    'ended first',
    [
      [long.slice(0, 8), 'unheard'],
      ['', 'answering'],
    ],
    [say(long)],
    '问1 先看 问2',
  ],
  [
    'had not begun',
    [
      ['', 'unheard'],
      [short, 'over'],
    ],
    [say(short), say(long)],
    '问1 先看 问2 交期',
  ],
  [
    'had not begun, nor has the second, which is followed',
    [
      ['', 'unheard'],
      ['', 'answering'],
    ],
    [say(long)],
    '问1 先看 问2',
  ],
  [
    'has brought an offer',
    [
      [long, 'unheard'],
      [short, 'over'],
    ],
    [say(long), offer, say(short)],
    '问1 先看 13 问2 交期',
  ],
  [
    'is over, while the second has a price',
    [
      [long, 'unheard'],
      ['', 'stopped'],
    ],
    [price, say(long)],
    '问1 先看 问2 14',
  ],
  [
    'has failed',
    [
      ['', 'over'],
      [short, 'over'],
    ],
    [say(short), say('问1还差一点')],
    '问1 问2 交期 问1',
  ],
  [
    'was stopped',
    [
      ['', 'stopped'],
      [short, 'over'],
    ],
    [say(short), say('还有一点')],
    '问1 问2 交期 还有',
  ],
])('where the first answer %s, each stands behind its own question', (_, heard, answers, sorted) => {
  const records = [ask('问1'), ask('问2'), ...answers]
  expect(
    inTurns(records, overlap(...heard))
      .map(brief)
      .join(' '),
  ).toBe(sorted)
})

test('answers that began only after the next question are told apart by what was overheard', () => {
  const conversation = overlap(['', 'unheard'], ['', 'unheard'], ['好的', 'over'])
  keep(conversation, conversation.turns[1]!, { begins: long.slice(0, 9) })
  keep(conversation, conversation.turns[2]!, { begins: short.slice(0, 9) })
  const records = [ask('问1'), ask('问2'), ask('问3'), say('好的'), say(short), say(long)]
  expect(inTurns(records, conversation).map(brief).join(' ')).toBe('问1 先看 问2 交期 问3 好的')
})

test('another phone tells answers apart by what they are about, and what was ordered by its offer', () => {
  const task = { role: 'CUSTOM', fileTaskProgressVo: { id: 7, type: 0 } }
  const records = [
    ask('早'),
    say('早上好'),
    ask('看装机规模'),
    ask('交期多久'),
    ask('做一份PPT'),
    say(short),
    say('关于PPT，先定主题。'),
    offer,
    say(long),
    ask('谢谢'),
    say('不客气'),
    task,
  ]
  const sorted = inTurns(records, createConversation('7')).map(record => (record === task ? 'task' : brief(record)))
  expect(sorted.join(' ')).toBe('早 早上 看装机规模 先看 交期多久 交期 做一份PPT 关于 13 task 谢谢 不客')
  for (const [stored, expected] of [
    [[ask('看装机规模'), ask('设计海报'), price, say(long)], '看装机规模 先看 设计海报 14'],
    [[ask('看装机规模'), ask('交期多久'), ask('先比较价格'), say(short), say(long)], '看装机规模 先看 交期多久 交期 先比较价格'],
    [
      [ask('看装机规模'), ask('交期多久'), ask('先比较价格'), say(short), say('三年以上经验。')],
      '看装机规模 交期多久 交期 先比较价格 三年',
    ],
    [
      [ask('看装机规模'), ask('交期多久'), say(short), ask('写计划书'), say('计划书先定主题。'), say('好的，开始生成文档。')],
      '看装机规模 交期多久 交期 写计划书 计划 好的',
    ],
  ] as const)
    expect(inTurns(stored, createConversation('7')).map(brief).join(' ')).toBe(expected)
})

test('an analysis stays where the phone has it, though others were asked since', () => {
  const conversation = overlap(['好的，开始分析', 'over'], [short, 'over'])
  conversation.turns[1]!.add({ parts: [{ kind: 'analysis', analysis: { taskId: 't' } } as never] })
  const analysis = { role: 'AI', type: 22, data: '{"taskId":"t"}' }
  const records = [ask('问1'), say('好的，开始分析'), ask('问2'), say(short), analysis]
  expect(inTurns(records, conversation).map(brief).join(' ')).toBe('问1 好的 22 问2 交期')
})

test('another phone finds each question its answer also where the next was asked before it came', () => {
  const records = [
    ask('看装机规模'),
    ask('交期多久'),
    say(long),
    ask('选团队'),
    say(short),
    say('三年以上经验。'),
    ask('谢谢'),
    say('不客气'),
  ]
  expect(inTurns(records, createConversation('7')).map(brief).join(' ')).toBe(
    '看装机规模 先看 交期多久 交期 选团队 三年 谢谢 不客',
  )
  // One that has none takes no other's.
  records.splice(2, 1)
  records.splice(3, 1)
  expect(inTurns(records, createConversation('7')).map(brief).join(' ')).toBe('看装机规模 交期多久 选团队 三年 谢谢 不客')
})

test('the phone knows them again after a restart, and another one leaves them as they are', () => {
  const records = [ask('问1'), ask('问2'), say(short), say(long)]
  const sorted = () => inTurns(records, createConversation('7')).map(brief).join(' ')
  expect(sorted()).toBe('问1 问2 交期 先看')
  const conversation = overlap(['', 'unheard'], [short, 'over'])
  keep(conversation, conversation.turns[1]!, { begins: long.slice(0, 9) })
  expect(sorted()).toBe('问1 先看 问2 交期')
})
