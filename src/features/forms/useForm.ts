import { onScopeDispose, reactive, shallowReactive } from 'vue'
import { askBeforeLosing, changesIn } from '@/core/leaving'
import type { Words } from '@/core/runAction'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { whileSending } from '@/core/waiting'
import { showToast } from '@/platform/feedback'
import { onBackPress, usePage } from '@/platform/pages'

export interface FormRules<Values extends object> {
  values: Values
  /** Fetches what is to be changed. Until it has come, there is nothing to save. */
  load?: () => Promise<Partial<Values>>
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

/** A record that the user fills in or changes: loaded, checked, saved once, and left. `FormPage` shows it. */
export function useForm<Values extends object>({ values, load, check, refused, askBeforeLeaving, staysOpen }: FormRules<Values>) {
  const page = usePage()
  let isOpen = true
  let isAsking = false
  onScopeDispose(() => (isOpen = false))

  const loading = useLoad(async () => {
    try {
      Object.assign(form.values, await load?.())
      changes.keep()
      return true
    } catch (error) {
      if (isOpen) toastError(error, '加载数据失败')
      throw error
    }
  })

  const form = shallowReactive({
    values: reactive(values) as Values,
    /** Its `data` is true once there is something to edit. */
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
    async save(
      send: (values: Values, stopped: AbortSignal) => Promise<unknown>,
      { during = '', done, failed }: Words,
    ): Promise<boolean> {
      if (form.saving || form.saved) return false
      if (!loading.data) {
        if (loading.failed) void loading.run()
        return false
      }
      const problem = form.isUploading() ? { text: '请等待文件上传完成' } : check?.(form.values)
      if (problem) {
        showToast(problem.text)
        if (problem.name) form.showField(problem.name)
        return false
      }
      const sent = changes.sent()
      form.saving = true
      try {
        if (!(await whileSending(stopped => send(form.values, stopped).then(() => true), during))) return false
        form.saved = !staysOpen
        changes.keep(sent)
        if (done) showToast({ text: done, kind: 'success' })
        return true
      } catch (error) {
        if (!refused?.(error)) toastError(error, failed)
        return false
      } finally {
        form.saving = false
      }
    },
  })
  const changes = changesIn(form.values)
  if (load) void loading.run()
  else loading.data = true

  const holdsAny = () => changes.isChanged() || form.isUploading()
  if (askBeforeLeaving) page.hasDraft = holdsAny
  else askBeforeLosing(holdsAny)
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
