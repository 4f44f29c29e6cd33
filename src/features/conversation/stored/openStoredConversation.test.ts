import { beforeEach, expect, test } from 'vitest'
import { PAGE_ROUTES } from '@/core/routes'
import { currentPage, relaunch, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { openStoredConversation, takeStoredConversation } from './openStoredConversation'

setPageRoutes(PAGE_ROUTES)
beforeEach(() => {
  localStorage.clear()
  relaunch('pages/home/home')
})

const question = { role: 'USER', content: '先贷款还是先融资？' }
const answer = { role: 'AI', content: '先贷款 & 后融资' }
const report = { role: 'AI', type: 5, content: '报告' }
const found = { memoryId: 'm1', executeTaskId: '7' }
const fromHistory = { ...found, isFromHistory: 'true' }

test.each([
  [2, [question], /humanMachine$/, { contents: JSON.stringify([question]), ...fromHistory }],
  [2, [], /humanMachine$/, { contents: '', ...fromHistory }],
  [5, [question, answer], /treedialectical$/, { content: '用户: 先贷款还是先融资？\n\nAI: 先贷款 & 后融资', ...fromHistory }],
  [5, [question, { role: 'AI', content: '深度研究完成' }, report], /longConversation$/, { executeTaskId: '7' }],
  [72, [question], /generateContent$/, { type: 'aiAgentVideo', ...fromHistory }],
  [undefined, [question], /longConversation$/, { executeTaskId: '7' }],
  [8, [question], /longConversation$/, { executeTaskId: '7' }],
])('a conversation of type %s opens on its page', (selectedType, contents, route, query) => {
  expect(openStoredConversation({ ...found, selectedType, contents })).toBe(true)
  expect(currentPage()).toMatchObject({ route: expect.stringMatching(route), query })
})

test('records wait for their page, an entry of the history for the long conversation', () => {
  storage.set('researchDebateHistoryContents', [answer])
  openStoredConversation({ memoryId: 'm1', selectedType: 4, contents: [] })
  expect(storage.get('researchDebateHistoryContents')).toEqual([])

  openStoredConversation({ memoryId: 'm1', id: '12', title: '冷链融资', selectedType: 6, contents: [question] })
  expect(storage.get('pendingSelectConversation')).toEqual({ id: '12', memoryId: 'm1', title: '冷链融资' })
  expect(currentPage()?.query).toEqual({})
})

test.each([
  [2, [question]],
  [4, [question, answer]],
  // Its page gets a transcript; the records have to be fetched.
  [5, undefined],
])('a page finds what it was opened with: type %s', (selectedType, contents) => {
  expect(takeStoredConversation()).toBeUndefined()
  openStoredConversation({ memoryId: 'm1', selectedType, contents: contents ?? [question, answer] })
  expect(takeStoredConversation()).toEqual({ memoryId: 'm1', contents })
  expect(storage.get('researchDebateHistoryContents')).toBeUndefined()
})
