/*
 * Mounts the layer and checks how a back press treats what is on the screen: it turns down a plain
 * question, leaves one without a cancel button or marked `mustAnswer` open, and reaches only the
 * upper of two. Once nothing is left to answer, the last press goes to the pages and leads from
 * the form to home.
 */
import { createApp, nextTick } from 'vue'
import { expect, test } from 'vitest'
import { translateText } from '@/i18n'
import { chooseAction, confirm } from '@/platform/feedback'
import { currentRoute, openPage, pressBack, relaunch, setPageRoutes } from '@/platform/pages'
import QuestionLayer from './QuestionLayer.vue'

setPageRoutes([{ path: 'home', isTabBar: true, isQuit: true }, { path: 'form' }])

/** The answer to a question that is on the screen, once `act` has been done. */
async function answerTo<Answer>(answer: Promise<Answer>, act: () => unknown): Promise<Answer | 'open'> {
  await nextTick()
  act()
  await nextTick()
  // An answer given by `act` settles before a timer can fire, so it wins; a question still waiting
  // yields 'open' instead of hanging the test.
  return Promise.race([answer, new Promise<'open'>(resolve => setTimeout(resolve, 0, 'open'))])
}

test('a back press answers what lies on top, as far as it may, and leaves the page below alone', async () => {
  relaunch('home')
  openPage('form')
  const app = createApp(QuestionLayer)
  app.config.globalProperties.$t = translateText
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  const press = (name: string) =>
    [...root.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === name)!.click()

  expect(await answerTo(confirm({ text: '放弃修改？' }), pressBack)).toBe(false)
  expect(await answerTo(confirm({ text: '请升级', cancelText: false }), pressBack)).toBe('open')
  const draft = confirm({ text: '存草稿？', mustAnswer: true })
  expect(await answerTo(draft, pressBack)).toBe('open')
  // Still the same promise: the back press above has not settled it.
  expect(await answerTo(draft, () => press('取消'))).toBe(false)

  const choice = chooseAction(['复制', '删除'])
  await nextTick()
  expect(await answerTo(confirm({ text: '确认删除？' }), pressBack)).toBe(false)
  // The answer is the position in the list, so '删除' gives 1.
  expect(await answerTo(choice, () => press('删除'))).toBe(1)

  pressBack()
  expect(currentRoute()).toBe('home')
})
