import { createApp, h, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { translateText } from '@/i18n'
import { createBus } from '@/platform/bus'
import { pageKey, type Page } from '@/platform/pages'
import InviteSuccessPopup from './InviteSuccessPopup.vue'

const endConfetti = vi.fn()
vi.mock('@/platform/confetti', () => ({ throwConfetti: () => endConfetti }))
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  whenInFront: (_page: Page, run: () => void) => run(),
}))

const page = { events: createBus() } as unknown as Page
const popup = ref<InstanceType<typeof InviteSuccessPopup>>()
const host = document.body.appendChild(document.createElement('div'))
const app = createApp({ render: () => h(InviteSuccessPopup, { ref: popup }) })
app.config.globalProperties.$t = translateText
app.provide(pageKey, page).mount(host)

test.each([
  [{ maskedPhone: '138****6688', drawCount: 2.9 }, '138****6688', '2'],
  [{ maskedPhone: '', drawCount: -1 }, '******', '0'],
  [{ drawCount: 'x' }, '******', '0'],
  [{}, '******', '0'],
])('%j celebrates %s with %s draws', async (given, phone, draws) => {
  popup.value!.open(given)
  await nextTick()
  expect(host.querySelector('strong')!.textContent).toBe(phone)
  expect(host.textContent).toContain(`${draws}抽奖次数`)
})

test('no confetti outlives its popup, the next celebration or its page', () => {
  for (const end of [
    () => popup.value!.open({}),
    () => popup.value!.close(),
    () => page.events.emit('hide'),
    () => app.unmount(),
  ]) {
    popup.value!.open({})
    endConfetti.mockClear()
    end()
    expect(endConfetti).toHaveBeenCalled()
  }
})
