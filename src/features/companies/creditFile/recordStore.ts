import { textOf, type Fields } from '@/core/answer'
import type { Changes } from '@/core/changes'
import { createOnce } from '@/core/createOnce'
import { inOrder } from '@/core/inOrder'
import { initialValues, readValues, writeValues, type Values } from '@/features/forms/fields'
import { isList, type RecordModule } from './modules'

/** A record that the server has, for whoever changes it. The only one of its kind goes without an `id`. */
export function storedRecord({ title, fields, records }: RecordModule, esId: string, id = '') {
  return {
    /** What it is called where the order of its changes is kept. */
    record: `creditFile/${esId}/${title}/${id}`,

    async load(): Promise<Values> {
      const stored = (await records.list(esId)).find(record => textOf(record.id) === id)
      if (!stored && id) throw { code: 404, message: '这条内容已被删除' }
      return { ...initialValues(fields), ...readValues(fields, stored ?? {}) }
    },

    send(values: Values): Promise<unknown> {
      const record = writeValues(fields, values)
      return id ? records.update(id, record) : records.create(esId, record)
    },
  }
}

/**
 * Answers how a new record is sent, as often as the user presses: the server gets it once, also when an answer is lost and the record is
 * corrected before the next try. `stopped` comes from `whileSending`.
 */
export function recordCreator(module: RecordModule, esId: string) {
  const { fields, records } = module
  const sent = new Set<string>()
  const findSent = async () =>
    (await records.list(esId)).find(record => sent.has(JSON.stringify(writeValues(fields, readValues(fields, record)))))
  async function send(values: Values, stored?: Fields) {
    const record = writeValues(fields, values)
    sent.add(JSON.stringify(record))
    if (!stored) return records.create(esId, record)
    const made = storedRecord(module, esId, textOf(stored.id))
    return inOrder(made.record, () => made.send(values))
  }
  const correct = async (_: unknown, values: Values) => send(values, await findSent())
  const create = createOnce<Values, unknown>({ create: send, find: async () => (await findSent()) && {}, change: correct })
  let isCreated = false
  return async (values: Values, stopped?: AbortSignal): Promise<unknown> => {
    const answer = await (isCreated ? correct(undefined, values) : create(values, stopped))
    isCreated = true
    return answer
  }
}

/** Saves what the user has `changed` of the `values` of one record, and answers what the server says. */
export type SaveRecord = (values: Values, changes: Changes<Values>, stopped: AbortSignal) => Promise<unknown>

/** How one record is saved, as often as the user changes it. In a list, it is new without an `id`. */
export function recordSaver(module: RecordModule, esId: string, id = ''): SaveRecord {
  if (id || !isList(module)) return (_, changes, stopped) => changes.save({ ...storedRecord(module, esId, id), stopped })
  const create = recordCreator(module, esId)
  return (values, changes, stopped) => changes.send(() => create({ ...values }, stopped))
}
