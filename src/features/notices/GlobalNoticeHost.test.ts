import { createApp, nextTick } from 'vue'
import { beforeEach, expect, test } from 'vitest'
import { clearGlobalNotices, upsertGlobalNotice } from '@/core/notices'
import { translateText } from '@/i18n'
import GlobalNoticeHost from './GlobalNoticeHost.vue'

const app = createApp(GlobalNoticeHost)
app.config.globalProperties.$t = translateText
app.mount(document.body.appendChild(document.createElement('div')))

const buttons = () => [...document.querySelectorAll('button')].map(button => button.textContent?.trim())
const chosen = () => document.querySelector('[aria-pressed=true]')?.textContent?.trim()
const text = () => [...document.querySelectorAll('p > *')].map(line => line.textContent).join(' ')

beforeEach(clearGlobalNotices)

test.each([
  [{ status: 1 }, '融资计划书 已完成', '详情'],
  [{ status: 3 }, '融资计划书 已失败', '重新生成'],
  [{ status: 5 }, '融资计划书 已失败', '重新生成'],
  [{ type: 'chat' }, '融资计划书', '查看'],
])('%j reads “%s”, with the button “%s”', async (notice, line, action) => {
  upsertGlobalNotice({ id: 1, name: '融资计划书', ...notice })
  await nextTick()
  expect(text()).toBe(line)
  expect(buttons()).toContain(action)
})

test('a new notice is shown at once, and the others keep their numbers', async () => {
  for (const id of [1, 2]) upsertGlobalNotice({ id, status: 1 })
  await nextTick()
  document.querySelector<HTMLElement>('[aria-pressed]')!.click()
  await nextTick()
  expect(chosen()).toBe('任务1')
  upsertGlobalNotice({ id: 'msg_3', type: 'chat', name: '周明远：你好' })
  await nextTick()
  expect(chosen()).toBe('新消息')
  expect(text()).toBe('周明远：你好')
  expect(buttons().slice(0, 3)).toEqual(['任务1', '任务2', '新消息'])
})
