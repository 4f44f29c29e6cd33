import type { StoredFileInfo } from '@/api/storage'
import type { FieldRules, Values } from '@/features/forms/fields'
import type { SizeLimit } from '@/platform/files'
import FileUpload from './FileUpload.vue'

interface FilesOptions {
  max: number
  /** Said when there is no file; there may be none without it. */
  required?: string
  fileType?: 'image' | 'all'
  hint?: string
  limit?: SizeLimit
}

/** Pictures or documents in a form, held as the addresses that the server gave them. */
export const filesField = (
  name: string,
  label: string,
  { max, required, fileType = 'image', hint, limit }: FilesOptions,
): FieldRules<string[]> => ({
  name,
  label,
  labelAbove: true,
  hint,
  initial: [],
  control: FileUpload,
  props: { maxFiles: max, fileType, limit },
  required: !!required,
  check: files => (files.length ? undefined : required),
})

/** The same for a server that wants to hear again what it has told of the files. The form holds that too: it may outlive the app. */
export const toldFilesField = (name: string, ...given: [label: string, FilesOptions]): FieldRules[] => [
  { ...filesField(name, ...given), models: { modelValue: name, told: 'told' } } as FieldRules,
  { name: 'told', initial: {} },
]

/** Undefined for a file that was there before the form. */
export const toldOf = ({ told }: Values, url: string) => (told as Record<string, StoredFileInfo>)[url]
