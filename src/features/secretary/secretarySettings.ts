import { getSecretarySettings, normalizeProactiveFrequency, putSecretarySettings, type SecretarySettings } from '@/api/secretary'
import { fieldsOf, textOf } from '@/core/answer'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'

const KEY = 'secretarySettings'

export const DEFAULT_SETTINGS: Readonly<SecretarySettings> = {
  appellation: '',
  interest: '',
  preferenceListen: true,
  proactiveFrequency: 1,
}

/** The phone's own copy. */
interface LocalSettings extends SecretarySettings {
  /** The server does not have them yet. */
  unsent?: boolean
}

export function readSecretarySettingsLocal(): LocalSettings | undefined {
  const stored = storage.get(KEY)
  if (!stored) return undefined
  const { appellation, interest, preferenceListen, proactiveFrequency, unsent } = fieldsOf(stored)
  return {
    appellation: textOf(appellation),
    interest: textOf(interest),
    preferenceListen: preferenceListen === 1 || preferenceListen === true,
    proactiveFrequency: normalizeProactiveFrequency(proactiveFrequency),
    unsent: unsent === true,
  }
}

const saveSecretarySettingsLocal = (settings: LocalSettings) =>
  storage.set(KEY, { ...settings, preferenceListen: Number(settings.preferenceListen) })

/** Rejects when neither the server nor the phone knows them: a form that shows defaults then would wipe out the real ones. */
export async function loadSecretarySettings(): Promise<LocalSettings> {
  const local = readSecretarySettingsLocal()
  if (!session.accountId) return local ?? DEFAULT_SETTINGS
  if (local?.unsent) return local
  try {
    const settings = await getSecretarySettings()
    saveSecretarySettingsLocal(settings)
    return settings
  } catch (failure) {
    if (local) return local
    throw failure
  }
}

/** Rejects when the server did not take them. The phone keeps them then and remembers that they are to be sent. */
export async function saveSecretarySettings(settings: SecretarySettings): Promise<void> {
  const isSignedIn = !!session.accountId
  saveSecretarySettingsLocal({ ...settings, unsent: isSignedIn })
  if (!isSignedIn) return
  await putSecretarySettings(settings)
  saveSecretarySettingsLocal(settings)
}
