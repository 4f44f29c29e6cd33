import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { showToast } from '@/platform/feedback'
import { sendHttp, TransportError } from '@/platform/http'
import { currentRoute, relaunch, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { AskerGone } from './asker'
import { appEvents } from './events'
import { abortableRequest, httpGet, httpPost, request, uploadWithAuth } from './request'
import { PAGE_ROUTES } from './routes'

vi.mock('@/platform/feedback', () => ({ showToast: vi.fn() }))
vi.mock('@/platform/http', async original => ({ ...(await original<typeof import('@/platform/http')>()), sendHttp: vi.fn() }))

const answer = (data: unknown, statusCode = 200) => vi.mocked(sendHttp).mockResolvedValueOnce({ statusCode, headers: {}, data })
const sent = () => vi.mocked(sendHttp).mock.lastCall![0]

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  setPageRoutes(PAGE_ROUTES)
  relaunch('pages/home/home')
})

test.each([
  [{ code: '200' }, undefined],
  [{ code: 0 }, undefined],
  [{ code: null }, undefined],
  [{ code: '' }, undefined],
  [{ code: 'done' }, undefined],
  [['a list'], undefined],
  ['plain text', undefined],
  [{ code: true }, '请求失败'],
  [{ code: 500, msg: '', message: '余额不足' }, '余额不足'],
  [{ code: '401', msg: '请重新登录' }, '请重新登录'],
])('an answer of %j passes, or is refused with its word', async (body, refusal) => {
  answer(body)
  const outcome = await httpPost('/x').then(
    data => ({ data }),
    error => ({ error }),
  )
  expect(outcome).toEqual(refusal ? { error: body } : { data: body })
  expect(vi.mocked(showToast).mock.calls).toEqual(refusal ? [[refusal]] : [])
})

test.each([
  [{ code: 0 }, true, '请求失败'],
  [{ msg: '稍后再试' }, true, '稍后再试'],
  [{ code: '200' }, true, undefined],
  [{ code: 0 }, { zero: true }, undefined],
  [{ code: 500 }, { absent: true }, '请求失败'],
] as const)('an answer of %j to a call that accepts %j', async (body, accept, refusal) => {
  answer(body)
  const outcome = httpPost('/x', {}, { accept })
  await (refusal ? expect(outcome).rejects.toBe(body) : expect(outcome).resolves.toBe(body))
  expect(vi.mocked(showToast).mock.calls).toEqual(refusal ? [[refusal]] : [])
})

test('a form travels as one, everything else as JSON', async () => {
  for (const data of [new URLSearchParams({ a: '1' }), [1], undefined]) {
    answer({})
    await httpPost('/x', data)
    expect(sent().headers).toEqual(data instanceof URLSearchParams ? {} : { 'Content-Type': 'application/json' })
  }
})

test('a silent call keeps a refusal quiet, but not a server fault', async () => {
  answer({ code: 500, msg: '不行' })
  await expect(httpGet('/x', undefined, { silent: true })).rejects.toMatchObject({ code: 500 })
  expect(showToast).not.toHaveBeenCalled()
  answer({ msg: 'ignored' }, 502)
  await expect(httpGet('/x', undefined, { silent: true })).rejects.toMatchObject({ statusCode: 502 })
  expect(showToast).toHaveBeenCalledExactlyOnceWith('请求失败')
  answer({}, 502)
  await expect(httpGet('/x', undefined, { silent: 'wholly' })).rejects.toMatchObject({ statusCode: 502 })
  expect(showToast).toHaveBeenCalledOnce()
})

test('a call that nobody has asked for fails without a word', async () => {
  for (const [data, statusCode] of [[{ code: 500, msg: '不行' }], [{ message: '维护中' }, 503]] as const) {
    answer(data, statusCode)
    await expect(httpGet('/x', undefined, { unasked: true })).rejects.toBeTruthy()
  }
  expect(showToast).not.toHaveBeenCalled()
})

test('a page of the web in place of an answer is no success', async () => {
  const headers = { 'content-type': 'text/html; charset=utf-8' }
  vi.mocked(sendHttp).mockResolvedValueOnce({ statusCode: 200, headers, data: '<html>维护中</html>' })
  await expect(httpPost('/x')).rejects.toBeInstanceOf(TransportError)
  // Some servers call their records so, too.
  vi.mocked(sendHttp).mockResolvedValueOnce({ statusCode: 200, headers, data: { code: 200 } })
  await expect(httpPost('/x')).resolves.toEqual({ code: 200 })
})

test('what is asked twice at the same moment goes out once, but not across a change', async () => {
  vi.mocked(sendHttp).mockResolvedValue({ statusCode: 200, headers: {}, data: {} })
  await Promise.all([httpGet('/x'), httpGet('/x'), httpGet('/x', { page: 2 })])
  expect(sendHttp).toHaveBeenCalledTimes(2)
  await Promise.all([httpGet('/x'), httpPost('/x'), httpGet('/x')])
  expect(sendHttp).toHaveBeenCalledTimes(5)
  vi.mocked(sendHttp).mockReset()
})

test('the session travels in the headers and replaces a caller’s own, unless the call goes without it', async () => {
  answer({})
  await httpGet('/x', { 名: 'a&b', none: undefined }, { headers: { Authorization: 'mine' } })
  expect(sent()).toMatchObject({ url: '/sandbox/x?%E5%90%8D=a%26b', headers: { Authorization: 'mine' } })

  storage.set('token', 'T')
  storage.set('tokenName', 'x-token')
  storage.set('clientInfo', { zhaopintoken: 'Z' })
  answer({})
  await httpGet('/x', undefined, { headers: { Authorization: 'mine' } })
  expect(sent().headers).toMatchObject({ 'x-token': 'T', satoken: 'T', Authorization: 'T', zhaopintoken: 'Z' })

  answer({})
  await httpGet('/x', undefined, { skipAuth: true })
  expect(sent().headers).toEqual({ 'Content-Type': 'application/json' })
})

test.each([
  ['pages/home/home', 'packageAuth/login/login', undefined, undefined],
  ['packageAuth/loginOneClick/loginOneClick', 'packageAuth/loginOneClick/loginOneClick', 'T', undefined],
  ['pages/pay/index', 'pages/pay/index', 'T', '请求失败，请检查登录状态'],
])('HTTP 401 on %s', async (route, leadsTo, token, toast) => {
  storage.set('authToken', 'T')
  storage.set('QZ_LOCALE', 'en-US')
  relaunch(route)
  answer({}, 401)
  await expect(httpGet('/x')).rejects.toMatchObject({ statusCode: 401 })
  expect(currentRoute()).toBe(leadsTo)
  expect([storage.get('authToken'), storage.get('QZ_LOCALE')]).toEqual([token, 'en-US'])
  expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe(toast)
})

test('an HTTP 401 that nobody asked for ends the session, not the page, whatever that asks for later', async () => {
  storage.set('authToken', 'T')
  for (const unasked of [true, false]) {
    answer({}, 401)
    await expect(request({ url: '/x', unasked })).rejects.toBeTruthy()
    expect([storage.get('authToken'), currentRoute()]).toEqual([undefined, 'pages/home/home'])
  }
  relaunch('pages/my/my')
  answer({}, 401)
  await expect(httpGet('/x')).rejects.toBeTruthy()
  expect(currentRoute()).toBe('packageAuth/login/login')
})

test('a late HTTP 401 of an older session leaves the new one alone', async () => {
  storage.set('authToken', 'old')
  vi.mocked(sendHttp).mockImplementationOnce(async () => {
    storage.set('authToken', 'new')
    return { statusCode: 401, headers: {}, data: {} }
  })
  await expect(httpGet('/x')).rejects.toBeTruthy()
  expect([storage.get('authToken'), currentRoute()]).toEqual(['new', 'pages/home/home'])
})

test.each([
  ['somebody else', '{"clientAccountId":"2"}', false],
  ['nobody', null, false],
  ['the same user', '{"clientAccountId":"1","phone":"139"}', true],
])('an answer that comes when %s is signed in', async (_, clientInfo, isTaken) => {
  storage.set('clientInfo', { clientAccountId: '1' })
  vi.mocked(sendHttp).mockImplementationOnce(async () => {
    if (clientInfo) localStorage.setItem('clientInfo', clientInfo)
    else localStorage.removeItem('clientInfo')
    return { statusCode: 200, headers: {}, data: { code: 200 } }
  })
  const answer = httpGet('/x')
  await (isTaken ? expect(answer).resolves.toBeTruthy() : expect(answer).rejects.toBeInstanceOf(AskerGone))
  expect(showToast).not.toHaveBeenCalled()
})

describe('what sets a record', () => {
  /** A server behind a line on which requests may hang until the test lets them through. */
  function playServer() {
    const stored: unknown[] = []
    const held: (() => void)[] = []
    let holds = true
    vi.mocked(sendHttp).mockImplementation(async ({ data }) => {
      if (holds) await new Promise<void>(resolve => held.push(resolve))
      stored.push((data as { name: string }).name)
      return { statusCode: 200, headers: {}, data: { code: 200 } }
    })
    return { stored, held, heal: () => (holds = false) }
  }
  const rename = (name: string, sets = 'folder/1') => httpPost('/folder', { name }, { sets })

  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => {
    vi.useRealTimers()
    vi.mocked(sendHttp).mockReset()
  })

  test('ends as the user has left it, though an older change comes late', async () => {
    const { stored, held, heal } = playServer()
    void rename('合同2026')
    // They wait, give up and correct it.
    await vi.advanceTimersByTimeAsync(12_000)
    heal()
    const second = rename('合同2027')
    await vi.advanceTimersByTimeAsync(0)
    await expect(second).resolves.toEqual({ code: 200 })
    held[0]!()
    await vi.advanceTimersByTimeAsync(0)
    expect(stored).toEqual(['合同2027', '合同2026', '合同2027'])
    expect(showToast).not.toHaveBeenCalled()
  })

  test('is sent no third time to whoever has had no answer and presses again', async () => {
    const { stored, heal } = playServer()
    heal()
    vi.mocked(sendHttp).mockRejectedValueOnce(new TransportError('request:fail timeout'))
    await rename('合同').catch(() => undefined)
    await rename('合同')
    await vi.advanceTimersByTimeAsync(60_000)
    expect(stored).toEqual(['合同'])
  })

  test.each([
    ['合同2026', '合同2027'],
    ['别人起的名', '别人起的名'],
  ])('is read again where that is possible: %s, which came since, becomes %s', async (came, stays) => {
    const { stored, heal } = playServer()
    heal()
    vi.mocked(sendHttp).mockRejectedValueOnce(new TransportError('request:fail timeout'))
    const edit = (name: string) =>
      httpPost('/folder', { id: 1, name }, { sets: 'folder/1', stored: async () => ({ name: stored.at(-1) }) })
    await edit('合同2026').catch(() => undefined)
    await edit('合同2027')
    stored.push(came)
    await vi.advanceTimersByTimeAsync(60_000)
    expect(stored.at(-1)).toBe(stays)
  })

  test('waits for the one before it, but not for long, and for no other record', async () => {
    const { stored, held, heal } = playServer()
    void rename('一')
    heal()
    void rename('二')
    void rename('别的', 'folder/2')
    await vi.advanceTimersByTimeAsync(2900)
    expect(stored).toEqual(['别的'])
    await vi.advanceTimersByTimeAsync(100)
    expect(stored).toEqual(['别的', '二'])
    held[0]!()
    await vi.advanceTimersByTimeAsync(0)
    // Once both have an answer, the next goes out at once, and once.
    void rename('三')
    await vi.advanceTimersByTimeAsync(60_000)
    expect(stored.slice(-3)).toEqual(['一', '二', '三'])
  })

  test('is not sent for another company that the user acts for by then', async () => {
    const { stored, held, heal } = playServer()
    storage.set('currentIdentity', { identityType: 'COMPANY', identityId: 1 })
    void rename('一')
    await vi.advanceTimersByTimeAsync(12_000)
    heal()
    void rename('二')
    await vi.advanceTimersByTimeAsync(0)
    storage.set('currentIdentity', { identityType: 'COMPANY', identityId: 2 })
    held[0]!()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(stored).toEqual(['二', '一'])
  })
})

test('a refusal that speaks of an expired session has the session checked', async () => {
  const doubted = vi.fn()
  onTestFinished(appEvents.on('sessionDoubted', doubted))
  for (const code of [500, '401']) {
    answer({ code })
    await expect(httpGet('/x')).rejects.toEqual({ code })
  }
  expect(doubted).toHaveBeenCalledOnce()
})

test('an abortable request hands the raw body on, refusals included', async () => {
  answer({ code: 500 })
  await expect(abortableRequest({ url: '/tts' }).promise).resolves.toEqual({ code: 500 })
  expect(showToast).not.toHaveBeenCalled()
})

test('an upload tells of a refusal and of a broken line, and resolves a body that is no JSON as text', async () => {
  const file = new Blob(['x'])
  answer('stored')
  await expect(uploadWithAuth({ url: '/u', file })).resolves.toBe('stored')
  answer({ code: 413, msg: '文件太大' })
  await expect(uploadWithAuth({ url: '/u', file })).rejects.toMatchObject({ code: 413 })
  answer('<html>', 413)
  await expect(uploadWithAuth({ url: '/u', file })).rejects.toMatchObject({ statusCode: 413 })
  vi.mocked(sendHttp).mockRejectedValueOnce(new TransportError('request:fail timeout'))
  await expect(uploadWithAuth({ url: '/u', file })).rejects.toMatchObject({ errMsg: 'request:fail timeout' })
  expect(vi.mocked(showToast).mock.calls).toEqual([['文件太大'], ['上传失败'], [{ text: '上传失败', kind: 'none' }]])
})
