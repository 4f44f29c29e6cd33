import { readonly, ref } from 'vue'

const height = ref(0)

/** Height of the soft keyboard over the page, in pixels; 0 while it is closed or where the page shrinks by itself. */
export const keyboardHeight = readonly(height)

const viewport = globalThis.visualViewport
viewport?.addEventListener('resize', () => {
  const covered = innerHeight - viewport.height * viewport.scale
  // Less than this is a browser bar, not a keyboard.
  height.value = covered > 120 ? Math.round(covered) : 0
})
