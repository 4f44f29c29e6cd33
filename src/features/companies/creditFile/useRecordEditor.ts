import { nextTick, reactive, shallowReactive, watch } from 'vue'
import { isAnswered, textOf, type Fields } from '@/core/answer'
import { changesIn, type Changes } from '@/core/changes'
import { tellingFailure, toastError, toastSuccess } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { findProblem, initialValues, readValues, writeValues, type Values } from '@/features/forms/fields'
import { keepForm } from '@/features/forms/keptForm'
import { showToast } from '@/platform/feedback'
import { deleteRecord } from './deleteRecord'
import { isList, type RecordModule } from './modules'
import { recordSaver, type SaveRecord } from './recordStore'

/** A record while it is edited. */
interface RecordRow {
  readonly key: number
  /** Empty as long as the server has none. */
  readonly id: string
  readonly values: Values
  readonly changes: Changes<Values>
  readonly save: SaveRecord
}

interface Saving {
  /** From `whileSending`. */
  stopped: AbortSignal
  /** Somebody else tells the user how it went. */
  silent?: boolean
}

let nextKey = 1

/**
 * All records of a module of a company's credit file, edited together. `RecordListEditor` shows it; it outlives that, so that what
 * was entered is still there when the user returns. What is not saved outlives the app too, until the calling scope ends.
 */
export function useRecordEditor(module: RecordModule, esId: string) {
  const { fields, records } = module
  const rowOf = (record: Fields = {}): RecordRow => {
    const values = reactive({ ...initialValues(fields), ...readValues(fields, record) })
    const id = textOf(record.id)
    return { key: nextKey++, id, values, changes: changesIn(values), save: recordSaver(module, esId, id) }
  }
  const isChanged = ({ changes }: RecordRow) => Object.keys(changes.changed()).length > 0
  const changedRows = (): RecordRow[] => list.data?.filter(isChanged) ?? []
  const textIn = (values: Values) => JSON.stringify(writeValues(fields, values))

  const unsaved = reactive({ rows: [] as { id: string; values: Partial<Values> }[] })
  if (esId) keepForm(unsaved, () => unsaved.rows.length > 0).open(`creditFile/${esId}/${module.title}`)
  /** Lays what was written before the app was closed over what the server has. */
  function takeUnsaved(rows: RecordRow[]) {
    for (const { id, values } of unsaved.rows) {
      const row = id || !isList(module) ? rows.find(row => row.id === id) : rowOf()
      if (!row) continue
      Object.assign(row.values, values)
      // A new one may have arrived.
      if (!rows.some(other => textIn(other.values) === textIn(row.values))) rows.push(row)
    }
  }

  /** Lays what the user has changed over what the server has. */
  const load = async (): Promise<RecordRow[]> => {
    const stored = (await records.list(esId)).map(rowOf)
    if (!list.data) takeUnsaved(stored)
    const own = new Set(list.data)
    const rows = stored.map(row => {
      // A new one may be there, though its answer was lost.
      const isMine = ({ id, changes }: RecordRow) =>
        id || !isList(module) ? id === row.id : changes.held().some(values => textIn(values) === textIn(row.values))
      const mine = [...own].find(isMine)
      if (!mine) return row
      own.delete(mine)
      mine.changes.follow(row.values)
      return { ...mine, id: row.id, save: row.save }
    })
    for (const row of own) {
      if (!isList(module) || !isChanged(row)) continue
      if (!row.id) rows.push(row)
      // What the user is writing outlives the record that a colleague has deleted.
      else {
        const anew = rowOf()
        Object.assign(anew.values, row.values)
        rows.push({ ...anew, key: row.key })
      }
    }
    return reactive(rows.length ? rows : [rowOf()])
  }
  const list = useLoad(tellingFailure(load, module.loadFailed))
  void list.run()
  watch(
    () => list.data && changedRows().map(({ id, changes }) => ({ id, values: changes.changed() })),
    rows => rows && (unsaved.rows = rows),
  )

  /** Sends what was changed and is complete, until the user no longer waits. */
  async function sendChanged(stopped: AbortSignal) {
    const left = new Set(changedRows())
    let answer: unknown
    let failure: unknown
    for (const row of left) {
      if (stopped.aborted) break
      if (findProblem(fields, row.values)) continue
      try {
        answer = await row.save(row.values, row.changes, stopped)
        left.delete(row)
      } catch (error) {
        failure ??= error
      }
    }
    return { left: [...left], answer, failure }
  }

  const editor = shallowReactive({
    module,
    list,
    /** Whether files are still on their way to the server; `RecordListEditor` sets it. */
    isUploading: (): boolean => false,
    /** Brings a field of a record into sight; `RecordListEditor` sets it too. */
    showField: (_row: RecordRow, _name: string): void => {},

    isChanged: (): boolean => changedRows().length > 0,

    /** Whether the user would lose anything by leaving. */
    holdsUnsaved: (): boolean => editor.isChanged() || editor.isUploading(),

    /** What the server has, as long as that is known. */
    stored: (): Values[] | undefined =>
      list.data?.filter(({ id }) => id || !isList(module)).map(({ changes }) => changes.stored()),

    add(): void {
      list.data?.push(rowOf())
    },

    async remove({ key }: RecordRow): Promise<void> {
      const find = () => list.data!.find(row => row.key === key)
      // The server may have it already, and the list tells under which id.
      if (!find()?.id && ((find()?.changes.held().length ?? 0) > 1 || list.failed)) {
        await list.run()
        if (list.failed) return
      }
      const row = find()
      const isLoss = row && (row.id || isChanged(row))
      if (isLoss && isList(module) && !(await deleteRecord(module, row.id, textOf(row.values.name), list.run))) return
      list.data = reactive(list.data!.filter(row => row.key !== key))
      if (!list.data.length) editor.add()
    },

    /** Leads the user to what keeps the first of the changed records from being sent. */
    async showProblem(): Promise<void> {
      await nextTick()
      for (const row of changedRows()) {
        const problem = findProblem(fields, row.values)
        if (problem) return editor.showField(row, problem.name)
      }
    },

    /** Sends what was changed and is complete. Answers whether nothing is left to be sent; else the user hears why, unless `silent`. */
    async saveAll({ stopped, silent = false }: Saving): Promise<boolean> {
      if (!list.data) return true
      if (editor.isUploading()) {
        if (!silent) showToast('请等待文件上传完成')
        return false
      }
      const { left, answer, failure } = await sendChanged(stopped)
      const problem = left.map(({ values }) => findProblem(fields, values)).find(Boolean)
      // What is refused may be there no longer.
      if (answer || isAnswered(failure)) await list.run()
      if (silent || stopped.aborted) return !left.length
      if (failure) toastError(failure, '保存失败，请重试')
      else if (problem) {
        showToast(problem.text)
        void editor.showProblem()
      } else if (answer) toastSuccess(answer, '保存成功')
      return !left.length
    },
  })
  return editor
}

export type RecordEditor = ReturnType<typeof useRecordEditor>
