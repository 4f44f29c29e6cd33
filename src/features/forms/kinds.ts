import FormField from '@/components/FormField.vue'
import { firstOf, numberOf, splitTexts, type Fields } from '@/core/answer'
import { localTime } from '@/core/dates'
import AmountField from './AmountField.vue'
import ChoiceField from './ChoiceField.vue'
import DateField from './DateField.vue'
import DateRangeField from './DateRangeField.vue'
import type { FieldRules } from './fields'
import TagInput from './TagInput.vue'
import { realTags } from './tags'

/** The fields that forms are made of. `as` is the name under which the server knows one, when it is another. */

/** Room for a mark and seven characters; longer labels wrap. */
const LABEL_WIDTH = '8em'

interface Options {
  as?: string
  placeholder?: string
  /** Said when the field is left empty; it may stay empty without one. */
  required?: string
}

const storedText = (record: Fields, name: string): string | undefined => {
  const value = firstOf(record[name])
  return value === undefined ? undefined : String(value)
}

export function textField(
  name: string,
  label: string,
  { as = name, max = 10_000, clean, required, ...rest }: Options & { max?: number; clean?: (text: string) => string } = {},
): FieldRules<string> {
  return {
    ...rest,
    name,
    label,
    initial: '',
    control: FormField,
    props: { labelWidth: LABEL_WIDTH, maxlength: max, ...(clean && { clean }) },
    required: !!required,
    check: text => (text.trim() ? undefined : required),
    read: record => storedText(record, as),
    write: text => ({ [as]: text }),
  }
}

/** Shows what is known already; long texts wrap. */
export const knownField = (field: FieldRules<string>): FieldRules<string> => ({
  ...field,
  required: false,
  placeholder: '—',
  props: { ...field.props, type: 'textarea', rows: 1, autosize: true, readonly: true },
})

/** Room for several lines. */
export const areaField = (name: string, label: string, { max = 5000, ...options }: Options & { max?: number } = {}) => ({
  ...textField(name, label, options),
  labelAbove: true,
  props: { type: 'textarea', class: 'p-0', autosize: { minHeight: 72 }, maxlength: max, showWordLimit: true },
})

/** The same field, but what is written travels without the blanks around it. */
export const trimmed = (field: FieldRules<string>): FieldRules<string> => ({
  ...field,
  write: (text, isDraft) => field.write!(text.trim(), isDraft),
})

type Amount = string | number | null

/** Held as typed, sent as a number. */
export function amountField(
  name: string,
  label: string,
  unit: string,
  { as = name, required, ...rest }: Options = {},
): FieldRules<Amount> {
  return {
    ...rest,
    name,
    label,
    initial: '',
    control: AmountField,
    props: { labelWidth: LABEL_WIDTH, unit },
    required: !!required,
    check: amount => (numberOf(amount) > 0 ? undefined : required),
    read: record => (numberOf(record[as]) ? String(record[as]) : undefined),
    write: amount => ({ [as]: numberOf(amount) }),
  }
}

/** One of a few; held and sent as its place among the options. */
export const choiceField = (name: string, options: readonly string[], { as = name }: Options = {}): FieldRules<number> => ({
  name,
  initial: 0,
  labelAbove: true,
  control: ChoiceField,
  props: { options },
  read: record => {
    const place = firstOf(record[as])
    return place === undefined ? undefined : Number(place)
  },
  write: place => ({ [as]: place }),
})

export const dateField = (
  name: string,
  label: string,
  { as = name, required, withTime, ...rest }: Options & { withTime?: boolean } = {},
): FieldRules<string> => ({
  ...rest,
  name,
  label,
  initial: '',
  control: DateField,
  props: { withTime },
  required: !!required,
  check: moment => (moment ? undefined : required),
  read: record => localTime(record[as]) || undefined,
  write: moment => ({ [as]: moment }),
})

/** A start and an end, each sent under its own name; `empty` is what a missing one is sent as. */
export const rangeField = (
  name: string,
  label: string,
  ends: readonly [string, string],
  { required, withTime, empty = '' }: { required?: string; withTime?: boolean; empty?: '' | null } = {},
): FieldRules<readonly string[]> => ({
  name,
  label,
  labelAbove: true,
  initial: [],
  control: DateRangeField,
  props: { withTime },
  required: !!required,
  check: range => (range[0] && range[1] ? undefined : required),
  read: record => {
    const range = ends.map(end => localTime(record[end]))
    return range.some(Boolean) ? range : undefined
  },
  write: range => Object.fromEntries(ends.map((end, i) => [end, range[i] || empty])),
})

export const tagsField = (name: string, label: string, { as = name, required }: Options = {}): FieldRules<readonly string[]> => ({
  name,
  label,
  labelAbove: true,
  initial: [],
  control: TagInput,
  required: !!required,
  check: tags => (realTags(tags).length ? undefined : required),
  read: record => (firstOf(record[as]) === undefined ? undefined : splitTexts(record[as])),
  write: tags => ({ [as]: realTags(tags).join() }),
})
