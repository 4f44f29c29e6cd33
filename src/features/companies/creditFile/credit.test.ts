import { beforeEach, describe, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Fields } from '@/core/answer'
import { httpDelete, httpGet, httpPost, httpPut } from '@/core/request'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { writeValues } from '@/features/forms/fields'
import { showToast, shownQuestion } from '@/platform/feedback'
import { RECORD_MODULES } from './modules'
import { sendUnsavedPhotos, usePhotoSet } from './photoSet'
import { industryOf } from './summaries'
import { useRecordEditor, type RecordEditor } from './useRecordEditor'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn(), httpPut: vi.fn(), httpDelete: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), showToast: vi.fn() }))

const later = () => new Promise(resolve => setTimeout(resolve))
const refused = { code: 500, msg: '服务器开小差了' }
const said = () => vi.mocked(showToast).mock.calls.map(([toast]) => (typeof toast === 'string' ? toast : toast.text))

const openEditor = (...args: Parameters<typeof useRecordEditor>) => effectScope().run(() => useRecordEditor(...args))!
const save = (editor: RecordEditor, silent = false) => editor.saveAll({ stopped: new AbortController().signal, silent })

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(httpPost).mockResolvedValue({ code: 200 })
  vi.mocked(httpPut).mockResolvedValue({ code: 200 })
  vi.mocked(httpDelete).mockResolvedValue({ code: 200 })
})

describe('shareholders that are edited together', () => {
  const stored: Fields[] = [
    { id: 1, name: '林知夏', proportion: 60, type: '自然人', backgroundType: '国资背景,上市关联' },
    { id: 2, name: '启程创投', proportion: 40, type: '有限合伙' },
  ]
  const open = async () => {
    vi.mocked(httpGet).mockImplementation(async () => ({ code: 200, data: stored }))
    const editor = openEditor(RECORD_MODULES.shareholder, '7')
    await later()
    return editor
  }

  test('only what was changed is sent, and nothing that was not entered here is lost', async () => {
    const editor = await open()
    editor.list.data![1]!.values.proportion = '35.5'
    editor.add()
    expect(await save(editor)).toBe(true)
    expect(httpPut).toHaveBeenCalledTimes(1)
    expect(httpPut).toHaveBeenCalledWith(
      expect.stringMatching(/shareholderinfo\/2$/),
      expect.objectContaining({ id: 2, name: '启程创投', proportion: 35.5, type: '有限合伙' }),
    )
    expect([httpPost, httpDelete].map(call => vi.mocked(call).mock.calls.length)).toEqual([0, 0])
  })

  test('what is incomplete or was refused stays on the screen while the rest is saved', async () => {
    const editor = await open()
    const [first, second] = editor.list.data!
    first!.values.name = ' '
    second!.values.name = '启程资本'
    for (const name of ['周一恒', '沈立群']) {
      editor.add()
      Object.assign(editor.list.data!.at(-1)!.values, { name, proportion: '5' })
    }
    vi.mocked(httpPost).mockRejectedValueOnce(refused)
    expect(await save(editor)).toBe(false)
    expect(said()).toEqual(['服务器开小差了'])
    expect(editor.list.data!.map(({ id, values }) => [id, values.name])).toEqual([
      ['1', ' '],
      ['2', '启程创投'],
      ['', '周一恒'],
    ])
    expect(await save(editor)).toBe(false)
    expect(said().at(-1)).toBe('请填写股东名称')
  })

  test('what a colleague has changed meanwhile stays', async () => {
    const editor = await open()
    const [first, second] = editor.list.data!
    first!.values.name = '林知秋'
    second!.values.proportion = '35'
    vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [{ ...stored[1], name: '启程资本' }] })
    expect(await save(editor)).toBe(false)
    expect(said()).toEqual(['这条内容已被删除'])
    expect(httpPut).toHaveBeenCalledTimes(1)
    expect(httpPut).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ name: '启程资本', proportion: 35 }))
  })

  test('what was written into a record that a colleague has deleted can be saved as a new one', async () => {
    const editor = await open()
    editor.list.data![0]!.values.name = '林知秋'
    vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [stored[1]] })
    expect(await save(editor)).toBe(false)
    expect(said()).toEqual(['这条内容已被删除'])
    expect(editor.list.data!.map(({ id, values }) => [id, values.name])).toEqual([
      ['2', '启程创投'],
      ['', '林知秋'],
    ])
    expect(await save(editor)).toBe(true)
    expect(httpPost).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ name: '林知秋', proportion: 60 }))
  })

  test('what was written and not saved outlives the app, unless the server has it or the page was left', async () => {
    saveLoginTokens({ satoken: 'T', clientAccountId: 1 })
    const page = effectScope()
    const editor = (await page.run(open))!
    editor.list.data![0]!.values.name = '林知秋'
    for (const name of ['周一恒', '沈立群']) {
      editor.add()
      Object.assign(editor.list.data!.at(-1)!.values, { name, proportion: '5' })
    }
    await later()
    const names = async () => (await effectScope().run(open))!.list.data!.map(({ id, values }) => [id, values.name])
    const arrived = { ...stored[1], id: 3, ...writeValues(RECORD_MODULES.shareholder.fields, editor.list.data!.at(-1)!.values) }
    stored.push(arrived)
    expect(await names()).toEqual([
      ['1', '林知秋'],
      ['2', '启程创投'],
      ['3', '沈立群'],
      ['', '周一恒'],
    ])
    stored.pop()
    page.stop()
    expect(await names()).toEqual([
      ['1', '林知夏'],
      ['2', '启程创投'],
    ])
    clearSessionState()
  })

  test('what was given up and then taken back is sent as it was', async () => {
    const editor = await open()
    const [, second] = editor.list.data!
    let arrive = () => {}
    vi.mocked(httpPut).mockReturnValueOnce(new Promise(resolve => (arrive = () => resolve({ code: 200 }))))
    second!.values.proportion = '35'
    void save(editor)
    await later()
    second!.values.proportion = '40'
    const saving = save(editor)
    await later()
    arrive()
    expect(await saving).toBe(true)
    const sent = vi.mocked(httpPut).mock.calls.map(([, body]) => (body as { proportion: number }).proportion)
    expect(sent).toEqual([35, 40])
  })

  test('a new record is corrected, not created beside itself, when the list cannot be read after it', async () => {
    const editor = await open()
    editor.add()
    Object.assign(editor.list.data!.at(-1)!.values, { name: '周一恒', proportion: '5' })
    vi.mocked(httpGet).mockRejectedValueOnce(refused)
    await save(editor, true)
    expect([editor.isChanged(), editor.list.failed]).toEqual([false, true])
    const [, body] = vi.mocked(httpPost).mock.lastCall!
    vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [...stored, { ...(body as object), id: 3 }] })
    editor.list.data!.at(-1)!.values.proportion = '6'
    editor.add()
    editor.list.data!.at(-1)!.values.name = '沈立群'
    await editor.list.run()
    expect(editor.list.data!.map(({ id, values }) => [id, values.name, values.proportion]).slice(2)).toEqual([
      ['3', '周一恒', '6'],
      ['', '沈立群', ''],
    ])
    expect(await save(editor)).toBe(false)
    expect(httpPost).toHaveBeenCalledTimes(1)
    expect(httpPut).toHaveBeenCalledWith(expect.stringMatching(/shareholderinfo\/3$/), expect.objectContaining({ proportion: 6 }))
  })

  test('a record is not created twice when only the answer was lost', async () => {
    const editor = await open()
    editor.add()
    Object.assign(editor.list.data!.at(-1)!.values, { name: '周一恒', proportion: '5' })
    vi.mocked(httpPost).mockImplementationOnce(async (_, body) => {
      vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [...stored, { ...(body as object), id: 3 }] })
      throw new Error('timeout')
    })
    expect(await save(editor)).toBe(false)
    // Nor when it cannot be looked for at first.
    vi.mocked(httpGet).mockRejectedValueOnce(refused)
    expect(await save(editor)).toBe(false)
    expect(editor.list.data!.map(({ id }) => id)).toEqual(['1', '2', '3'])
    expect(await save(editor)).toBe(true)
    expect(editor.list.data!.map(({ id }) => id)).toEqual(['1', '2', '3'])
    expect(httpPost).toHaveBeenCalledTimes(1)
  })

  test.each(['the answer', 'the list after it'])(
    'a new record is deleted where the server has it, though %s was lost',
    async lost => {
      const editor = await open()
      editor.add()
      Object.assign(editor.list.data!.at(-1)!.values, { name: '周一恒', proportion: '5' })
      vi.mocked(httpPost).mockImplementationOnce(async (_, body) => {
        vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [...stored, { ...(body as object), id: 3 }] })
        if (lost === 'the answer') throw new Error('timeout')
        vi.mocked(httpGet).mockRejectedValueOnce(refused)
        return { code: 200 }
      })
      await save(editor)
      const removing = editor.remove(editor.list.data!.at(-1)!)
      await vi.waitFor(() => expect(shownQuestion.isOpen).toBe(true))
      shownQuestion.answer(true)
      await removing
      expect(httpDelete).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/shareholderinfo\/3$/))
    },
  )

  test('a record whose answer nobody waited for is corrected, not created beside it', async () => {
    const editor = await open()
    editor.add()
    Object.assign(editor.list.data!.at(-1)!.values, { name: '周一恒 ', proportion: '5' })
    const stopping = new AbortController()
    vi.mocked(httpPost).mockImplementationOnce(async (_, body) => {
      vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [...stored, { ...(body as object), id: 3 }] })
      stopping.abort()
      return { code: 200 }
    })
    vi.mocked(httpGet).mockRejectedValueOnce(refused)
    await editor.saveAll({ stopped: stopping.signal })
    editor.list.data!.at(-1)!.values.proportion = '6'
    expect(await save(editor)).toBe(true)
    expect(httpPost).toHaveBeenCalledTimes(1)
    expect(httpPut).toHaveBeenCalledWith(expect.stringMatching(/shareholderinfo\/3$/), expect.objectContaining({ proportion: 6 }))
  })

  test.each([
    ['', '请填写持股比例'],
    ['100.01', '持股比例需在0-100之间'],
    ['0', undefined],
  ])('a share of "%s": %s', (text, problem) => {
    const ratio = RECORD_MODULES.shareholder.fields.find(({ name }) => name === 'proportion')
    expect(ratio?.check?.(text)).toBe(problem)
  })
})

test('the financial overview is one record, which may be emptied again', async () => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: { id: 9, annualRevenue: '1亿-5亿', employeeSize: '很多' } })
  const editor = openEditor(RECORD_MODULES.finance, '7')
  await later()
  expect(await save(editor)).toBe(true)
  expect(httpPost).not.toHaveBeenCalled()
  editor.list.data![0]!.values.annualRevenue = ''
  await save(editor)
  expect(httpPost).toHaveBeenCalledWith(expect.stringMatching(/financialoverview$/), {
    id: '7',
    annualRevenue: '',
    employeeSize: '很多',
    officeArea: '',
    userRemark: '',
  })
})

test('a remark on a product goes back as it came', () => {
  const { fields } = RECORD_MODULES.product
  const values = Object.fromEntries(fields.map(({ name, initial, read }) => [name, read?.({ userRemark: ' 主推 ' }) ?? initial]))
  expect(writeValues(fields, values)).toMatchObject({ userRemark: '主推', reportCertificationUrls: '' })
})

describe('the photos of a company', () => {
  let image: { id: number; imageUrls: string } | undefined
  const serverHas = (imageUrls: string) => (image = { id: 5, imageUrls })
  const take = async (_: string, body?: object) => {
    image = { id: 6, imageUrls: (body as typeof image)!.imageUrls }
    return { code: 200, data: 6 }
  }
  /** What one test has given up may still arrive in the next. */
  let esId = '7'
  beforeEach(() => {
    esId += '7'
    vi.mocked(httpGet).mockImplementation(async () => ({ code: 200, data: { image } }))
    vi.mocked(httpPost).mockImplementation(take)
    vi.mocked(httpDelete).mockImplementation(async () => ((image = undefined), { code: 200 }))
  })
  const open = async (imageUrls = '') => {
    serverHas(imageUrls)
    const set = usePhotoSet(esId)
    await later()
    return set
  }
  const sent = () => vi.mocked(httpPost).mock.calls.map(([, body]) => (body as { imageUrls: string }).imageUrls)

  test('are stored one request at a time, and of the changes meanwhile only the newest', async () => {
    const { change } = await open()
    vi.mocked(httpPost).mockImplementationOnce((path, body) => {
      for (const urls of [
        ['a', 'b'],
        ['a', 'b', 'c'],
      ])
        change(urls)
      return take(path, body)
    })
    change(['a'])
    await later()
    expect(sent()).toEqual(['a', 'a,b,c'])
    expect(httpDelete).not.toHaveBeenCalled()
  })

  test('that a colleague adds while they are open stay, and what the colleague removes is gone', async () => {
    const { change, photos } = await open('a,b')
    serverHas('b,theirs')
    change(['a', 'b', 'mine'])
    await later()
    expect([photos.data!.urls, image!.imageUrls]).toEqual([['b', 'mine', 'theirs'], 'b,mine,theirs'])
  })

  test('a shorter list takes a new record, and what the server refuses stays for another try', async () => {
    const { change, photos, save } = await open('a,b')
    vi.mocked(httpPost).mockRejectedValueOnce(refused)
    change(['b'])
    await later()
    expect(photos.data).toEqual({ urls: ['b'], unsaved: true })
    await save()
    expect(photos.data).toEqual({ urls: ['b'], unsaved: false })
    change([])
    await later()
    expect(vi.mocked(httpDelete).mock.calls.map(([path]) => path.split('/').at(-1))).toEqual(['5', '6'])
    expect(sent()).toEqual(['b', 'b'])
  })

  test.each([
    ['', ['b']],
    ['theirs', ['b', 'theirs']],
  ])('a set that was lost between its old record and the new one is sent when it is opened again: "%s"', async (now, urls) => {
    const { change } = await open('a,b')
    vi.mocked(httpPost).mockRejectedValueOnce(refused)
    change(['b'])
    await later()
    expect((await open(now)).photos.data).toEqual({ urls, unsaved: false })
    expect(sent()).toEqual(['b', urls.join()])
    expect((await open('c')).photos.data!.urls).toEqual(['c'])
  })

  test('that could not be saved are sent at the next start, quietly where the user may no longer do that', async () => {
    const { change } = await open('a,b')
    vi.mocked(httpPost).mockRejectedValueOnce(refused)
    change(['b'])
    await later()
    vi.mocked(httpGet).mockClear().mockRejectedValueOnce(refused)
    sendUnsavedPhotos()
    await later()
    expect(httpGet).toHaveBeenCalledExactlyOnceWith(expect.anything(), { esId }, { unasked: true })
    sendUnsavedPhotos()
    await later()
    expect(sent()).toEqual(['b', 'b'])
  })

  test('that one account could not save are not sent for the next', async () => {
    const signIn = (clientAccountId: number) => saveLoginTokens({ token: `T${clientAccountId}`, clientAccountId })
    signIn(1)
    const { change } = await open('a')
    vi.mocked(httpPost).mockRejectedValueOnce(refused)
    change(['a', 'b'])
    await later()
    const answer = vi.mocked(httpGet).getMockImplementation()!
    vi.mocked(httpGet).mockImplementationOnce(answer).mockRejectedValueOnce(refused)
    sendUnsavedPhotos()
    await later()
    clearSessionState()
    signIn(2)
    await later()
    expect(sent()).toEqual(['a,b'])
    clearSessionState()
  })

  test('that others have stored since stay, when what could not be saved is sent at last', async () => {
    const { change } = await open('a,b')
    vi.mocked(httpPost).mockRejectedValueOnce(refused)
    change(['a', 'b', 'mine'])
    await later()
    expect((await open('a,theirs')).photos.data!.urls).toEqual(['a', 'mine', 'theirs'])
    expect(sent().at(-1)).toBe('a,mine,theirs')
    expect(httpDelete).not.toHaveBeenCalled()
  })

  test('that were removed while the answer to an older set was lost stay removed', async () => {
    const { change, photos, save } = await open('a,b,c')
    vi.mocked(httpPost).mockImplementationOnce(async () => {
      change(['a'])
      throw new Error('no answer')
    })
    change(['a', 'b'])
    await later()
    serverHas('a,b')
    await save()
    expect([photos.data!.urls, sent()]).toEqual([['a'], ['a,b', 'a']])
  })

  test('one of which was replaced take a new record', async () => {
    const { change } = await open('a,b')
    change(['a', 'c'])
    await later()
    expect([vi.mocked(httpDelete).mock.calls.length, sent()]).toEqual([1, ['a,c']])
  })

  test('are read again after a lost answer', async () => {
    const { change, save } = await open('a,b')
    vi.mocked(httpDelete).mockRejectedValueOnce(new Error('no answer'))
    change(['b'])
    await later()
    serverHas('')
    await save()
    expect([vi.mocked(httpDelete).mock.calls.length, sent()]).toEqual([1, ['b']])
  })

  test.each(['after the newer one', 'while the newer one is sent'])(
    'are put right when an older set reaches the server %s',
    async time => {
      const { change } = await open('a')
      vi.useFakeTimers()
      const arrivals: (() => void)[] = []
      const travel = (path: string, body?: object) => new Promise(resolve => arrivals.push(() => resolve(take(path, body))))
      vi.mocked(httpPost).mockImplementationOnce(travel).mockImplementationOnce(travel)
      change(['a', 'b'])
      await vi.advanceTimersByTimeAsync(20_000)
      change(['a', 'b', 'c'])
      await vi.advanceTimersByTimeAsync(1)
      vi.useRealTimers()
      for (const arrive of time.startsWith('after') ? arrivals.toReversed() : arrivals) {
        arrive()
        await later()
      }
      expect([arrivals.length, image!.imageUrls]).toEqual([2, 'a,b,c'])
    },
  )

  test('are sent once when they are open twice', async () => {
    const { change } = await open('a,b')
    vi.mocked(httpPost).mockRejectedValueOnce(refused)
    change(['b', 'c'])
    await later()
    vi.mocked(httpPost).mockClear()
    const sets = [usePhotoSet(esId), usePhotoSet(esId)]
    await later()
    expect(sent()).toEqual(['b,c'])
    expect(sets.map(({ isSaved }) => isSaved())).toEqual([true, true])
  })

  test('are not sent twice when the page is opened again meanwhile', async () => {
    const { change } = await open('a,b')
    let answer: (answer: unknown) => void = () => {}
    vi.mocked(httpPost).mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
    change(['b'])
    await later()
    const again = await open()
    serverHas('b')
    answer({ code: 200, data: 6 })
    await later()
    expect(again.photos.data!.urls).toEqual(['b'])
    expect(sent()).toEqual(['b'])
  })
})

test.each([
  ['工业自动化 · 焊接设备', '工业自动化'],
  [' / 焊接', '焊接'],
  ['-', '-'],
])('"%s" is about %s', (text, industry) => expect(industryOf(text)).toBe(industry))
