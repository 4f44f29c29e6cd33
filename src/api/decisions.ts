import { httpDelete, httpPost, httpPut } from '@/core/request'

const ROOT = '/ai/decision-analysis'
/** These paths take a form, and nothing in it. */
const EMPTY_FORM = { 'Content-Type': 'application/x-www-form-urlencoded' }

/** Remembers which version of a report the user looks at. */
export const selectDecisionVersion = (choice: { projectId: string; taskId: string; versionId: string }): Promise<unknown> =>
  httpPut(`${ROOT}/task/selectVersion`, choice, undefined, true)

/** Ends an analysis. The server forgets all of it, reports included. */
export const stopDecisionAnalysis = (projectId: string): Promise<unknown> =>
  httpDelete(`${ROOT}/project/${encodeURIComponent(projectId)}`, new URLSearchParams(), EMPTY_FORM, true)

/** Computes a further version of a report; it comes as a push. */
export const adjustDecisionAnalysis = (
  { projectId, taskId }: { projectId: string; taskId: string },
  parameters: Readonly<Record<string, number>>,
): Promise<unknown> =>
  httpPost(
    `${ROOT}/project/${encodeURIComponent(projectId)}/adjust/${encodeURIComponent(taskId)}`,
    { parameters },
    undefined,
    true,
  )

/** Computes a failed version again; it comes as a push. */
export const regenerateDecisionVersion = (versionId: string): Promise<unknown> =>
  httpPost(`${ROOT}/project/${encodeURIComponent(versionId)}/re-generate`, new URLSearchParams(), EMPTY_FORM, true)
