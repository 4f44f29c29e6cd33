import { createApp, h, nextTick, ref } from 'vue'

/** The plain Vue page that the app is measured against: one field, and a list that grows by a row. */
const rows = ref(0)
createApp({ render: () => [h('input'), ...Array.from({ length: rows.value }, (_, i) => h('p', i))] }).mount('#app')

Object.assign(window, {
  async openAndClose() {
    const start = performance.now()
    rows.value++
    await nextTick()
    document.body.getBoundingClientRect()
    const opened = performance.now() - start
    rows.value--
    await nextTick()
    return opened
  },
})
