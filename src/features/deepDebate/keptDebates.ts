import { largeStorage } from '@/platform/largeStorage'
import { storage } from '@/platform/storage'
import type { DeepDebate } from './debates'
import type { DebateStep } from './steps'

/** What is kept on the phone of the last few debates, so that they can be followed and read after a restart. */
export type KeptDebate = Pick<DeepDebate, 'taskId' | 'memoryId' | 'topic' | 'status'>

const KEY = 'deepDebateContexts'
const MOST_DEBATES = 4
const MOST_STEPS = 400
const stepsKey = (taskId: string) => `deepDebateFramesByTask/${taskId}`

/** The newest first. */
export const keptDebates = (): KeptDebate[] => storage.get<KeptDebate[]>(KEY) ?? []

export function noteDebate({ taskId, memoryId, topic, status }: DeepDebate): void {
  if (!taskId) return
  const others = keptDebates().filter(known => known.taskId !== taskId)
  while (others.length >= MOST_DEBATES) {
    // Debates that still run have to be followed, so finished ones go first.
    const [dropped] = others.splice(
      others.findLastIndex(known => known.status !== 'running'),
      1,
    )
    void largeStorage.remove(stepsKey(dropped!.taskId))
  }
  storage.set(KEY, [{ taskId, memoryId, topic, status }, ...others])
}

export function forgetDebate({ taskId }: DeepDebate): void {
  void largeStorage.remove(stepsKey(taskId))
  storage.set(
    KEY,
    keptDebates().filter(known => known.taskId !== taskId),
  )
}

export const keepSteps = (taskId: string, steps: readonly DebateStep[]): Promise<unknown> =>
  largeStorage.set(
    stepsKey(taskId),
    steps.slice(-MOST_STEPS).map(step => ({ ...step })),
  )

export const keptSteps = async (taskId: string): Promise<DebateStep[]> =>
  (taskId && (await largeStorage.get<DebateStep[]>(stepsKey(taskId)))) || []
