import { getSecretarySettings, normalizeProactiveFrequency, putSecretarySettings, type SecretarySettings } from '@/api/secretary'
import { isRecord, isSet, textOf, type Fields } from '@/core/answer'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'

const KEY = 'secretarySettings'

/** The phone's own copy. */
interface LocalSettings extends SecretarySettings {
  /** What the server held before the changes made here that it does not have yet. */
  before?: SecretarySettings
}

export const DEFAULT_SETTINGS: Readonly<LocalSettings> = {
  appellation: '',
  interest: '',
  preferenceListen: true,
  proactiveFrequency: 1,
}

const settingsOf = (stored: Fields): SecretarySettings => ({
  appellation: textOf(stored.appellation),
  interest: textOf(stored.interest),
  preferenceListen: isSet(stored.preferenceListen),
  proactiveFrequency: normalizeProactiveFrequency(stored.proactiveFrequency),
})

export function readSecretarySettingsLocal(): LocalSettings | undefined {
  const stored = storage.get<Fields>(KEY)
  if (!stored) return undefined
  const before = isRecord(stored.before) ? settingsOf(stored.before) : undefined
  return { ...settingsOf(stored), ...(before && { before }) }
}

const saveSecretarySettingsLocal = (settings: LocalSettings) =>
  storage.set(KEY, { ...settings, preferenceListen: Number(settings.preferenceListen) })

/**
 * Sends first what an earlier save left behind; `before` tells that it still waits. Rejects when neither the server nor the phone
 * knows the settings: a form that shows defaults then would wipe out the real ones.
 */
export async function loadSecretarySettings(): Promise<LocalSettings> {
  const local = readSecretarySettingsLocal()
  if (!session.accountId) return local ?? DEFAULT_SETTINGS
  const { before, ...mine } = local ?? DEFAULT_SETTINGS
  try {
    const settings = await (before ? saveSecretarySettings(mine) : getSecretarySettings())
    saveSecretarySettingsLocal(settings)
    return settings
  } catch (failure) {
    if (local) return local
    throw failure
  }
}

/** What stands there now, and the changed fields wherever it is still the same as before. */
export const withChanges = (now: SecretarySettings, changed: SecretarySettings, before: SecretarySettings): SecretarySettings => {
  const pick = <Name extends keyof SecretarySettings>(name: Name) => (now[name] === before[name] ? changed : now)[name]
  return {
    appellation: pick('appellation'),
    interest: pick('interest'),
    preferenceListen: pick('preferenceListen'),
    proactiveFrequency: pick('proactiveFrequency'),
  }
}

/**
 * Answers what the server holds from now on: it keeps what was changed elsewhere since it was asked last. Rejects when it did not
 * take them. The phone keeps them then.
 */
export async function saveSecretarySettings(settings: SecretarySettings): Promise<SecretarySettings> {
  const { before, ...known } = readSecretarySettingsLocal() ?? DEFAULT_SETTINGS
  if (!session.accountId) {
    saveSecretarySettingsLocal(settings)
    return settings
  }
  const held = before ?? known
  saveSecretarySettingsLocal({ ...settings, before: held })
  const newest = withChanges(await getSecretarySettings(), settings, held)
  await putSecretarySettings(newest)
  saveSecretarySettingsLocal(newest)
  return newest
}
