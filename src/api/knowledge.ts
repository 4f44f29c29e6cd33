import { dataOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { localDay } from '@/core/dates'
import { orDone } from '@/core/orDone'
import { httpGet, httpPost, type UploadOptions } from '@/core/request'
import { translateText } from '@/i18n'
import type { LocalFile } from '@/platform/files'
import { uploadStorageFile } from './storage'

/** The system folder that holds what the user's digital human knows. */
export const DIGITAL_HUMAN_FOLDER_CODE = 'DIGITAL_HUMAN'

export interface KnowledgeFile {
  id: string
  name: string
  url: string
  /** In bytes, or as the server writes it. */
  size: number | string
  /** The day, without a time. */
  date: string
  /** What kind of file it is, and its word for such files, where the server says. */
  kind: string
  label: string
}

export interface KnowledgeFolder {
  id: string
  name: string
  date: string
  systemCode: string
}

const dayOf = (row: Fields): string => localDay(row.updatedAt, row.createTime, row.updateTime, row.date)

const fileOf = (row: Fields): KnowledgeFile => ({
  id: textOf(row.id),
  name: textOf(row.name, row.fileName),
  url: textOf(row.storageViewPath, row.storagePath, row.url),
  size: Number.isFinite(Number(row.size ?? NaN)) ? numberOf(row.size) : textOf(row.sizeStr, row.size),
  date: dayOf(row),
  kind: textOf(row.type).toLowerCase(),
  label: textOf(row.typeLabel),
})

const folderOf = (row: Fields): KnowledgeFolder => ({
  id: textOf(row.id),
  // The system names its own folders in Chinese.
  name: row.systemCode ? translateText(textOf(row.name)) : textOf(row.name),
  date: dayOf(row),
  systemCode: textOf(row.systemCode),
})

/** All of these are silent: whoever changes something tells the user how it went. */
const OPTIONS = { silent: true, accept: { zero: true } }
const change = (path: string, body: object = {}, sets?: string): Promise<unknown> => httpPost(path, body, { ...OPTIONS, sets })

/** What lies directly in a folder, or at the top without one. */
export async function fetchKnowledgeFiles(parentId = ''): Promise<{ folders: KnowledgeFolder[]; files: KnowledgeFile[] }> {
  const data = dataOf(await httpGet('/client/knowledge-file/list', parentId ? { parentId } : {}, OPTIONS))
  return { folders: rowsOf(data.folders).map(folderOf), files: rowsOf(data.files).map(fileOf) }
}

/** Undefined for a user who has no digital human yet. */
export async function getDigitalHumanFolderId(): Promise<string | undefined> {
  const tree = dataOf(await httpGet('/client/knowledge-folder/tree', undefined, OPTIONS))
  const folders = rowsOf(tree.folderChildren).map(folderOf)
  return folders.find(({ systemCode }) => systemCode === DIGITAL_HUMAN_FOLDER_CODE)?.id
}

/** Uploads a file into a folder, or to the top without one. `onStored`: from now on it cannot be called off. */
export async function addKnowledgeFile(
  file: LocalFile,
  folderId: string | undefined,
  options: Pick<UploadOptions, 'onProgressUpdate' | 'signal'> & { onStored?: () => unknown } = {},
): Promise<void> {
  const stored = await uploadStorageFile(file, options)
  options.signal?.throwIfAborted()
  await options.onStored?.()
  const storagePath = resolveAssetUrl(stored.url)
  const record = { name: file.name, size: stored.size, storagePath, storageViewPath: storagePath, folderId: folderId || null }
  const isThere = async () => (await fetchKnowledgeFiles(folderId)).files.some(({ url }) => url === storagePath)
  await orDone(change('/client/knowledge-file/record', record), isThere)
}

export const renameKnowledgeFile = (id: string, name: string) =>
  change('/client/knowledge-file/rename', { id, name }, `file/${id}`)
export const deleteKnowledgeFile = (id: string) => change(`/client/knowledge-file/delete?id=${encodeURIComponent(id)}`)
export const createKnowledgeFolder = (name: string, parentId = '') =>
  change('/client/knowledge-folder/create', { name, parentId: parentId || null })
export const renameKnowledgeFolder = (id: string, name: string) =>
  change('/client/knowledge-folder/rename', { id, name }, `folder/${id}`)
export const deleteKnowledgeFolder = (id: string) => change('/client/knowledge-folder/delete', { id })

/** Tells the digital human something in the user's own words. */
export const saveDigitalHumanKnowledge = (knowledgeWork: string) =>
  httpPost(
    '/client/mine/social/profile/digital-human/knowledge/save',
    { knowledgeWork },
    { silent: true, accept: { flags: true } },
  )
