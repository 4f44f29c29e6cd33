import { fieldsOf, jsonOf, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** How far the user has come with the credit file of a company. */
const CREDIT_FILL_DRAFT_KEY = 'creditInfoFillDraft_v1'

export const saveDraft = (draft: { step: number; esid: string; companyName: string }): boolean =>
  storage.set(CREDIT_FILL_DRAFT_KEY, { ...draft, updatedAt: Date.now() })

const stepOf = (value: unknown, count: number): number | undefined => {
  const step = Number(value)
  return Number.isInteger(step) && step >= 1 && step <= count ? step : undefined
}

/** The step that the way to the page asks for, else where the user stopped at this company, else the first of `count`. */
export function firstStep(asked: string | undefined, esid: string, count: number): number {
  const draft = fieldsOf(jsonOf(storage.get(CREDIT_FILL_DRAFT_KEY)))
  return stepOf(asked, count) ?? (textOf(draft.esid) === esid ? stepOf(draft.step, count) : undefined) ?? 1
}
