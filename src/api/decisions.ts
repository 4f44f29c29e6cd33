import { httpDelete, httpPost, httpPut } from '@/core/request'

const ROOT = '/ai/decision-analysis'
/** Some paths take a form, and nothing in it. */
const EMPTY_FORM = new URLSearchParams()

/** Remembers which version of a report the user looks at. */
export const selectDecisionVersion = (choice: { projectId: string; taskId: string; versionId: string }): Promise<unknown> =>
  httpPut(`${ROOT}/task/selectVersion`, choice, { silent: true, sets: `decision/${choice.taskId}` })

/** Ends an analysis. The server forgets all of it, reports included. */
export const stopDecisionAnalysis = (projectId: string): Promise<unknown> =>
  httpDelete(`${ROOT}/project/${encodeURIComponent(projectId)}`, EMPTY_FORM, { silent: true })

/** Computes a further version of a report; it comes as a push. */
export const adjustDecisionAnalysis = (
  { projectId, taskId }: { projectId: string; taskId: string },
  parameters: Readonly<Record<string, number>>,
): Promise<unknown> =>
  httpPost(
    `${ROOT}/project/${encodeURIComponent(projectId)}/adjust/${encodeURIComponent(taskId)}`,
    { parameters },
    { silent: true },
  )

/** Computes a failed version again; it comes as a push. */
export const regenerateDecisionVersion = (versionId: string): Promise<unknown> =>
  httpPost(`${ROOT}/project/${encodeURIComponent(versionId)}/re-generate`, EMPTY_FORM, { silent: true })
