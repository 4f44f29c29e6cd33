import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpDelete, httpGet, httpPut } from '@/core/request'
import { PAGE_ROUTES } from '@/core/routes'
import { translateText } from '@/i18n'
import { noteOrder } from '@/features/payments/orders'
import { confirm, showToast } from '@/platform/feedback'
import { currentPage, relaunch, setPageRoutes } from '@/platform/pages'
import EnterpriseCreditVerifyFlow from './EnterpriseCreditVerifyFlow.vue'
import { useDeedProof } from './deedProof'
import { buildShareholderChangeLog, buildVerifyOverviewModules } from './overview'
import { buildCreditSnapshot, type CreditSnapshot } from './snapshot'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPut: vi.fn(), httpDelete: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({
  ...(await original<object>()),
  showToast: vi.fn(),
  confirm: vi.fn(),
}))

setPageRoutes(PAGE_ROUTES)
const later = () => new Promise(resolve => setTimeout(resolve, 10))
const said = () => vi.mocked(showToast).mock.calls.map(([toast]) => (typeof toast === 'string' ? toast : toast.text))

let close = () => {}
afterEach(() => close())

let answers: Record<string, unknown>
beforeEach(() => {
  vi.clearAllMocks()
  relaunch('pages/home/home')
  answers = { list: [60, 30].map((proportion, i) => ({ id: i + 1, name: `股东${i}`, proportion, type: '自然人' })) }
  vi.mocked(httpGet).mockImplementation(async path => ({ code: 200, data: answers[path.split('/').at(-1)!] }))
  vi.mocked(httpPut).mockResolvedValue({ code: 200 })
  vi.mocked(httpDelete).mockResolvedValue({ code: 200 })
})

function open() {
  const state = reactive({ snapshot: {} as CreditSnapshot, submitted: false })
  const sheet = { open: vi.fn() }
  const app = createApp({
    render: () =>
      h(EnterpriseCreditVerifyFlow, {
        esId: '7',
        snapshot: state.snapshot,
        submitted: state.submitted,
        'onUpdate:snapshot': (snapshot: CreditSnapshot) => (state.snapshot = snapshot),
        'onSubmit-success': () => (state.submitted = true),
      }),
  })
  app.config.globalProperties.$t = translateText
  app.config.warnHandler = () => {}
  app.provide('enterpriseBeanInsufficientSheet', sheet)
  const host = document.createElement('div')
  app.mount(host)
  close = () => app.unmount()
  const press = async (text: string, place = 0) => {
    const buttons = [...host.querySelectorAll<HTMLElement>('button, van-button')].filter(one => one.textContent?.trim() === text)
    buttons[place]!.click()
    await later()
  }
  return { state, sheet, host, press }
}

test('shares are saved in place once they add up, and the log tells whose have changed', async () => {
  const { state, host, press } = open()
  await press('编辑', 1)
  await press('保存修改')
  expect(said()).toEqual(['持股比例合计需为100%'])
  for (let i = 0; i < 10; i++) {
    host.querySelectorAll<HTMLElement>('[aria-label="增加1%"]')[1]!.click()
    await nextTick()
  }
  await press('保存修改')
  expect(httpPut).toHaveBeenCalledTimes(1)
  expect(host.textContent).toContain('30% → 40%')
  await press('返回概览')
  expect(state.snapshot.records?.shareholder).toHaveLength(2)
  expect(host.textContent).toContain('确认无误，提交核验')
})

test('what could not be loaded is neither saved nor taken for empty; what was deleted is gone', async () => {
  const { state, host, press } = open()
  state.snapshot = { records: { shareholder: [{ name: '林知夏' }] } }
  vi.mocked(httpGet).mockRejectedValueOnce({ code: 500 })
  await press('编辑', 1)
  expect(host.textContent).not.toContain('保存修改')
  await press('返回概览')
  expect(state.snapshot.records?.shareholder).toEqual([{ name: '林知夏' }])

  await press('编辑', 1)
  vi.mocked(confirm).mockResolvedValueOnce(true)
  vi.mocked(httpDelete).mockImplementationOnce(async () => {
    answers.list = (answers.list as object[]).slice(1)
    return { code: 200 }
  })
  await press('删除')
  await press('返回概览')
  expect(state.snapshot.records?.shareholder).toMatchObject([{ name: '股东1' }])
})

test.each(['before', 'when it is offered'])('the file is submitted by whoever has paid for its verification %s', async when => {
  const { state, sheet, press } = open()
  answers.hasconsumecondition = false
  if (when === 'before') sheet.open.mockResolvedValue({ state: 'held' })
  await press('确认无误，提交核验')
  if (when !== 'before') {
    expect(state.submitted).toBe(false)
    noteOrder('P', { esId: '7', paidAt: Date.now() })
    currentPage()!.events.emit('show')
  }
  await vi.waitFor(() => expect(state.submitted).toBe(true))
  await expect(press('编辑')).rejects.toThrow()
})

test('the overview of a file tells what is missing, and the log of changes whose share is another now', () => {
  const modules = buildVerifyOverviewModules({
    photos: ['a'],
    records: { deed: [{ name: '中标', times: '2023-06' }], shareholder: [{ name: '林知夏' }] },
  })
  const rows = Object.fromEntries(modules.map(({ key, rows }) => [key, rows.map(row => row.join(' '))]))
  expect(rows).toMatchObject({ qual: ['暂无资质 —'], shareholder: ['林知夏 —'], image: [], deed: ['中标 2023'] })

  const row = (name: string, from: string, to: string) => ({
    changes: { stored: () => ({ proportion: from }) },
    values: { name, proportion: to },
  })
  expect(buildShareholderChangeLog([row('甲', '40', '35'), row('乙', '60', '60.0'), row('丙', '', '5')])).toEqual([
    { name: '甲', from: '40', to: '35' },
  ])
})

test('the agent may call things otherwise than the file does', () => {
  const { business, photos, records } = buildCreditSnapshot({
    enterpriseInfo: { companyName: '北程科技', regCapital: '500 万元', enterpriseImage: { photos: [{ path: 'a' }, 'b', ''] } },
    qualifications: [{ certName: 'ISO 9001', certUrls: ['scan'] }],
    shareholders: [{ name: '林知夏', ratio: '30%' }],
    financialOverview: { revenueRange: '1亿-5亿' },
  })
  expect([business?.companyName, business?.registeredCapital, photos]).toEqual(['北程科技', '500 万元', ['a', 'b']])
  const rows = buildVerifyOverviewModules({ records }).flatMap(module => module.rows.map(row => row.join(' ')))
  expect(rows).toEqual(expect.arrayContaining(['ISO 9001 已上传', '林知夏 30%', '年营收区间 1亿-5亿', '暂无事迹 —']))
})

test('a proof that is taken back after its answer was lost does not stay on the server', async () => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: { deep: [{ id: 5, name: '中标' }] } })
  const proof = useDeedProof('7', { id: 5, name: '中标' })
  vi.mocked(httpPut).mockRejectedValueOnce(new Error('no answer'))
  await proof.save({ links: ['https://example.com'] })
  expect(proof.isUnsaved).toBe(true)
  await proof.save({ links: [] })
  const sent = vi.mocked(httpPut).mock.calls.map(([, body]) => (body as { reportLink: string }).reportLink)
  expect([sent, proof.isUnsaved]).toEqual([['https://example.com', ''], false])
})

test('a proof that is added while another is saved goes out, too', async () => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: { deep: [{ id: 5, name: '中标' }] } })
  const proof = useDeedProof('7', { id: 5, name: '中标' })
  let answer = () => {}
  vi.mocked(httpPut).mockClear()
  vi.mocked(httpPut).mockImplementationOnce(() => new Promise(resolve => (answer = () => resolve({ code: 200 }))))
  const saving = proof.save({ links: ['https://a.example'] })
  await vi.waitFor(() => expect(httpPut).toHaveBeenCalledOnce())
  void proof.save({ links: [...proof.links, 'https://b.example'] })
  answer()
  await saving
  expect(vi.mocked(httpPut).mock.lastCall![1]).toMatchObject({ reportLink: 'https://a.example https://b.example' })
  expect(proof.links).toEqual(['https://a.example', 'https://b.example'])
})
