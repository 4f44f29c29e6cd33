import { onScopeDispose, reactive, ref } from 'vue'
import type { SecretarySettings } from '@/api/secretary'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { onNetworkChange } from '@/platform/device'
import { DEFAULT_SETTINGS, loadSecretarySettings, saveSecretarySettings, withChanges } from './secretarySettings'

/** The settings on a screen, where each change is saved at once. */
export function useSecretarySettings() {
  const form = reactive<SecretarySettings>({ ...DEFAULT_SETTINGS })
  /** The server did not take the last change. */
  const isUnsent = ref(false)
  const written = () => JSON.stringify(form)
  /** What the server has. */
  let sent = ''

  const load = useLoad(async () => {
    const { before, ...settings } = await loadSecretarySettings()
    Object.assign(form, settings)
    isUnsent.value = !!before
    if (!before) sent = written()
    return true
  })

  const save = useAction(async () => {
    // What changes while it is sent goes next.
    while (sent !== written()) {
      const sending = { ...form }
      const held = await saveSecretarySettings(sending).catch(() => undefined)
      isUnsent.value = !held
      if (!held) return
      sent = JSON.stringify(held)
      Object.assign(form, withChanges(form, held, [sending]))
    }
  })

  onScopeDispose(onNetworkChange(isOnline => isOnline && isUnsent.value && void save.run()))
  // The system's way back leaves a field without a word.
  onScopeDispose(() => load.data && void save.run())
  void load.run()
  return { form, load, save, isUnsent }
}
