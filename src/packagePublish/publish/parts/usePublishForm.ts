import { watch } from 'vue'
import { createCareerItem, editCareerItem, getCareerItem, getOwnCareerItems, itemRecord } from '@/api/careerItems'
import {
  accepted,
  dataOf,
  fieldsOf,
  firstOf,
  isRecord,
  numberOf,
  parseJson,
  splitTexts,
  textOf,
  type Fields,
} from '@/core/answer'
import { createOnce, newIn } from '@/core/createOnce'
import { goHomeTab } from '@/core/navigation'
import { initialValues, findProblem, readValues, writeValues, type Values } from '@/features/forms/fields'
import { useForm } from '@/features/forms/useForm'
import { CAREER_ITEM_STATUS, kindOfForm } from '@/features/items/kinds'
import { applyPublishPrefill, clearPrefillLocks, PUBLISH_PREFILL_FIELDS } from '@/features/publishing/prefill'
import { confirm, showToast } from '@/platform/feedback'
import { goBack, onPageShow, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { autoSuggestTags } from './autoSuggestTags'
import type { PublishField } from './fields'
import { subjectNames } from './subjects'

interface PublishRules {
  name: string
  fields: readonly PublishField[]
  tagSource?: (values: Values) => string
  needsAiMark?: boolean
  onPrefilled: (data: Fields) => void
}

/** What the server itself tells of an item, beside records such as that of its publisher: how it stands, and what readers did with it. */
const SERVERS_OWN = /^(id|itemType|status|(create|update)\w*|is[A-Z]\w*|\w+Count)$/

/** What its publisher has said of an item. Forms send lists as one text. */
const saidOf = (item: Fields): Fields =>
  Object.fromEntries(
    Object.entries(item)
      .map(([name, value]) => [name, Array.isArray(value) ? splitTexts(value).join() : value] as const)
      .filter(([name, value]) => !SERVERS_OWN.test(name) && !isRecord(value) && firstOf(value) !== undefined),
  )

/** What the fields take over of what the AI has written for the form: nothing that the user could neither see nor correct. */
function suggestedValues(fields: readonly PublishField[], data: Fields): Values {
  const told = Object.fromEntries(Object.entries(data).filter(([, value]) => value !== false))
  return readValues(
    fields
      .filter(({ control, suggest }) => control && suggest !== false)
      .map(field => ({ ...field, read: field.suggest || field.read })),
    told,
  )
}

const listOwn = (itemType: string) => getOwnCareerItems({ pageNum: 1, pageSize: 20, itemType })

/** Publishes one item, however often it is sent. What stands there after an answer was lost is changed. */
function createItemOnce(segment: string, itemType: string, edit: (id: string, payload: Fields) => Promise<unknown>) {
  const findNew = newIn(() => listOwn(itemType))
  return createOnce<Fields, string | undefined>({
    // Not every answer names the item.
    create: async payload => textOf(dataOf(accepted(await createCareerItem(segment, payload), { zero: true })).id) || undefined,
    find: async ({ name }) => (await findNew(item => item.name === textOf(name)))?.id,
    async change(id, payload) {
      await edit(id, payload)
      return id
    },
  })
}

export function usePublishForm({ name, fields, tagSource, needsAiMark, onPrefilled }: PublishRules) {
  const { segment, itemType } = kindOfForm(name)!
  const { query, channel } = usePage()
  const { mode, id = '', data = '' } = query
  const isEditMode = mode === 'edit' && !!id

  const values = initialValues(fields)
  clearPrefillLocks(name)
  applyPublishPrefill(values, name)
  const suggested = fieldsOf(parseJson(data))
  if (Object.keys(suggested).length && (!needsAiMark || suggested.isAiPublish === true)) {
    Object.assign(values, suggestedValues(fields, suggested))
    onPrefilled(suggested)
  }
  // Whoever has had to sign in again meanwhile finds the names that they publish in.
  onPageShow(() => void subjectNames.run())

  /** Sent along, what the form does not ask for stays as it is; so does the status of an item that is not public. */
  let stored: Fields = {}
  async function loadItemForEdit(): Promise<Values> {
    const item = await getCareerItem(segment, id)
    if (!item) throw new Error()
    const status = numberOf(item.status)
    const isHidden = status === CAREER_ITEM_STATUS.draft || status === CAREER_ITEM_STATUS.offShelf
    stored = { ...saidOf(item), status: isHidden ? status : undefined }
    clearPrefillLocks(name)
    return { ...initialValues(fields), ...readValues(fields, item) }
  }

  const form = useForm({
    values,
    sets: itemRecord(id),
    load: isEditMode ? loadItemForEdit : undefined,
    check: held => findProblem(fields, held),
    askBeforeLeaving: isEditMode ? undefined : askDraftOnBack,
  })

  // The landing picture stands in no control: it goes when the user removes it where it does.
  const { thumbnails, images, landing } = PUBLISH_PREFILL_FIELDS[name]!
  const valueOf = (field: string) => form.values[field] as string[]
  for (const shown of landing ? [thumbnails!, images!] : []) {
    watch(
      () => valueOf(shown),
      (now, before) => {
        const removed = before.filter(address => !now.includes(address))
        form.values[landing!] = valueOf(landing!).filter(address => !removed.includes(address))
      },
    )
  }

  const edit = async (itemId: string, payload: Fields) => accepted(await editCareerItem(segment, itemId, payload), { zero: true })
  const create = createItemOnce(segment, itemType, edit)
  async function createAndTell(payload: Fields, stopped?: AbortSignal): Promise<void> {
    const id = await create(payload, stopped)
    // Whoever has opened the form leads to the item from now on.
    const findId = async () => (await listOwn(itemType).catch(() => [])).find(({ name }) => name === textOf(payload.name))?.id
    if (channel) void (async () => channel.emit('itemSaved', id ?? (await findId())))()
  }
  const send = isEditMode ? (payload: Fields) => edit(id, payload) : createAndTell

  async function submitItemForm(): Promise<void> {
    const done = await form.save((held, stopped) => send({ ...stored, ...writeValues(fields, held) }, stopped), {
      failed: isEditMode ? '编辑失败' : '发布失败',
    })
    if (!done) return
    // Another phone may have made it public since it was opened.
    const edited = stored.status === undefined ? '编辑成功' : '编辑成功，上架后别人才能看到'
    showToast({ text: isEditMode ? edited : '提交审核中', kind: 'success' })
    storage.set('needRefreshHome', true)
    goHomeTab()
  }

  async function saveItemDraft(): Promise<void> {
    const done = await form.save(
      (held, stopped) => send({ ...writeValues(fields, held, true), status: CAREER_ITEM_STATUS.draft }, stopped),
      { during: '存稿中...', done: '存稿成功', failed: '存稿失败，请重试' },
    )
    if (done) goBack()
  }

  async function askDraftOnBack(): Promise<void> {
    const wantsDraft = await confirm({
      title: '提示',
      text: '是否需要存草稿？',
      confirmText: '存稿',
      cancelText: '不存稿',
      mustAnswer: true,
    })
    if (wantsDraft) await saveItemDraft()
    else if (wantsDraft === false) goBack()
  }

  // An item that is changed, or written by the AI, has its tags already.
  if (mode !== 'edit' && !data) autoSuggestTags(form, fields, tagSource)

  return { form, isEditMode, submitItemForm }
}
