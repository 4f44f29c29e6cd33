import { reactive, ref } from 'vue'

/** Something that a button starts: deaf to further presses until it has ended. `running` drives the button's `loading`. */
export function useAction<Args extends unknown[]>(
  action: (...args: Args) => unknown,
): { running: boolean; run: (...args: Args) => Promise<void> } {
  const running = ref(false)
  return reactive({
    running,
    async run(...args: Args) {
      if (running.value) return
      running.value = true
      try {
        await action(...args)
      } finally {
        running.value = false
      }
    },
  })
}
