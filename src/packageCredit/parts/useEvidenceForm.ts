import { useForm, type FormRules } from '@/features/forms/useForm'
import { useOwnIdentity } from '@/features/identity/ownIdentity'
import { showToast } from '@/platform/feedback'

/** What a company proves something with: it stays open once it is saved. `send` answers the server's word, if it has any. */
export function useEvidenceForm<Values extends object>(
  { load, ...rules }: FormRules<Values> & { load: () => Promise<Partial<Values>> },
  send: (values: Values, stopped: AbortSignal) => Promise<{ message: string }>,
) {
  const own = useOwnIdentity()
  const form = useForm({ ...rules, load: own.loads(load), staysOpen: true })

  async function save() {
    let message = ''
    const sendOwn = own.sends(async (...sent: Parameters<typeof send>) => ({ message } = await send(...sent)))
    const isSaved = await form.save(sendOwn, { failed: '保存失败，请重试' })
    if (isSaved) showToast({ text: message || '保存成功', kind: 'success' })
  }
  return { form, save }
}
