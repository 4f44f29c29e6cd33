import { createApp, h, nextTick, reactive, ref } from 'vue'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import FormField from '@/components/FormField.vue'
import { closePages } from '@/core/leaving'
import { translateText } from '@/i18n'
import { confirm, showToast } from '@/platform/feedback'
import { currentRoute, goBack, openPage, openPages, pressBack, relaunch, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import AmountField from './AmountField.vue'
import { sanitizeAmountInput } from './amount'
import { findProblem, initialValues, readValues, writeValues, type FieldRules, type Values } from './fields'
import FormFields from './FormFields.vue'
import { amountField, choiceField, rangeField, tagsField, textField } from './kinds'
import TagInput from './TagInput.vue'
import { useForm, type Form, type FormRules } from './useForm'

vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), showToast: vi.fn(), confirm: vi.fn() }))

setPageRoutes([{ path: 'home', isTabBar: true, isQuit: true }, { path: 'form' }])

let close = () => {}
afterEach(() => {
  close()
  vi.clearAllMocks()
})

function mount(render: () => unknown) {
  const app = createApp({ render })
  app.config.globalProperties.$t = translateText
  const host = document.createElement('div')
  app.mount(host)
  close = () => app.unmount()
  return host
}

function openForm(rules: Partial<FormRules<{ name: string }>> = {}) {
  relaunch('home')
  openPage('form')
  let form!: Form<{ name: string }>
  const app = createApp({ setup: () => ((form = useForm({ values: { name: '' }, ...rules })), () => null) })
  app.mount(document.createElement('div'))
  close = () => app.unmount()
  return form
}

const FAILED = { failed: '失败' }
const said = () => vi.mocked(showToast).mock.calls.map(([toast]) => (typeof toast === 'string' ? toast : toast.text))
const later = () => new Promise(resolve => setTimeout(resolve))

describe('a form', () => {
  test('is sent once, however often the button is pressed, and stays open meanwhile', async () => {
    const form = openForm({ askBeforeLeaving: async () => goBack() })
    const send = vi.fn(later)
    const [first, second] = [form.save(send, FAILED), form.save(send, FAILED)]
    pressBack()
    expect(currentRoute()).toBe('form')
    expect(await Promise.all([first, second, form.save(send, FAILED)])).toEqual([true, false, false])
    expect(await form.save(send, FAILED)).toBe(false)
    expect(send).toHaveBeenCalledTimes(1)
    pressBack()
    expect(currentRoute()).toBe('home')
  })

  test('can be sent again after a refusal, which the user hears of', async () => {
    const form = openForm({ check: ({ name }) => (name ? undefined : { text: '请填写名称' }) })
    expect(await form.save(later, FAILED)).toBe(false)
    form.values.name = '铝材'
    form.isUploading = () => true
    expect(await form.save(later, FAILED)).toBe(false)
    form.isUploading = () => false
    expect(await form.save(() => Promise.reject({ msg: '名称重复' }), FAILED)).toBe(false)
    expect(await form.save(() => Promise.reject({ code: 500 }), FAILED)).toBe(false)
    // Without a network nothing leaves the phone.
    const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    expect(await form.save(() => Promise.reject(new Error()), FAILED)).toBe(false)
    online.mockRestore()
    expect(await form.save(() => Promise.reject(new Error()), FAILED)).toBe(false)
    const mayBeDone = '可能已经完成，再试之前请先查看'
    expect(said()).toEqual(['请填写名称', '请等待文件上传完成', '名称重复', '失败', '失败', mayBeDone])
    expect(await form.save(later, FAILED)).toBe(true)
  })

  test('never saves what it could not load', async () => {
    const load = vi.fn().mockRejectedValueOnce(new Error()).mockResolvedValue({ name: '旧名' })
    const form = openForm({ load })
    const send = vi.fn(later)
    await later()
    expect(await form.save(send, FAILED)).toBe(false)
    await later()
    expect([said(), form.values.name]).toEqual([['加载数据失败'], '旧名'])
    expect(await form.save(send, FAILED)).toBe(true)
    expect(send).toHaveBeenCalledTimes(1)
  })

  describe('that is new', () => {
    const lost: (() => void)[] = []
    /** Opens the form after the app was closed: nothing on its pages ends in an orderly way then. */
    function restart(rules?: Parameters<typeof openForm>[0]) {
      lost.push(close)
      return openForm(rules)
    }
    const idNumber = { values: { name: '', idNumber: '', images: [] as string[] } } as { values: { name: string } }
    const opened = (more: object = {}) => ({ values: { ...structuredClone(idNumber.values), ...more } })
    const signIn = (id: string) => storage.set('clientInfo', { id })
    beforeEach(() => signIn('1'))
    afterEach(() => {
      for (const end of lost.splice(0)) end()
      localStorage.clear()
    })

    test('outlives the app, for whoever has written it, but for secrets', async () => {
      Object.assign(openForm(opened()).values, { name: '铝材', idNumber: '110101', images: ['a.png'] })
      await nextTick()
      expect(localStorage.getItem('kept:newForms:1')).not.toContain('110101')
      signIn('2')
      // The page of the one before closes only now.
      close()
      expect(openForm(opened()).values).toEqual(opened().values)
      signIn('1')
      expect(restart(opened()).values).toEqual({ name: '铝材', idNumber: '', images: ['a.png'] })
      // Somebody has chosen another picture, and opens the form with it.
      expect(restart(opened({ images: ['b.png'] })).values).toEqual({ name: '铝材', idNumber: '', images: ['b.png'] })
    })

    test('outlives the app also where something known is fetched first', async () => {
      const fetched = (name: string) => ({ ...opened(), standsAlone: true, load: async () => ({ name }) })
      const form = openForm(fetched('北程'))
      await later()
      Object.assign(form.values, { name: '北程科技', images: ['a.png'] })
      await nextTick()
      const again = restart(fetched('北程'))
      await later()
      expect(again.values).toEqual({ name: '北程科技', idNumber: '', images: ['a.png'] })
    })

    test.each(['saved', 'given up'])('is empty again once it was %s', async end => {
      const form = openForm()
      form.values.name = '铝材'
      await nextTick()
      if (end === 'saved') await form.save(later, FAILED)
      else close()
      expect(restart().values).toEqual({ name: '' })
    })

    test('is not sent a second time unasked when the app was closed without an answer', async () => {
      const form = openForm()
      form.values.name = '铝材'
      await form.save(() => Promise.reject(new Error()), FAILED)
      const again = restart()
      const send = vi.fn(later)
      expect(await again.save(send, FAILED)).toBe(false)
      expect([send.mock.calls, said().at(-1)]).toEqual([[], '没有再次提交'])
      vi.mocked(confirm).mockResolvedValueOnce(true)
      expect(await again.save(send, FAILED)).toBe(true)
    })
  })

  test('lays only what was changed here over what others have stored meanwhile', async () => {
    let stored = { name: '旧名', phone: '139' }
    const form = openForm({ values: { name: '', phone: '' } as { name: string }, load: async () => stored })
    await later()
    form.values.name = '铝材'
    stored = { name: '别名', phone: '138' }
    const send = vi.fn(async (values: object) => void Object.assign(stored, values))
    expect(await form.save(send, FAILED)).toBe(true)
    expect(stored).toEqual({ name: '铝材', phone: '138' })
  })

  test('sends the newest words once more when the server takes older ones behind them', async () => {
    vi.useFakeTimers()
    let stored = { name: '旧名' }
    const form = openForm({ load: async () => ({ ...stored }) })
    await vi.advanceTimersByTimeAsync(0)
    const send = (delay: number) => async (values: object) => {
      const sent = { ...stored, ...values }
      await new Promise(resolve => setTimeout(resolve, delay))
      stored = sent
    }
    form.values.name = '铝才'
    const first = form.save(send(30_000), FAILED)
    await vi.advanceTimersByTimeAsync(1000)
    pressBack()
    pressBack()
    expect(await first).toBe(false)
    form.values.name = '铝材'
    const second = form.save(send(0), FAILED)
    await vi.advanceTimersByTimeAsync(15_000)
    expect([await second, stored.name]).toEqual([true, '铝材'])
    await vi.advanceTimersByTimeAsync(15_000)
    expect(stored.name).toBe('铝材')
    vi.useRealTimers()
  })

  test('asks one question at a time before it is left', async () => {
    let answer = (_leave: boolean) => {}
    const ask = vi.fn(() => new Promise<boolean>(resolve => (answer = resolve)).then(leave => leave && goBack()))
    openForm({ askBeforeLeaving: ask })
    pressBack()
    pressBack()
    expect(ask).toHaveBeenCalledTimes(1)
    answer(false)
    await later()
    expect(currentRoute()).toBe('form')
    pressBack()
    answer(true)
    await later()
    expect([ask.mock.calls.length, currentRoute()]).toEqual([2, 'home'])
  })

  test('is not lost by a slip once something has been changed', async () => {
    openForm({ load: async () => ({ name: '旧名' }) })
    await later()
    pressBack()
    expect(currentRoute()).toBe('home')

    close()
    const form = openForm()
    form.values.name = '铝材'
    pressBack()
    await later()
    openPage('form')
    await closePages(openPages(), () => relaunch('home'))
    expect([vi.mocked(confirm).mock.calls.length, openPages().length]).toEqual([2, 3])
    vi.mocked(confirm).mockResolvedValue(true)
    await closePages(openPages(), () => relaunch('home'))
    expect(currentRoute()).toBe('home')
  })

  test('keeps the words of whoever no longer waits for the answer', async () => {
    const form = openForm()
    form.values.name = '铝材'
    const saving = form.save(() => new Promise(() => {}), FAILED)
    pressBack()
    expect(openPages()).toHaveLength(2)
    pressBack()
    expect(await saving).toBe(false)
    expect([openPages().length, form.saving, form.values.name]).toEqual([2, false, '铝材'])
  })
})

test('fields bring values in and out, and say what is missing in their order', () => {
  const fields = [
    { ...textField('cover', '封面', { required: '请上传微缩图' }), checkedLast: true },
    textField('title', '标题', { as: 'name', required: '请填写标题' }),
    tagsField('tags', '标签', { as: 'labels', required: '请添加至少一个标签' }),
    amountField('budget', '预算', '元', { required: '请填写预算' }),
    choiceField('type', ['产品', '服务']),
    rangeField('time', '日期', ['startTime', 'endTime'], { empty: null }),
  ]
  const values = initialValues(fields)
  const problems = []
  for (const [name, value] of Object.entries({ title: ' 铝材 ', tags: ['新标签', '现货'], budget: '0.5', cover: 'a.png' })) {
    problems.push(findProblem(fields, values)?.text)
    values[name] = value
  }
  expect(problems).toEqual(['请填写标题', '请添加至少一个标签', '请填写预算', '请上传微缩图'])
  expect(findProblem(fields, values)).toBeUndefined()
  const record = { cover: 'a.png', name: ' 铝材 ', labels: '现货', budget: 0.5, type: 0, startTime: null, endTime: null }
  expect(writeValues(fields, values)).toEqual(record)
  expect({ ...initialValues(fields), ...readValues(fields, record) }).toEqual({ ...values, tags: ['现货'] })
})

test('a field tells screen readers that it is required, and once it has kept the form back that it is wrong', async () => {
  const values = reactive<Values>({ title: '', note: '' })
  const subject = { name: 'subject', label: '主体', initial: '', control: { render: () => [h('p'), h('p')] } }
  const cards = [[textField('title', '标题', { required: '请填写标题' }), subject, textField('note', '备注')]] as FieldRules[][]
  const fields = ref<InstanceType<typeof FormFields>>()
  const host = mount(() => h(FormFields, { ref: fields, cards, values }))
  const told = () => [...host.querySelectorAll('input')].map(({ ariaRequired, ariaInvalid }) => [ariaRequired, ariaInvalid])
  const before = told()
  fields.value!.show('title')
  await nextTick()
  const wrong = told()
  values.title = '铝材'
  await nextTick()
  expect([before, wrong, told()].map(([title]) => title)).toEqual([
    ['true', null],
    ['true', 'true'],
    ['true', null],
  ])
  expect(told()[1]).toEqual([null, null])
})

test.each([
  ['a1.b2.3', '1.23'],
  ['.5', '0.5'],
  ['12..5', '12.5'],
  ['007', '007'],
  ['', ''],
  ['￥1,234.50 元', '1234.50'],
  ['５００', '500'],
  ['12,', '12'],
  ['12,', '12.', 'iPhone OS 17_5'],
  ['1,250', '1250', 'iPhone OS 17_5'],
])('of %s typed as an amount %s stays', (typed, kept, phone = '') => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValueOnce(phone)
  expect(sanitizeAmountInput(typed)).toBe(kept)
})

test('an amount in words stays until it is changed', async () => {
  const amount = ref('500万')
  const host = mount(() =>
    h(AmountField, { modelValue: amount.value, 'onUpdate:modelValue': next => (amount.value = `${next}`) }),
  )
  const input = host.querySelector('input')!
  await nextTick()
  expect([amount.value, input.value]).toEqual(['500万', '500万'])
  input.value = '500万0'
  input.dispatchEvent(new Event('input'))
  expect(amount.value).toBe('5000')
})

test('a limit holds for what is typed, not for what was there before', () => {
  const text = ref('一二三四五')
  const host = mount(() =>
    h(FormField, { modelValue: text.value, maxlength: 3, ariaLabel: '简介', 'onUpdate:modelValue': next => (text.value = next) }),
  )
  const input = host.querySelector('input')!
  expect(text.value).toBe('一二三四五')
  const type = (typed: string) => {
    input.value = typed
    input.dispatchEvent(new Event('input'))
    return text.value
  }
  expect([type('一二三四五六'), type('一二三四'), type('一二')]).toEqual(['一二三四五', '一二三四', '一二'])
})

test('what is pasted is cleaned before it is cut, and takes the place of a text that filled its field', async () => {
  const text = ref('13800006688')
  const host = mount(() =>
    h(FormField, {
      modelValue: text.value,
      maxlength: 11,
      clean: typed => typed.replace(/\D/g, ''),
      'onUpdate:modelValue': next => (text.value = next),
    }),
  )
  const input = host.querySelector('input')!
  await nextTick()
  input.value = '139 0000 6699'
  input.dispatchEvent(new Event('input'))
  expect([text.value, input.value]).toEqual(['13900006699', '13900006699'])
})

describe('tags', () => {
  async function openTags(tags: readonly string[]) {
    const changed = vi.fn()
    const host = mount(() =>
      h(TagInput, { modelValue: tags, 'onUpdate:modelValue': (next: readonly string[]) => changed((tags = next)) }),
    )
    const chips = () => [...host.querySelectorAll('span > button:first-child')] as HTMLElement[]
    const edit = async (place: number, text?: string) => {
      chips()[place]!.click()
      await nextTick()
      const input = host.querySelector('input')!
      if (text !== undefined) input.value = text
      input.dispatchEvent(new Event('input'))
      return input
    }
    return { host, edit, changed, now: () => tags }
  }

  test.each([
    ['  一二三四五六七八九十  ', ['一二三四五六七八', '现货']],
    ['', ['现货']],
    ['融资,合作', ['融资', '合作', '现货']],
    ['铝材', undefined],
  ])('an edit to %j leaves %j', async (text, result) => {
    const { edit, changed } = await openTags(['铝材', '现货'])
    ;(await edit(0, text)).dispatchEvent(new Event('blur'))
    expect(changed.mock.lastCall?.[0]).toEqual(result)
  })

  test('several tags can be pasted at once', async () => {
    const { edit, now } = await openTags(['铝材'])
    const input = await edit(0)
    const clipboardData = { getData: () => '工业铝型材现货供应, 铜材' }
    input.dispatchEvent(Object.assign(new Event('paste'), { clipboardData }))
    input.dispatchEvent(new Event('blur'))
    expect(now()).toEqual(['工业铝型材现货供', '铜材'])
  })

  test('a tag that is being typed outlasts tags from elsewhere, and does not move away under the next tap', async () => {
    const tags = ref<readonly string[]>(['铝材', '新标签'])
    const host = mount(() => h(TagInput, { modelValue: tags.value, 'onUpdate:modelValue': next => (tags.value = next) }))
    host.querySelectorAll<HTMLElement>('span > button:first-child')[1]!.click()
    await nextTick()
    const input = host.querySelector('input')!
    input.value = '现货'
    input.dispatchEvent(new Event('input'))
    tags.value = ['铝材', '批发']
    await nextTick()
    expect(host.contains(input)).toBe(true)
    input.dispatchEvent(new Event('blur'))
    await nextTick()
    expect(tags.value).toEqual(['铝材', '批发', '现货'])
    expect(host.contains(input)).toBe(true)
  })

  test('whoever confirms a tag by its key goes on with the next', async () => {
    const { host, edit, now } = await openTags(['铝材'])
    document.body.append(host)
    const input = await edit(0, '铜材')
    input.focus()
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    expect([now(), document.activeElement?.textContent.trim()]).toEqual([['铜材'], '新增'])
    host.remove()
  })

  test('the tap that ends an edit removes the tag that it meant', async () => {
    const { host, edit, now } = await openTags(['铝材', '现货', '批发'])
    const input = await edit(0, '')
    const remove = host.querySelectorAll<HTMLElement>('[aria-label^="移除"]')[1]!
    input.dispatchEvent(new Event('blur'))
    remove.click()
    expect(now()).toEqual(['批发'])
  })
})
