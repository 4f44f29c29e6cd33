import { defineAsyncComponent, toValue, watch, type Component, type MaybeRefOrGetter } from 'vue'
import { pause } from '@/platform/pause'

/** Fetches a file of the app, again and again where the line drops it. */
export async function fetchFile<T>(load: () => Promise<T>): Promise<T> {
  for (let wait = 1000; ; wait = Math.min(2 * wait, 8000)) {
    try {
      return await load()
    } catch {
      await pause(wait)
    }
  }
}

/** How all widgets look. The start brings only those of the first pages. */
export const loadWidgetStyles = () => import('@/styles/widgets.css')

/** A component that the first picture does without: its file comes right after. What was asked of it by then it shows at once. */
export const later = <T extends Component>(load: () => Promise<{ default: T }>): T =>
  defineAsyncComponent(async () => {
    // The picture is drawn first.
    await pause(0)
    const [file] = await fetchFile(() => Promise.all([load(), loadWidgetStyles()]))
    return file.default
  })

/** Calls upon such a component as soon as it is there. */
export function onceThere<T>(component: MaybeRefOrGetter<T | null | undefined>, use: (component: T) => void): void {
  const found = toValue(component)
  if (found) use(found)
  else
    watch(
      () => toValue(component),
      come => come && use(come),
      { once: true },
    )
}
