import { createBus } from './bus'

/** The app coming to the front and leaving it. The first `show` belongs to the launch and is emitted by `startApp`. */
export const appState = createBus<{ show: void; hide: void }>()

let inFront = false

export const isAppInFront = (): boolean => inFront

function update(visible: boolean) {
  if (visible === inFront) return
  inFront = visible
  appState.emit(visible ? 'show' : 'hide')
}

export function startApp(): void {
  document.addEventListener('visibilitychange', () => update(document.visibilityState === 'visible'))
  update(document.visibilityState === 'visible')
}

/** Takes the start picture away that covers the app until its first page can be seen. */
export function closeSplash(): void {
  document.querySelector('#splash')?.remove()
}
