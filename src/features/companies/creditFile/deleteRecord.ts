import { runAction } from '@/core/runAction'
import { toastSuccess } from '@/core/toasts'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import type { RecordModule } from './modules'

/** Deletes a stored record once the user has confirmed it, and says how that went. Answers whether it is gone. */
export async function deleteRecord({ records, many }: RecordModule, id: string, name: string): Promise<boolean> {
  const text = translateText('确定要删除「{name}」吗？', { name: name || translateText(many?.nameless ?? '') })
  if (!(await confirm({ title: '确认删除', text, danger: true }))) return false
  let answer: unknown
  const isDone = await runAction(async () => (answer = await records.delete(id)), { failed: '删除失败，请重试' })
  if (isDone) toastSuccess(answer, '删除成功')
  return isDone
}
