import { createApp, h, nextTick, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { getClientInfo } from '@/core/account'
import { PAGE_ROUTES } from '@/core/routes'
import { translateText } from '@/i18n'
import { currentPage, relaunch, setPageRoutes } from '@/platform/pages'
import DetailQuotaPopup from './DetailQuotaPopup.vue'

vi.mock('@/core/account', () => ({ getClientInfo: vi.fn() }))
setPageRoutes(PAGE_ROUTES)

const popup = ref<InstanceType<typeof DetailQuotaPopup>>()
const onUseExtra = vi.fn()
const app = createApp(() => h(DetailQuotaPopup, { ref: popup, onUseExtra }))
app.config.globalProperties.$t = translateText
app.mount(document.body.appendChild(document.createElement('div')))

const panels = () =>
  [...document.querySelectorAll<HTMLElement>('.van-popup--bottom')].filter(({ style }) => style.display !== 'none')
/** What the open panels say. */
const shown = () => panels().map(({ textContent }) => textContent!.replaceAll(/\s+/g, ''))
const press = (text: string) =>
  panels()
    .flatMap(panel => [...panel.querySelectorAll<HTMLElement>('button, .van-checkbox')])
    .find(({ textContent }) => textContent?.trim() === text)!
    .click()
const withExtra = (tokenOther: number) => ({ code: 200, queryToken: { tokenOther } })

beforeEach(() => {
  relaunch('pages/home/home')
  vi.clearAllMocks()
})

test('a quota that cannot be read is not made up', async () => {
  vi.mocked(getClientInfo).mockRejectedValue({ code: 500 })
  expect(popup.value!.openByQuotaEvent(14, { scene: 'no_extra_quota', estimatedToken: 123_456 })).toBe(true)
  await vi.waitFor(() =>
    expect(shown()).toEqual([expect.stringMatching(/标准用量不足或已用完.*本次生成需要用量12.35万token标准用量刷新--/)]),
  )
  press('等刷新再说')
  await vi.waitFor(() => expect(shown()).toEqual([]))
  expect(popup.value!.openByQuotaEvent(14, {})).toBe(false)
})

test('only the latest question is answered, and its panel waits for the consent', async () => {
  let answerFirst = (_answer: unknown) => {}
  vi.mocked(getClientInfo)
    .mockReturnValueOnce(new Promise(resolve => (answerFirst = resolve)))
    .mockResolvedValueOnce(withExtra(20_000))
  popup.value!.open({})
  const push = { scene: 'EXTRA_CONSENT_REQUIRED', baseTokenId: 3 }
  popup.value!.openByQuotaEvent(14, push)
  await vi.waitFor(() => expect(shown()).toEqual([expect.stringContaining('2万token')]))
  answerFirst(withExtra(990_000))
  await new Promise(resolve => setTimeout(resolve))
  expect(shown()).toEqual([expect.stringContaining('补充用量可用2万token')])

  press('本周期内不再提示，用量不足时自动扣补充用量')
  await nextTick()
  press('使用补充用量')
  expect(onUseExtra).not.toHaveBeenCalled()
  press('本周期内不再提示，用量不足时自动扣补充用量')
  await nextTick()
  press('使用补充用量')
  expect(onUseExtra).toHaveBeenCalledExactlyOnceWith(push)
  expect(shown()).toHaveLength(1)
  popup.value!.close()
  await vi.waitFor(() => expect(shown()).toEqual([]))
})

test('the recharge page learns how much is missing', async () => {
  vi.mocked(getClientInfo).mockResolvedValue(withExtra(0))
  popup.value!.openByQuotaEvent(25, { requiredRechargePercentage: '12.5' })
  await vi.waitFor(() => expect(shown()).toHaveLength(1))
  press('立即充值')
  expect(currentPage()).toMatchObject({
    route: expect.stringContaining('rechargeQuota'),
    query: { requiredRechargePercentage: '12.5' },
  })
})
