import { getSecretarySettings, normalizeProactiveFrequency, putSecretarySettings, type SecretarySettings } from '@/api/secretary'
import { isSet, textOf, type Fields } from '@/core/answer'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'

const KEY = 'secretarySettings'

/** The phone's own copy. */
interface LocalSettings extends SecretarySettings {
  /**
   * The server may not have them yet. It holds what it held before, or what was sent since without an answer; anything else was
   * changed elsewhere.
   */
  before?: SecretarySettings[]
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
  return { ...settingsOf(stored), ...(Array.isArray(stored.before) && { before: stored.before.map(settingsOf) }) }
}

/** Throws when another user has signed in since they were asked for. */
function saveSecretarySettingsLocal(settings: LocalSettings, accountId = session.accountId): void {
  if (accountId !== session.accountId) throw new Error('Another user has signed in')
  storage.set(KEY, { ...settings, preferenceListen: Number(settings.preferenceListen) })
}

/**
 * Sends first what an earlier save left behind; `before` tells that it still waits. Rejects when neither the server nor the phone
 * knows the settings: a form that shows defaults then would wipe out the real ones.
 */
export async function loadSecretarySettings(): Promise<LocalSettings> {
  const local = readSecretarySettingsLocal()
  const { accountId } = session
  if (!accountId) return local ?? DEFAULT_SETTINGS
  const { before, ...mine } = local ?? DEFAULT_SETTINGS
  try {
    const settings = await (before ? saveSecretarySettings(mine) : getSecretarySettings())
    saveSecretarySettingsLocal(settings, accountId)
    return settings
  } catch (failure) {
    if (local) return local
    throw failure
  }
}

/** What stands there now, and the changed fields wherever it is still as before. */
export function withChanges(now: SecretarySettings, changed: SecretarySettings, before: SecretarySettings[]): SecretarySettings {
  const pick = <Name extends keyof SecretarySettings>(name: Name) =>
    (before.some(one => one[name] === now[name]) ? changed : now)[name]
  return {
    appellation: pick('appellation'),
    interest: pick('interest'),
    preferenceListen: pick('preferenceListen'),
    proactiveFrequency: pick('proactiveFrequency'),
  }
}

/**
 * Answers what the server holds from now on: it keeps what was changed elsewhere since it was asked last. Rejects when it did not
 * take them. The phone keeps them then. `held`: what it held before, where a new session has taken the phone's copy.
 */
export async function saveSecretarySettings(
  settings: SecretarySettings,
  held: SecretarySettings = DEFAULT_SETTINGS,
): Promise<SecretarySettings> {
  const { before: waiting, ...known }: LocalSettings = readSecretarySettingsLocal() ?? held
  const { accountId } = session
  if (!accountId) {
    saveSecretarySettingsLocal(settings)
    return settings
  }
  const before = waiting ?? [known]
  saveSecretarySettingsLocal({ ...settings, before })
  // What the user changes only now is newer than what was changed elsewhere; what has waited is not.
  const changed = Object.entries(settings).filter(([name, value]) => !waiting && value !== known[name as keyof SecretarySettings])
  const newest = { ...withChanges(await getSecretarySettings(), settings, before), ...Object.fromEntries(changed) }
  saveSecretarySettingsLocal({ ...settings, before: [...before, settings] }, accountId)
  await putSecretarySettings(newest)
  saveSecretarySettingsLocal(newest, accountId)
  return newest
}
