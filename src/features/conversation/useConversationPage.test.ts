import { createApp, nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { getConversationHistorySession, getConversationLogList } from '@/api/conversations'
import { appEvents, type AppEvents } from '@/core/events'
import { PAGE_ROUTES } from '@/core/routes'
import { clearSessionState } from '@/core/sessionLife'
import { ANALYSIS_RECORDS } from '@/features/decisions/report/analyses'
import { ORDER_PUSHES, ORDER_RECORDS } from '@/features/generation/orders'
import { shownOverlay } from '@/platform/feedback'
import { currentPage, openPage, pageKey, relaunch, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { FakeSocket } from '@/realtime/fakeSocket'
import { sendWhenIdle } from './handOff'
import { COMMON_PUSHES } from './pushes'
import { keepUntilTaken, keptTurns } from './stored/keptTurns'
import { COMMON_RECORDS } from './stored/storedMessages'
import type { AnswerSink, ConversationRules, Question } from './types'
import { provideConversationPage } from './useConversationPage'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))
vi.mock('@/api/conversations', async original => ({
  ...(await original<object>()),
  getConversationHistorySession: vi.fn(),
  getConversationLogList: vi.fn(async () => []),
}))

setPageRoutes(PAGE_ROUTES)
let sink: AnswerSink
let asked: Question
const stopAnswering = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  clearSessionState()
  storage.remove('kept:unsentMessages')
  storage.remove('kept:unsentQuestions')
  storage.set('authToken', 'token')
  storage.set('clientInfo', { clientAccountId: 7 })
  FakeSocket.all.length = 0
  relaunch('pages/home/home')
})

/** Another AI page on top; the test answers its questions through `sink`. */
function openAiPage(rules: Partial<ConversationRules> = {}) {
  currentPage()!.events.emit('hide')
  openPage('packageQuorvaneai/pages/longConversation/longConversation')
  const page = currentPage()!
  let conversationPage!: ReturnType<typeof provideConversationPage>
  const app = createApp({
    setup() {
      conversationPage = provideConversationPage({
        shows: () => true,
        pushes: {},
        records: {},
        answer: (question, given) => {
          asked = question
          sink = given
          return stopAnswering
        },
        ...rules,
      })
      return () => null
    },
  })
  app.provide(pageKey, page)
  app.mount(document.createElement('div'))
  page.events.emit('show')
  return Object.assign(conversationPage, { window: page, leave: () => app.unmount() })
}

const stores = (...contents: object[]) =>
  vi.mocked(getConversationHistorySession).mockResolvedValue({ contents, memoryId: '5', selectedType: 1 })
const isAwaited = ({ conversation }: ReturnType<typeof openAiPage>) => conversation.turns.at(-1)!.state === 'unheard'
const question = { role: 'USER', content: '问' }
const answer = { role: 'AI', content: '答' }
const texts = (talk: ReturnType<typeof openAiPage>) =>
  talk.conversation.messages.map(({ parts: [part] }) =>
    part?.kind === 'answer' ? part.resultContent : part && 'text' in part ? part.text : part?.kind,
  )

test('a conversation that is opened a second time is the same one, with the answer that is coming', async () => {
  stores(question)
  const first = openAiPage()
  await first.open({ id: '1' })
  first.ask('再问')
  sink.write('一')
  const second = openAiPage()
  await second.open({ id: '1' })
  sink.write('半')
  expect([texts(second), second.canStop]).toEqual([['问', '再问', '一半'], true])

  // It goes on while no page shows it.
  second.leave()
  first.leave()
  const third = openAiPage()
  await third.open({ id: '1' })
  sink.end()
  expect(texts(third)).toEqual(['问', '再问', '一半'])
  third.leave()
})

test('a page hears of tasks until it is closed', () => {
  const showTask = vi.fn()
  const talk = openAiPage({ pushes: { 15: showTask } })
  const tell = () => appEvents.emit('globalExecutionUpdate', { type: 15 } as AppEvents['globalExecutionUpdate'])
  tell()
  talk.leave()
  tell()
  expect(showTask).toHaveBeenCalledOnce()
})

test('what the user is writing outlives the page, also when something else is asked there', async () => {
  const written = { text: '写了一半', label: '专业PPT', quote: '一句话' }
  const first = openAiPage()
  Object.assign(first.draft, written)
  await nextTick()
  expect(first.window.hasDraft?.()).toBeFalsy()
  first.leave()

  const second = openAiPage()
  expect(second.draft).toMatchObject(written)
  stores(question)
  await second.open({ id: '1' })
  sendWhenIdle(second, { text: '别处来的问题', images: ['https://a.example/1.png'] })
  expect(asked.text).toBe('别处来的问题,https://a.example/1.png')
  expect(second.draft).toMatchObject({ ...written, images: [] })

  // One that has to wait is meant for this conversation alone.
  sendWhenIdle(second, { text: '又一个' })
  second.startAnew()
  sink.end()
  await nextTick()
  expect(asked.text).toContain('别处来的问题')
  second.leave()
  const third = openAiPage()
  expect(third.draft).toMatchObject(written)
  third.leave()
})

test.each([
  ['stopped waiting for', () => shownOverlay.value!.stop!()],
  ['left', () => relaunch('pages/home/home')],
])('a conversation that the user has %s does not open later', async (_, leave) => {
  let deliver = () => {}
  vi.mocked(getConversationHistorySession).mockReturnValueOnce(
    new Promise(resolve => (deliver = () => resolve({ contents: [question], memoryId: '5', selectedType: 1 }))),
  )
  const talk = openAiPage()
  const opening = talk.open({ id: '1' })
  await vi.advanceTimersByTimeAsync(15_000)
  leave()
  deliver()
  expect([await opening, texts(talk), shownOverlay.value]).toEqual([undefined, [], undefined])
  talk.leave()
})

test('a question whose answer the app has missed gets it as soon as it is stored, an old one is left alone', async () => {
  stores(question)
  const talk = openAiPage()
  await talk.open({ id: '1', time: Date.now() - 60_000 })
  expect(isAwaited(talk)).toBe(true)
  await vi.advanceTimersByTimeAsync(3000)
  expect(texts(talk)).toEqual(['问'])
  const [shown] = talk.conversation.messages
  stores(question, answer)
  await vi.advanceTimersByTimeAsync(3000)
  expect([texts(talk), isAwaited(talk)]).toEqual([['问', '答'], false])
  expect(talk.conversation.messages[0]).toBe(shown)

  stores(question)
  talk.startAnew()
  await talk.open({ id: '1', time: Date.now() - 3_600_000 })
  expect(isAwaited(talk)).toBe(false)
  talk.leave()
})

test.each([
  ['nobody waits for an answer that was stopped', false, ['问']],
  ['one that may have been paid for can be asked for again', true, ['问', '已停止生成']],
])('%s, also after a restart', async (_, isPaid, shown) => {
  stores(question)
  const talk = openAiPage()
  talk.conversation.id = '5'
  talk.ask('问')
  if (isPaid) {
    sink.end()
    talk.askAgain(talk.conversation.lastTurn.add({ parts: [{ kind: 'text', text: '2 金豆' }] }))
  }
  talk.stop()
  talk.leave()
  const user = storage.get('clientInfo')
  clearSessionState()
  storage.set('clientInfo', user)
  const reopened = openAiPage()
  await reopened.open({ id: '1' })
  expect([texts(reopened), isAwaited(reopened)]).toEqual([shown, false])
  reopened.leave()
})

test('a question that never went out, and the card by which the user goes on, are there after a restart', async () => {
  const before = openAiPage()
  Object.assign(before.conversation, { id: '5', logId: '1' })
  before.ask('问')
  sink.write('答')
  sink.end()
  before.conversation.lastTurn.attach({ kind: 'offer', selectedType: 7 })
  await nextTick()
  const user = storage.get('clientInfo')
  const restart = () => {
    clearSessionState()
    Object.entries({ clientInfo: user, authToken: 'token' }).forEach(([key, value]) => storage.set(key, value))
  }
  restart()
  stores(question, answer)
  const talk = openAiPage()
  await talk.open({ id: '1' })
  expect(talk.conversation.messages.at(-1)!.parts).toMatchObject([{ kind: 'answer' }, { kind: 'offer' }])

  talk.ask('再问')
  keepUntilTaken(talk.conversation, { text: '再问' })
  restart()
  const reopened = openAiPage()
  await reopened.open({ id: '1' })
  expect(texts(reopened)).toEqual(['问', '答', '再问', '这个问题还没有发出去。'])
  // The service had it after all.
  stores(question, answer, { role: 'USER', content: '再问' })
  reopened.reload()
  await vi.advanceTimersByTimeAsync(100)
  expect([texts(reopened), isAwaited(reopened), keptTurns().some(({ state }) => state === 'unsent')]).toEqual([
    ['问', '答', '再问'],
    true,
    false,
  ])
  ;[before, talk, reopened].forEach(page => page.leave())
})

test('what the server has stored comes after the running answer, and leaves in place what is on the screen', async () => {
  stores(question, answer, question)
  const talk = openAiPage()
  await talk.open({ id: '1', time: 1 })
  talk.ask('再问')
  sink.write('好')
  const shown = [...talk.conversation.messages]
  const pictured = { ...answer, pushImage: { images: ['https://a.example/1.png'] } }
  stores(
    question,
    pictured,
    question,
    { role: 'USER', content: '再问' },
    { role: 'AI', content: '好' },
    { role: 'AI', content: '对了' },
  )
  talk.reload()
  talk.reload()
  await vi.advanceTimersByTimeAsync(1000)
  expect(texts(talk).at(-1)).toBe('好')
  sink.end()
  await vi.advanceTimersByTimeAsync(1000)
  expect(texts(talk)).toEqual(['问', '答', '问', '再问', '好', '对了'])
  expect(talk.conversation.messages.slice(0, 5).map(({ id }) => id)).toEqual(shown.map(({ id }) => id))
  expect(talk.conversation.messages[1]!.parts).toHaveLength(2)
  talk.leave()
})

test('what is said meanwhile does not wait for an analysis, which goes on where it stands', async () => {
  const record = (currentPlanning: string) => ({
    role: 'AI',
    type: 22,
    data: JSON.stringify({ taskId: 't', planning: ['甲', '乙'], currentPlanning, versions: [{ status: 0 }] }),
  })
  stores(question, record('甲'))
  const talk = openAiPage({ records: ANALYSIS_RECORDS })
  await talk.open({ id: '1' })
  const [, message] = talk.conversation.messages
  talk.conversation.begin({ refusal: '正在分析中，请稍候', message })
  stores(question, record('乙'), { role: 'AI', content: '到时间了' })
  talk.reload()
  await vi.advanceTimersByTimeAsync(1000)
  expect(talk.conversation.messages).toMatchObject([{}, { parts: [{ analysis: { activeStep: 1 } }] }, {}])
  expect(talk.conversation.messages[1]).toBe(message)
  talk.leave()
})

test('whoever asks on gets both answers, each with what it brings, and the first as soon as the service has ended it', async () => {
  const talk = openAiPage({ pushes: COMMON_PUSHES, records: COMMON_RECORDS })
  FakeSocket.latest.open()
  const recommend = (id: number) => FakeSocket.latest.receive({ type: 7, data: [{ id }] })
  const send = (text: string) => {
    talk.draft.text = text
    talk.send()
    return sink
  }
  const first = send('一')
  first.write('先看装机规')
  stopAnswering.mockReturnValueOnce(true)
  const second = send('二')
  expect(talk.conversation.turns.map(({ state }) => state)).toEqual(['over', 'unheard', 'answering'])

  const whole = { role: 'AI', type: 2, content: '先看装机规模', careerRecommendationVos: [{ id: 3101 }] }
  stores({ role: 'USER', content: '一' }, { role: 'USER', content: '二' }, whole)
  talk.conversation.id = '5'
  talk.conversation.logId = '1'
  first.overhear()
  recommend(3101)
  await vi.advanceTimersByTimeAsync(100)
  expect(texts(talk)).toEqual(['一', '先看装机规模', '二', undefined])
  second.write('好的')
  second.end()
  recommend(3102)
  await vi.advanceTimersByTimeAsync(0)
  expect(talk.conversation.turns.map(({ replies }) => replies.flatMap(({ parts }) => parts))).toMatchObject([
    [],
    [{ kind: 'answer' }, { items: [{ id: 3101 }] }],
    [{ kind: 'answer' }, { items: [{ id: 3102 }] }],
  ])
  talk.leave()
})

test('what an answer costs stands in its place on every page', () => {
  const talk = openAiPage()
  FakeSocket.latest.open()
  talk.ask('设计一张海报')
  FakeSocket.latest.receive({ type: 14, data: { bizType: 3, price: 200 } })
  expect(talk.conversation.messages).toMatchObject([{}, { parts: [{ kind: 'price', price: 200 }] }])
  expect([talk.canStop, talk.conversation.turns[1]!.state]).toEqual([false, 'stopped'])
  talk.leave()
})

test('a price that comes after the next question stands below its own, and takes no other answer away', async () => {
  const talk = openAiPage({ records: COMMON_RECORDS })
  FakeSocket.latest.open()
  const bill = { bizType: 3, price: 200 }
  const poster = { role: 'USER', content: '设计一张海报' }
  stores(poster, { role: 'AI', type: 14, data: JSON.stringify(bill) }, { role: 'USER', content: '问' })
  Object.assign(talk.conversation, { id: '5', logId: '1' })
  for (const text of [poster.content, '问']) {
    stopAnswering.mockReturnValueOnce(true)
    talk.draft.text = text
    talk.send()
  }
  FakeSocket.latest.receive({ type: 14, data: bill })
  await vi.advanceTimersByTimeAsync(1000)
  sink.write('答')
  expect(texts(talk)).toEqual([poster.content, 'price', '问', '答'])
  expect(talk.conversation.turns.map(({ state }) => state)).toEqual(['over', 'stopped', 'answering'])
  talk.leave()
})

test('an offer that comes late stands below its own question, and the next one gets its answer', async () => {
  const talk = openAiPage({ pushes: ORDER_PUSHES })
  FakeSocket.latest.open()
  talk.ask('做一份PPT')
  sink.write('好的')
  sink.end()
  talk.ask('价格怎么样')
  FakeSocket.latest.receive({ type: 13, data: { bizType: 9 } })
  await vi.advanceTimersByTimeAsync(0)
  sink.write('面议')
  expect(texts(talk)).toEqual(['做一份PPT', '好的', 'order', '价格怎么样', '面议'])
  talk.leave()
})

test('cards go where the stored talk has them, however late they come, also on a phone that has not asked', async () => {
  const [ppt, next] = ['做一份PPT', '价格怎么样'].map(content => ({ role: 'USER', content }))
  const order = { bizType: 9, name: '介绍', price: 1000 }
  const showTeam: ConversationRules['pushes'][number] = ({ turn }) => void turn.attach({ kind: 'team', teamId: '7' })
  const talk = openAiPage({
    pushes: { ...COMMON_PUSHES, ...ORDER_PUSHES, 9: showTeam },
    records: { ...COMMON_RECORDS, ...ORDER_RECORDS },
  })
  FakeSocket.latest.open()
  Object.assign(talk.conversation, { id: '5', logId: '1' })
  for (const text of [ppt!.content, next!.content]) {
    await vi.advanceTimersByTimeAsync(60_000)
    talk.ask(text)
    sink.write(`关于${text}`)
    sink.end()
  }
  const offered = [ppt!, { role: 'AI', content: '关于做一份PPT' }, { role: 'AI', type: 13, data: JSON.stringify(order) }]
  const answered = { role: 'AI', content: '关于价格怎么样' }
  stores(...offered, next!, answered)
  FakeSocket.latest.receive({ type: 13, data: order })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(texts(talk)).toEqual([ppt!.content, '关于做一份PPT', 'order', next!.content, '关于价格怎么样'])

  const items = [{ id: 3101 }]
  stores(...offered, next!, answered, question, { ...answer, type: 2, careerRecommendationVos: items })
  FakeSocket.latest.receive({ type: 7, data: items })
  await vi.advanceTimersByTimeAsync(0)
  expect(talk.conversation.messages.slice(-3)).toMatchObject([{ parts: [{ kind: 'answer' }] }, {}, { parts: [{}, { items }] }])
  expect(talk.conversation.messages.at(-3)!.parts).toHaveLength(1)

  // The server does not store this one.
  stores(...offered, next!, answered, question, answer, { role: 'USER', content: '组队' }, { role: 'AI', content: '好的' })
  FakeSocket.latest.receive({ type: 9 })
  await vi.advanceTimersByTimeAsync(0)
  expect(talk.conversation.messages.at(-1)!.parts).toMatchObject([{ resultContent: '好的' }, { kind: 'team' }])
  talk.leave()
})

test('a price is paid by replacing the last question, unless that would delete another answer', async () => {
  const talk = openAiPage({ records: COMMON_RECORDS })
  FakeSocket.latest.open()
  const price = (price: number) => FakeSocket.latest.receive({ type: 14, data: { bizType: 3, price } })
  const bill = { role: 'AI', type: 14, data: '{"bizType":3,"price":200}' }
  const poster = { role: 'USER', content: '设计一张海报' }
  const cost = () => talk.conversation.messages.findLast(({ parts }) => parts.some(({ kind }) => kind === 'price'))
  stores(question, poster, bill, answer)
  stopAnswering.mockReturnValueOnce(true)
  talk.conversation.id = '5'
  talk.conversation.logId = '1'
  talk.draft.text = '问'
  talk.send()
  sink.write('答')
  talk.draft.text = poster.content
  talk.send()
  price(200)
  await vi.advanceTimersByTimeAsync(3000)
  expect(talk.conversation.turns.map(({ replies }) => replies.flatMap(({ parts }) => parts.map(({ kind }) => kind)))).toEqual([
    [],
    ['answer'],
    ['price'],
  ])

  // It is asked anew, and paid for once the same price has come.
  talk.askAgain(cost())
  expect([asked.isRepeated, asked.isAgreed, talk.conversation.turns.length]).toEqual([undefined, undefined, 4])
  stores(question, poster, bill, answer, poster, bill)
  price(200)
  await vi.advanceTimersByTimeAsync(0)
  expect([asked.isRepeated, asked.isAgreed, talk.conversation.turns.length]).toEqual([true, true, 4])
  expect(texts(talk)).toEqual(['问', '答', poster.content, undefined])
  asked.isAgreed = false
  price(200)
  await vi.advanceTimersByTimeAsync(0)
  expect(asked.isAgreed).toBe(false)
  stores(question, poster, bill, answer, poster, { ...bill, data: '{"bizType":3,"price":300}' })
  price(300)
  await vi.advanceTimersByTimeAsync(0)
  expect(cost()?.parts).toMatchObject([{ price: 300 }])
  talk.leave()
})

test('whoever has agreed to a price and asked on before it came gets that answer next', async () => {
  const poster = { role: 'USER', content: '设计一张海报' }
  const bill = { role: 'AI', type: 14, data: '{"bizType":3,"price":200}' }
  const earlier: object[] = [poster, bill, question, answer]
  stores(...earlier)
  const talk = openAiPage({ records: COMMON_RECORDS })
  await talk.open({ id: '1' })
  FakeSocket.latest.open()
  talk.askAgain(talk.conversation.messages[1])
  talk.draft.text = '再问'
  talk.send()
  earlier.push(poster, bill, { role: 'USER', content: '再问' })
  stores(...earlier)
  const price = () => FakeSocket.latest.receive({ type: 14, data: { bizType: 3, price: 200 } })
  price()
  await vi.advanceTimersByTimeAsync(0)
  expect(asked.text).toBe('再问')
  sink.write('再答')
  sink.end()
  await vi.advanceTimersByTimeAsync(0)
  expect([asked.text, asked.isRepeated]).toEqual([poster.content, undefined])
  stores(...earlier, { role: 'AI', content: '再答' }, poster, bill)
  price()
  await vi.advanceTimersByTimeAsync(0)
  expect([asked.text, asked.isRepeated, asked.isAgreed]).toEqual([poster.content, true, true])
  talk.leave()
})

test('whoever comes back sees what another phone has asked meanwhile', async () => {
  stores(question, answer)
  const talk = openAiPage()
  await talk.open({ id: '1' })
  stores(question, answer, { role: 'USER', content: '再问' }, { role: 'AI', content: '再答' })
  talk.window.events.emit('hide')
  talk.window.events.emit('show')
  await vi.advanceTimersByTimeAsync(0)
  expect(texts(talk)).toEqual(['问', '答', '再问', '再答'])
  talk.leave()
})

test('the end of a task is also found when the word of it was lost', async () => {
  const task = (status: number) => ({ role: 'CUSTOM', fileTaskProgressVo: { id: 7, name: '计划书', status } })
  stores(question, answer, task(0))
  const talk = openAiPage({ records: COMMON_RECORDS })
  await talk.open({ id: '1' })
  stores(question, answer, task(1))
  const shown = talk.conversation.messages.at(-1)!
  await vi.advanceTimersByTimeAsync(30_000)
  expect(shown.parts).toMatchObject([{ task: { status: 1 } }])
  talk.leave()
})

test('an answer that the service has lost is looked for, and then the user is told', async () => {
  stores(question)
  const talk = openAiPage()
  await talk.open({ id: '1', time: 1 })
  talk.ask('再问')
  sink.detach('任务已过期')
  await vi.advanceTimersByTimeAsync(4000)
  expect([texts(talk), talk.canStop]).toEqual([['问', '再问'], false])
  await vi.advanceTimersByTimeAsync(1000)
  expect([texts(talk), isAwaited(talk)]).toEqual([['问', '再问', '任务已过期'], false])
  talk.leave()
})

test('the stored id and the pushes follow the page in front, and the name that the service gives', async () => {
  const heard: string[] = []
  const pushes = (name: string) => ({ pushes: { 6: () => void heard.push(name) } })
  const push = () => FakeSocket.latest.receive({ type: 6 })
  const below = openAiPage({ ...pushes('below') })
  const above = openAiPage({ ...pushes('above') })
  above.conversation.id = '81'
  below.ask('问')
  FakeSocket.latest.open()
  push()
  expect([storage.get('currentMemoryId'), FakeSocket.latest.options.url]).toEqual(['81', '/sandbox/ws/agent/common/7/81'])

  // Both show the same conversation: a push is for one of them.
  await below.open({ memoryId: '81', contents: [] })
  expect(below.conversation).toBe(above.conversation)
  above.window.events.emit('hide')
  below.window.events.emit('show')
  above.leave()
  push()
  expect([heard, FakeSocket.latest.isOpen()]).toEqual([['above', 'below'], true])
  below.leave()
})

test('a card asks in its own way, and only when nothing else is asked', () => {
  const [ended, heard] = [vi.fn(), vi.fn()]
  const talk = openAiPage({ refuse: ({ files }) => (files.length ? '请稍候' : undefined), onEnd: heard })
  Object.assign(talk.draft, { text: '草稿', files: [{ name: 'a.pdf', url: 'https://a.example/a.pdf' }] })
  expect(talk.ask('继续')).toBe(false)
  expect(talk.ask('请分析', { sent: '全文', rules: { isDeepThinking: () => true, onEnd: ended } })).toBe(true)
  expect([asked.text, talk.draft.text, talk.draft.files.length]).toEqual(['全文', '草稿', 1])
  expect(talk.ask('再来', { sent: '再来' })).toBe(false)
  sink.write('想')
  expect(talk.conversation.messages.at(-1)).toMatchObject({ parts: [{ thinkContent: '想' }] })
  sink.end()
  expect([texts(talk), ended.mock.calls]).toEqual([['请分析', '想'], [[talk.conversation.messages.at(-1), true]]])
  expect(heard.mock.calls).toEqual(ended.mock.calls)

  talk.draft.files = []
  Object.assign(talk.draft, { images: ['https://a.example/a.png'] })
  talk.send()
  expect(asked).toMatchObject({
    text: '草稿,https://a.example/a.png',
    draft: { text: '草稿', images: ['https://a.example/a.png'] },
  })
  talk.leave()
})

test('where questions go one by one, the next waits in the composer', () => {
  const talk = openAiPage({ oneByOne: true })
  for (const text of ['一', '二']) {
    talk.draft.text = text
    talk.send()
  }
  expect([texts(talk), talk.draft.text]).toEqual([['一', undefined], '二'])
  sink.write('好')
  sink.end()
  talk.send()
  expect(texts(talk)).toEqual(['一', '好', '二', undefined])
  talk.leave()
})

test('records that another page has brought along need not be fetched, others are found by the conversation', async () => {
  vi.mocked(getConversationHistorySession).mockClear()
  const talk = openAiPage()
  await talk.open({ memoryId: '5', contents: [question, answer] })
  expect([texts(talk), talk.conversation.id]).toEqual([['问', '答'], '5'])
  expect(getConversationHistorySession).not.toHaveBeenCalled()

  vi.mocked(getConversationLogList).mockResolvedValueOnce([{ id: '31', memoryId: '6' } as never])
  await talk.open({ memoryId: '6' })
  expect(getConversationHistorySession).toHaveBeenCalledWith('31', true)
  talk.leave()
})

test('a question that is asked again goes out as it did, in place of what stood there', async () => {
  const talk = openAiPage()
  expect(talk.askAgain()).toBe(false)
  Object.assign(talk.draft, { text: '按这张图做', label: '专业PPT', images: ['https://a.example/1.png'] })
  talk.send()
  const first = asked
  sink.end()
  const word = talk.conversation.lastTurn.add({ parts: [{ kind: 'notice', text: '用量已用完' }] })
  talk.draft.text = '正在写'
  expect(talk.askAgain(word)).toBe(true)
  expect(asked).toMatchObject({ text: first.text, isRepeated: true, draft: { label: '专业PPT', images: first.draft!.images } })
  sink.write('好')
  expect(texts(talk)).toEqual(['pictures', '好'])
  expect(talk.draft.text).toBe('正在写')
  sink.end()

  // An older one stays where it was asked.
  talk.send()
  sink.end()
  talk.askAgain(talk.conversation.messages[1])
  expect(asked.text).toBe(first.text)
  expect(texts(talk)).toEqual(['pictures', undefined, '正在写'])
  sink.end()

  // Also a stored one.
  stores({ role: 'USER', content: first.text })
  await talk.open({ id: '9' })
  talk.askAgain()
  expect(asked.text).toBe(first.text)
})
