import type { Component } from 'vue'
import type { Fields } from '@/core/answer'

/** What a form holds, by the names of its fields. */
export type Values = Record<string, unknown>

/** One value of a form: what shows it, when it is fine, and how it travels. Texts are in Simplified Chinese, to be looked up. */
export interface FieldRules<Value = unknown> {
  name: string
  initial: Value
  /** Without one, nothing shows the value: it comes with a record and goes back with it. */
  control?: Component
  props?: Fields
  label?: string
  placeholder?: string
  /** The label stands above the control, which does not show it itself. */
  labelAbove?: boolean
  /** Stands below a control whose label is above it. */
  hint?: string
  /** Once such a text has been changed, the user still sees below it what stood there. Its label is above it. */
  tracked?: boolean
  /** The values behind the control's models, where it has another than `modelValue`. */
  models?: Record<string, string>
  /** Marks the field as one that has to be filled in; `check` holds the user to it. */
  required?: boolean
  /** What to tell the user about a value that cannot be sent. */
  check?(value: Value): string | undefined
  /** Fields are checked in their order on the screen, these after all others. */
  checkedLast?: boolean
  /** The value in a record of the server; undefined where the record says nothing about it. */
  read?(record: Fields): Value | undefined
  /** What the server gets of it. */
  write?(value: Value, isDraft: boolean): Fields
}

export const initialValues = (fields: readonly FieldRules[]): Values =>
  Object.fromEntries(fields.map(({ name, initial }) => [name, structuredClone(initial)]))

export const readValues = (fields: readonly FieldRules[], record: Fields): Values =>
  Object.fromEntries(fields.map(({ name, read }) => [name, read?.(record)] as const).filter(([, value]) => value !== undefined))

export const writeValues = (fields: readonly FieldRules[], values: Values, isDraft = false): Fields =>
  Object.assign({}, ...fields.map(({ name, write }) => write?.(values[name], isDraft)))

/** The first field that cannot be sent as it is, and why. */
export function findProblem(fields: readonly FieldRules[], values: Values): { name: string; text: string } | undefined {
  for (const last of [false, true]) {
    for (const { name, check, checkedLast = false } of fields) {
      const text = checkedLast === last && check?.(values[name])
      if (text) return { name, text }
    }
  }
  return undefined
}
