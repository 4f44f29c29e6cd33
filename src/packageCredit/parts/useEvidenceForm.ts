import { useForm, type FormRules } from '@/features/forms/useForm'
import { forOneIdentity } from '@/features/identity/ownIdentity'
import { showToast } from '@/platform/feedback'

/** What a company proves something with: it stays open once it is saved. `send` answers the server's word, if it has any. */
export function useEvidenceForm<Values extends object>(
  { load, ...rules }: FormRules<Values> & { load: () => Promise<Partial<Values>> },
  send: (values: Values, stopped: AbortSignal) => Promise<{ message: string }>,
) {
  const form = useForm({ ...rules, load: forOneIdentity(load), staysOpen: true })

  async function save() {
    let message = ''
    const isSaved = await form.save(async (...sent) => ({ message } = await send(...sent)), { failed: '保存失败，请重试' })
    if (isSaved) showToast({ text: message || '保存成功', kind: 'success' })
  }
  return { form, save }
}
