import { numberOf, splitTexts, textOf, type Fields } from '@/core/answer'
import type { FieldRules } from '@/features/forms/fields'
import { choiceField, rangeField, tagsField, textField } from '@/features/forms/kinds'
import { readAttachment } from '@/features/items/attachment'
import MediaGridUpload from '@/features/publishing/MediaGridUpload.vue'
import AttachmentUpload from './AttachmentUpload.vue'
import CoverMediaUpload from './CoverMediaUpload.vue'
import SubjectPicker from './SubjectPicker.vue'
import { areNamesMissing, subjectName, type Subject } from './subjects'

/** A field of a publishing form. */
export interface PublishField<Value = unknown> extends FieldRules<Value> {
  /** The AI reads the title to find tags. */
  role?: 'title' | 'tags'
  /** Its value in what the AI has written for the form: as in a stored item, unless this tells otherwise; false takes none. */
  suggest?: false | ((data: Fields) => Value | undefined)
}

/** A start and an end. Of the AI's own only both count. */
export function period(...given: Parameters<typeof rangeField>): PublishField<readonly string[]> {
  const field = rangeField(...given)
  const suggest = (data: Fields) => {
    const range = field.read!(data)
    return range?.every(Boolean) ? range : undefined
  }
  return { ...field, suggest }
}

type Addresses = readonly string[]
/** How a missing address is sent. */
type Empty = '' | null

/** A hidden list of one address, or one that another field's control shows. */
export const address = (name: string, as: string, empty: Empty): PublishField<Addresses> => ({
  name,
  initial: [],
  suggest: false,
  read: record => (textOf(record[as]) ? [textOf(record[as])] : undefined),
  write: ([first]) => ({ [as]: first || empty }),
})

/** The picture that lists show, and a film. */
export const cover = (
  image: string,
  {
    video,
    empty = '',
    missing = '请上传微缩图',
    label = '项目主图',
  }: { video?: string; empty?: Empty; missing?: string; label?: string } = {},
): PublishField<Addresses>[] => [
  {
    ...address(image, 'thumbnailPath', empty),
    label,
    labelAbove: true,
    required: true,
    control: CoverMediaUpload,
    props: { allowVideo: !!video, imagePrefillFieldKey: image, videoPrefillFieldKey: video },
    models: { imageValue: image, ...(video && { videoValue: video }) },
    check: list => (list.length ? undefined : missing),
    checkedLast: true,
  },
  ...(video ? [address(video, 'videoPath', empty)] : []),
]

/** The name of the item, to which the AI finds tags. */
export const title = (name: string, label: string, texts: { placeholder: string; required: string }): PublishField<string> => ({
  ...textField(name, label, { as: 'name', ...texts }),
  role: 'title',
  labelAbove: true,
  props: { class: 'p-0', maxlength: 15, showWordLimit: true },
})

export const tags = (name: string, required = '请添加至少一个标签'): PublishField<Addresses> => ({
  ...tagsField(name, '项目标签', { as: 'labels', required }),
  role: 'tags',
})

/** The one in whose name it is published: sent as `as`, and found in a stored item by `nameIn`. */
export const subject = (
  as: string,
  label: string,
  placeholder: string,
  nameIn = ({ enterpriseInfo }: Fields) => companyName(enterpriseInfo),
): PublishField<Subject> => ({
  name: as,
  label,
  placeholder,
  initial: {},
  control: SubjectPicker,
  suggest: false,
  check: ({ name }) => (name === undefined && areNamesMissing.value ? '您的名称还没有加载，请稍后再试' : undefined),
  // An item in nobody's name stays so.
  read(record) {
    const name = nameIn(record)
    return { name, isTyped: !name }
  },
  write: value => ({ [as]: subjectName(value) || undefined }),
})

export function companyName(info: unknown): string {
  const { enterpriseName, companyName, name } = (info ?? {}) as Fields
  return textOf(enterpriseName, companyName, name)
}

/** The kinds of an item; the AI counts them from `aiStart`. */
export const categories = (name: string, options: readonly string[], aiStart: 0 | 1 = 1): PublishField<number> => ({
  ...choiceField(name, options, { as: 'type' }),
  suggest: ({ type }) => {
    const place = Math.trunc(numberOf(type, -1)) - aiStart
    return options[place] === undefined ? undefined : place
  },
})

type Landing = 'first' | 'last' | undefined

/**
 * The pictures of an item. Its page shows one more, the landing picture: the `first` of these, or the `last`, which is then
 * sent alone.
 */
export const grid = (
  pageType: string,
  { landing, empty = '' }: { landing?: Landing; empty?: Empty } = {},
): PublishField<Addresses> => ({
  name: 'images',
  initial: [],
  labelAbove: true,
  control: MediaGridUpload,
  props: { pageType, prefillFieldKey: 'images' },
  suggest: false,
  read: ({ imgPaths, landImgPath }) => {
    const own = splitTexts(imgPaths)
    return !landing || (landing === 'first' && own.includes(textOf(landImgPath))) ? own : [...own, ...splitTexts(landImgPath)]
  },
  write: images => {
    if (!landing) return { imgPaths: images.join() }
    const own = landing === 'last' ? images.slice(0, -1) : images
    return { imgPaths: own.join(), landImgPath: images.at(landing === 'last' ? -1 : 0) ?? empty }
  },
})

export const attachment = (label = '附件'): PublishField<string> => ({
  name: 'attachmentUrl',
  label,
  labelAbove: true,
  initial: '',
  control: AttachmentUpload,
  suggest: false,
  check: text => (text && !readAttachment(text) ? '附件没有上传成功，请重试或删除' : undefined),
  read: ({ attachmentUrl }) => (readAttachment(attachmentUrl) ? textOf(attachmentUrl) : undefined),
  write: attachmentUrl => ({ attachmentUrl }),
})
