import { expect, test, vi } from 'vitest'
import { pushGenerationSuccess } from '@/api/account'
import { createConversation } from '@/features/conversation/conversation'
import { TASK_PUSHES, taskPart } from '@/features/conversation/tasks'
import { storage } from '@/platform/storage'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { classifyGenerationType, withGenerationNotices } from './generationNotices'

test.each([
  [{ generationType: ' Poster ' }, '', '', 'poster'],
  [{ name: '宣传片的脚本' }, 'image', '', 'video'],
  [{ name: 'Business Plan 2027' }, 'report', '', 'business_plan'],
  [{ description: 'https://a.cn/b.pdf?x=1' }, '', '', 'report'],
  [{}, 'image', '广告落地页', 'landing_page'],
  [{}, 'image', '', 'image'],
  [{ name: '方案' }, '5', '', ''],
])('%j with %j and %j counts as %j', (payload, fallback, context, type) => {
  expect(classifyGenerationType(payload, fallback, context)).toBe(type)
})

vi.mock('@/api/account', () => ({ pushGenerationSuccess: vi.fn(async () => false) }))

test('a finished task is reported once, in the conversation that shows it', () => {
  storage.set('clientInfo', { clientAccountId: 7 })
  const conversation = createConversation()
  conversation.lastTurn.add({ parts: [taskPart({ id: 5, name: '季度总结', type: 0, status: 0 })] })
  const pushes = withGenerationNotices(TASK_PUSHES)
  const hear = (type: number, data: object) => pushes[type]!({ type, data, frame: {}, turn: conversation.lastTurn }, conversation)
  hear(AGENT_SOCKET_TYPES.EXECUTION_PROGRESS, { id: 5, type: 0, status: 1 })
  // The app passes a push on with its own number as `type`.
  hear(AGENT_SOCKET_TYPES.EXECUTION_END, { id: 5, type: AGENT_SOCKET_TYPES.EXECUTION_END, kind: 0, status: 1 })
  hear(AGENT_SOCKET_TYPES.EXECUTION_PROGRESS, { id: 6, memoryId: 'another', type: 1, status: 1 })
  expect(vi.mocked(pushGenerationSuccess).mock.calls).toEqual([['7', 'ppt']])
})
