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

/** Whether the server has another build by now. What this one has yet to load is then gone. */
export async function isOutdated(): Promise<boolean> {
  const start = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.src.split('/').at(-1)
  const page = await fetch(location.pathname, { cache: 'no-store' }).then(
    answer => (answer.ok ? answer.text() : ''),
    () => '',
  )
  return !!start && page.includes('type="module"') && !page.includes(start)
}

export const restartApp = (): void => location.reload()

/** Takes the start picture away that covers the app until its first page can be seen. */
export function closeSplash(): void {
  document.querySelector('#splash')?.remove()
}
