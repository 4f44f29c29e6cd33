import { listOf, textOf } from '@/core/answer'
import { httpGet } from '@/core/request'

/** The plans that the user's teams work on. */

export interface WorkPlan {
  id: string
  name: string
}

export async function fetchItemPlans(page: { pageNum: number; pageSize: number }): Promise<WorkPlan[]> {
  const rows = listOf(await httpGet('/ai/items/itemPlan', page))
  return rows.map(({ id, name }) => ({ id: textOf(id), name: textOf(name) }))
}

/** Takes the step that the agent has offered in a conversation. */
export const processNextWorkStep = (memoryId: string, status: number): Promise<unknown> =>
  httpGet('/ai/work/processNext', { memoryId, status })
