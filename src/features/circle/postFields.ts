import type { FieldRules } from '@/features/forms/fields'
import { areaField } from '@/features/forms/kinds'
import MediaGridUpload from '@/features/publishing/MediaGridUpload.vue'
import { translateText } from '@/i18n'

/** What a free post is made of. */
export type PostValues = { images: string[]; name: string }

/** Pictures or words: one of them will do. */
export const checkPost = ({ images, name }: PostValues) =>
  images.length || name.trim() ? undefined : { text: '写点什么，或上传图片' }

/** The fields of a free post, a list for each card. */
export const postCards = (label: string): FieldRules[][] => [
  [
    {
      name: 'images',
      label: '上传图片',
      labelAbove: true,
      initial: [],
      control: MediaGridUpload,
      props: {
        maxFiles: 6,
        prefillFieldKey: 'images',
        permissionTipStorageKey: 'benefactor_permission_tip_freeRelease_image_v1',
        permissionTipDesc: translateText('为发布随心一发内容，将允许你选择或拍摄图片，仅用于本次发布展示。'),
      },
    },
  ],
  [areaField('name', label, { max: 500, placeholder: '这一刻想说点什么' })],
]
