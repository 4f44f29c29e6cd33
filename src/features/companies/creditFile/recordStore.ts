import { textOf, type Fields } from '@/core/answer'
import { overwritten } from '@/core/changes'
import { createOnce } from '@/core/createOnce'
import { inOrder } from '@/core/inOrder'
import { initialValues, readValues, writeValues, type Values } from '@/features/forms/fields'
import { isList, type RecordModule } from './modules'

/**
 * Sends a record and answers what the server says. Of one that the server has, only the `changes` are laid over what it holds by then:
 * others may have changed the rest. `stopped` comes from `whileSending`.
 */
export type StoreRecord = (values: Values, changes: Values, stopped?: AbortSignal) => Promise<unknown>

/** What forms and editors call a record whose order they keep. */
export const creditRecord = (esId: string, module: RecordModule, id: string) => `creditFile/${esId}/${module.title}/${id}`

/**
 * How one record of a company's credit file is stored, as often as the user changes it. Without an `id` it is new: the server gets
 * it once, also when an answer is lost and the record is corrected before the next try.
 */
export function recordStore(module: RecordModule, esId: string, id: string): StoreRecord {
  const { fields, records } = module

  function change(id: string, changes: Values, stopped?: AbortSignal) {
    let sent: Values = {}
    async function read(): Promise<Values> {
      const stored = (await records.list(esId)).find(record => textOf(record.id) === id)
      if (!stored && id) throw { code: 404, message: '这条内容已被删除' }
      return { ...initialValues(fields), ...readValues(fields, stored ?? {}) }
    }
    function write(values: Values) {
      const record = writeValues(fields, values)
      return id ? records.update(id, record) : records.create(esId, record)
    }
    async function send(note: (sent: Values) => void) {
      const now = await read()
      stopped?.throwIfAborted()
      note((sent = { ...now, ...changes }))
      return write(sent)
    }
    async function putRight(others: readonly unknown[]) {
      const now = await read()
      return write({ ...now, ...overwritten(sent, now, others), ...changes })
    }
    return inOrder(creditRecord(esId, module, id), send, { putRight })
  }
  // The one record of a company has no id, and replaces what was there.
  if (id || !isList(module)) return (_, changes, stopped) => change(id, changes, stopped)

  const sent = new Set<string>()
  const findSent = async () =>
    (await records.list(esId)).find(record => sent.has(JSON.stringify(writeValues(fields, readValues(fields, record)))))
  async function send(values: Values, stored?: Fields) {
    const record = writeValues(fields, values)
    sent.add(JSON.stringify(record))
    return stored ? change(textOf(stored.id), values) : records.create(esId, record)
  }
  const correct = async (_: unknown, values: Values) => send(values, await findSent())
  const create = createOnce<Values, unknown>({ create: send, find: async () => (await findSent()) && {}, change: correct })
  let isCreated = false
  return async (values, _, stopped) => {
    const answer = await (isCreated ? correct(_, values) : create(values, stopped))
    isCreated = true
    return answer
  }
}
