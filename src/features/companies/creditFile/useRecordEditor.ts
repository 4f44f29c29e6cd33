import { nextTick, reactive, shallowReactive } from 'vue'
import { isAnswered, textOf, type Fields } from '@/core/answer'
import { tellingFailure, toastError, toastSuccess } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { findProblem, initialValues, readValues, writeValues, type Values } from '@/features/forms/fields'
import { showToast } from '@/platform/feedback'
import { deleteRecord } from './deleteRecord'
import { isList, type RecordModule } from './modules'

/** A record while it is edited. */
export interface RecordRow {
  readonly key: number
  /** Empty as long as the server has none. */
  readonly id: string
  values: Values
  /** What the values were before. */
  readonly original: Values
}

let nextKey = 1

/**
 * All records of a part of a company's credit file, edited together. `RecordListEditor` shows it; it outlives that, so that what
 * was entered is still there when the user returns.
 */
export function useRecordEditor(module: RecordModule, esId: string) {
  const { fields, records } = module
  const rowOf = (record: Fields = {}): RecordRow => {
    const values = { ...initialValues(fields), ...readValues(fields, record) }
    return { key: nextKey++, id: textOf(record.id), values, original: { ...values } }
  }
  const isChanged = ({ values, original }: RecordRow) => JSON.stringify(values) !== JSON.stringify(original)

  /** What the next load must not take from the user. */
  let unsaved: RecordRow[] = []
  /** The server may have taken a new record, but its answer was lost. */
  let isUncertain = false

  const load = async () => {
    const stored = await records.list(esId)
    const rows = stored.map(record => unsaved.find(({ id }) => id && id === textOf(record.id)) ?? rowOf(record))
    const texts = rows.map(({ values }) => JSON.stringify(values))
    rows.push(...unsaved.filter(({ id, values }) => !id && !texts.includes(JSON.stringify(values))))
    return reactive(rows.length ? rows : [rowOf()])
  }
  const list = useLoad(tellingFailure(load, module.loadFailed))
  void list.run()

  const editor = shallowReactive({
    module,
    list,
    /** Whether files are still on their way to the server; `RecordListEditor` sets it. */
    isUploading: (): boolean => false,
    /** Brings a field of a record into sight; `RecordListEditor` sets it too. */
    showField: (_row: RecordRow, _name: string): void => {},

    isChanged: (): boolean => !!(list.data ?? unsaved).some(isChanged),

    /** What the server has, as long as that is known. */
    stored: (): Values[] | undefined => list.data?.filter(({ id }) => id || !isList(module)).map(({ original }) => original),

    add(): void {
      list.data?.push(rowOf())
    },

    async remove(row: RecordRow): Promise<void> {
      const isLoss = row.id || isChanged(row)
      if (isLoss && isList(module) && !(await deleteRecord(module, row.id, textOf(row.values.name)))) return
      const rows = list.data!
      rows.splice(rows.indexOf(row), 1)
      if (!rows.length) editor.add()
    },

    /** Leads the user to what keeps the first of the changed records from being sent. */
    async showProblem(): Promise<void> {
      await nextTick()
      for (const row of (list.data ?? []).filter(isChanged)) {
        const problem = findProblem(fields, row.values)
        if (problem) return editor.showField(row, problem.name)
      }
    },

    /**
     * Sends what was changed and is complete. Answers whether nothing is left to be sent; else the user hears why, unless
     * `silent`.
     */
    async saveAll({ silent = false } = {}): Promise<boolean> {
      const say = silent ? () => {} : showToast
      if (!list.data) return !unsaved.length
      if (editor.isUploading()) {
        say('请等待文件上传完成')
        return false
      }
      if (isUncertain) {
        unsaved = list.data.filter(isChanged)
        await list.run()
        if (list.failed) return false
        isUncertain = false
      }
      const left = new Set(list.data.filter(isChanged))
      let problem = ''
      let failure: unknown
      let answer: unknown
      for (const row of left) {
        const missing = findProblem(fields, row.values)
        problem ||= missing?.text ?? ''
        if (missing) continue
        try {
          const body = writeValues(fields, row.values)
          answer = await (row.id ? records.update(row.id, body) : records.create(esId, body))
          left.delete(row)
        } catch (error) {
          failure ??= error
          isUncertain ||= !isAnswered(error)
        }
      }
      if (answer) {
        unsaved = [...left]
        await list.run()
        // Without their new ids, the records would be created again.
        if (list.failed) list.data = undefined
      }
      if (silent) return !left.size
      if (failure) toastError(failure, '保存失败，请重试')
      else if (problem) {
        showToast(problem)
        void editor.showProblem()
      } else if (answer) toastSuccess(answer, '保存成功')
      return !left.size
    },
  })
  return editor
}

export type RecordEditor = ReturnType<typeof useRecordEditor>
