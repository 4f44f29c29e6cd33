import { runActionThen } from '@/core/runAction'
import { toastSuccess } from '@/core/toasts'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import type { RecordListModule } from './modules'

/**
 * Deletes a record once the user has confirmed it, and says how that went. Answers whether it is gone. The server has none without an
 * `id`; else the list is loaded again by `reload`.
 */
export async function deleteRecord(
  { records, nameless }: RecordListModule,
  id: string,
  name: string,
  reload: () => unknown,
): Promise<boolean> {
  const text = translateText('确定要删除「{name}」吗？', { name: name || translateText(nameless) })
  if (!(await confirm({ title: '确认删除', text, danger: true }))) return false
  if (!id) return true
  let answer: unknown
  const isDone = await runActionThen(reload)(async () => (answer = await records.delete(id)), { failed: '删除失败，请重试' })
  if (isDone) toastSuccess(answer, '删除成功')
  return isDone
}
