import FileUpload from '@/features/files/FileUpload.vue'
import type { FieldRules } from '@/features/forms/fields'

/** Pictures or films that prove something. */
export const proofField = (name: string, label: string, fileType: 'image' | 'video' | 'media', maxFiles = 30): FieldRules => ({
  name,
  label,
  labelAbove: true,
  initial: [],
  control: FileUpload,
  props: { fileType, maxFiles, confirmsRemoval: true },
})
