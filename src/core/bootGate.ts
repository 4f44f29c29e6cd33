import { appEvents } from './events'

/** Where the launch check leaves its decision and the loading page takes it: one navigation, and whether it was decided yet. */
let entryAction: (() => void) | undefined
let ready = false

export function setLaunchEntryAction(action: (() => void) | undefined): void {
  entryAction = action
}

export const hasLaunchEntryAction = (): boolean => !!entryAction
export const isLaunchBootReady = (): boolean => ready

export function markLaunchBootReady(): void {
  ready = true
  appEvents.emit('appLaunchBootReady')
}

/** Takes the action out and runs it; false when there was none or it failed. */
export function runLaunchEntryAction(): boolean {
  const action = entryAction
  entryAction = undefined
  if (!action) return false
  try {
    action()
    return true
  } catch {
    return false
  }
}
