import { textOf, type Fields } from '@/core/answer'
import { createOnce } from '@/core/createOnce'
import { readValues, writeValues } from '@/features/forms/fields'
import { isList, type RecordModule } from './modules'

/** Sends a record and answers what the server says. `stopped` comes from `whileSending`. */
export type StoreRecord = (record: Fields, stopped: AbortSignal) => Promise<unknown>

/**
 * How one record of a company's credit file is stored, as often as the user changes it. Without an `id` it is new: the server gets
 * it once, also when an answer is lost and the record is corrected before the next try.
 */
export function recordStore(module: RecordModule, esId: string, id: string): StoreRecord {
  const { fields, records } = module
  if (id) return record => records.update(id, record)
  // The one record of a company replaces what was there.
  if (!isList(module)) return record => records.create(esId, record)

  const sent = new Set<string>()
  const findSent = async () =>
    (await records.list(esId)).find(record => sent.has(JSON.stringify(writeValues(fields, readValues(fields, record)))))
  const create = (record: Fields) => {
    sent.add(JSON.stringify(record))
    return records.create(esId, record)
  }
  return createOnce<Fields, unknown>({
    create,
    find: async () => (await findSent()) && {},
    async change(_, record) {
      const stored = await findSent()
      if (!stored) return create(record)
      sent.add(JSON.stringify(record))
      return records.update(textOf(stored.id), record)
    },
  })
}
