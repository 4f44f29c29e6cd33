import { shallowRef } from 'vue'
import { onLongPress, type Point } from '@/platform/longPress'

/** Where a long press has opened an `ActionCard`: `press` follows a finger that has just come down. */
export function useActionCard() {
  const card = shallowRef<{ position: Point; room: DOMRect }>()
  return {
    card,
    press(event: PointerEvent) {
      // Between the top of the page and the composer.
      const room = (event.currentTarget as Element).closest('main, body')!
      onLongPress(event, position => (card.value = { position, room: room.getBoundingClientRect() }))
    },
  }
}
