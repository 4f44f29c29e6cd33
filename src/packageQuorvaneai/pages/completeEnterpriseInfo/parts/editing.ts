import { shallowReactive } from 'vue'
import type { RecordModuleKey } from '@/features/companies/creditFile/modules'
import type { RecordEditor } from '@/features/companies/creditFile/useRecordEditor'
import { keepWithPart } from '@/features/conversation/keepWithPart'
import type { Part } from '@/features/conversation/types'
import type { Editing } from './verify/overview'

/** What the user is changing on a card. The agent may go on to another step on the same one. */
export const editorsOf = (part: Part<'creditStep'>) =>
  keepWithPart(part, 'editors', () => shallowReactive<Partial<Record<RecordModuleKey, RecordEditor>>>({}))

/** The talk may go on, but not over this. */
export const isHalfWritten = (part: Part): boolean =>
  part.kind === 'creditStep' && part.editing && Object.values(editorsOf(part)).some(editor => editor.isChanged())

interface OverviewState {
  editing?: Editing
  isSeen?: boolean
  /** The agent doesn't know yet what the user has changed. */
  isNews?: boolean
}
export const overviewStateOf = (part: Part<'creditOverview'>) =>
  keepWithPart(part, 'state', () => shallowReactive<OverviewState>({}))
