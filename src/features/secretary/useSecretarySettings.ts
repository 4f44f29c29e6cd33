import { onScopeDispose, reactive, ref, watch } from 'vue'
import type { SecretarySettings } from '@/api/secretary'
import { session } from '@/core/session'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { onNetworkChange } from '@/platform/device'
import { DEFAULT_SETTINGS, loadSecretarySettings, saveSecretarySettings, withChanges } from './secretarySettings'

/** The settings on a screen, where each change is saved at once. */
export function useSecretarySettings() {
  const form = reactive<SecretarySettings>({ ...DEFAULT_SETTINGS })
  /** The server did not take the last change. */
  const isUnsent = ref(false)
  /** What the server has. */
  let held: SecretarySettings | undefined
  const isSaved = () => JSON.stringify(form) === JSON.stringify(held)
  /** Whose settings they are: the page may outlast the session. */
  let accountId = ''

  const load = useLoad(async () => {
    // By the time that they come the session may have ended.
    accountId = session.accountId
    const { before, ...settings } = await loadSecretarySettings()
    Object.assign(form, settings)
    isUnsent.value = !!before
    if (!before) held = settings
    return true
  })

  const save = useAction(async () => {
    // What changes while it is sent goes next.
    while (!isSaved()) {
      const sending = { ...form }
      const isOwner = accountId === session.accountId
      const saved = isOwner ? await saveSecretarySettings(sending, held).catch(() => undefined) : undefined
      isUnsent.value = !saved
      if (!saved) return
      held = saved
      Object.assign(form, withChanges(form, saved, [sending]))
    }
  })

  onScopeDispose(onNetworkChange(isOnline => isOnline && isUnsent.value && void save.run()))
  // Its user may have had to sign in again.
  watch(
    () => session.accountId,
    () => isUnsent.value && save.run(),
  )
  // The system's way back leaves a field without a word.
  onScopeDispose(() => load.data && void save.run())
  void load.run()
  return { form, load, save, isUnsent }
}
