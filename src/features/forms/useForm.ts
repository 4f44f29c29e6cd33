import { onScopeDispose, reactive, shallowReactive, watch } from 'vue'
import { isAnswered } from '@/core/answer'
import { confirmAgain } from '@/core/createOnce'
import { changesIn } from '@/core/changes'
import { askBeforeLosing } from '@/core/leaving'
import type { Words } from '@/core/runAction'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { whileSending } from '@/core/waiting'
import { isOnline } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { onBackPress, usePage } from '@/platform/pages'
import { keepForm } from './keptForm'

export interface FormRules<Values extends object> {
  values: Values
  /**
   * Fetches what is to be changed. Until it has come, there is nothing to save. It is fetched again before it is saved: only what the
   * user has changed is laid over what others have stored meanwhile.
   */
  load?: () => Promise<Partial<Values>>
  /**
   * The record that it changes, such as "item/5", where other pages or buttons change it too: calls of `api/` name it in the same way.
   * The one that saves this form names none, as the form keeps the order.
   */
  sets?: string
  /** Names of lists in which others may add and remove entries meanwhile. */
  lists?: (keyof Values & string)[]
  /** What is sent stands for itself, as an application does. What was loaded only helps to fill it in. */
  standsAlone?: boolean
  /** Says what keeps the values from being sent, and in which field it is. */
  check?: (values: Values) => { name?: string; text: string } | undefined
  /** Hears first why the values were not taken; true when the user knows by now. */
  refused?: (error: unknown) => boolean
  /**
   * Asked whenever the user wants to leave before anything has been saved; the page stays unless this closes it. Without it, those
   * are asked who have changed something.
   */
  askBeforeLeaving?: () => Promise<unknown>
  /** Its page stays: it may be saved again and again. */
  staysOpen?: boolean
}

type Send<Values> = (values: Values, stopped: AbortSignal) => Promise<unknown>

/** A record that the user fills in or changes: loaded, checked, saved once, and left. `FormPage` shows it. */
export function useForm<Values extends object>(rules: FormRules<Values>) {
  const page = usePage()
  /** The same, whoever opens the form again. */
  const address = JSON.stringify([page.route, page.query])
  const { load, sets = address, lists, standsAlone, check, refused, askBeforeLeaving, staysOpen } = rules
  const values = reactive(rules.values) as Values
  const changes = changesIn(values, lists)
  /** Never opened for what is changed: that comes from the server again. */
  const kept = keepForm(values, changes.isChanged)

  let isOpen = true
  onScopeDispose(() => (isOpen = false))

  const loading = useLoad(async (): Promise<Partial<Values>> => {
    try {
      return (await load?.()) ?? {}
    } catch (error) {
      if (isOpen && !loading.data) toastError(error, '加载数据失败')
      throw error
    }
  })
  function begin(stored?: Partial<Values>) {
    Object.assign(values, stored)
    changes.keep()
    if (!load || standsAlone) kept.open(address)
  }
  watch(() => loading.data, begin, { flush: 'sync' })
  if (load) void loading.run()
  else loading.data = {}

  /** It has left the phone, and nobody knows what has become of it. */
  let mayBeDone = false

  /** Sends all as it stands. */
  async function sendValues(send: Send<Values>, stopped: AbortSignal): Promise<unknown> {
    if (kept.wasSent) {
      await confirmAgain()
      stopped.throwIfAborted()
      kept.wasSent = false
    }
    mayBeDone ||= isOnline()
    kept.markSent(mayBeDone)
    return changes.send(() => send(values, stopped))
  }

  /** Sends what the user has changed of a record, which is read again before. */
  const sendChanges = (load: () => Promise<Partial<Values>>, send: Send<Values>, stopped: AbortSignal): Promise<unknown> =>
    changes.save({
      record: sets,
      part: address,
      load,
      send(values, _, stopped) {
        mayBeDone ||= isOnline()
        return send(values, stopped)
      },
      stopped,
    })

  const form = shallowReactive({
    values,
    /** Has `data` once there is something to edit. */
    loading,
    saving: false,
    saved: false,
    /** Whether files are still on their way to the server. `FormPage` sets this and the next. */
    isUploading: (): boolean => false,
    showField: (_name: string): void => {},

    /**
     * Checks the values, hands them to `send` and says how it went, as `runAction` does. Answers, with the page in front, whether
     * they are saved. Once they are, nothing is sent again unless the form stays open.
     */
    async save(send: Send<Values>, { during = '', done, failed }: Words): Promise<boolean> {
      if (form.saving || form.saved) return false
      if (!loading.data) {
        if (loading.failed) void loading.run()
        return false
      }
      const problem = form.isUploading() ? { text: '请等待文件上传完成' } : check?.(values)
      if (problem) {
        showToast(problem.text)
        if (problem.name) form.showField(problem.name)
        return false
      }
      const work = async (stopped: AbortSignal) => {
        await (load && !standsAlone ? sendChanges(load, send, stopped) : sendValues(send, stopped))
        return true
      }
      form.saving = true
      try {
        if (!(await whileSending(work, during))) return false
        form.saved = !staysOpen
        mayBeDone = false
        kept.forget()
        if (done) showToast({ text: done, kind: 'success' })
        return true
      } catch (error) {
        if (isAnswered(error)) mayBeDone = false
        kept.markSent(mayBeDone)
        if (!refused?.(error)) toastError(error, mayBeDone ? '可能已经完成，再试之前请先查看' : failed)
        return false
      } finally {
        form.saving = false
      }
    },
  })

  const holdsAny = () => changes.isChanged() || form.isUploading()
  if (askBeforeLeaving) page.hasDraft = holdsAny
  else askBeforeLosing(holdsAny)
  let isAsking = false
  onBackPress(() => {
    if (isAsking) return true
    if (form.saved || !askBeforeLeaving) return false
    isAsking = true
    void askBeforeLeaving().finally(() => (isAsking = false))
    return true
  })

  return form
}

export type Form<Values extends object = object> = ReturnType<typeof useForm<Values>>
