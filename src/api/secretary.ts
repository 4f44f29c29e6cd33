import { dataOf, fieldsOf, isOk, numberOf, textOf } from '@/core/answer'
import { httpGet, httpPost, httpPut } from '@/core/request'
import { session } from '@/core/session'
import { getAccountIdentityList } from './identity'

/** How the secretary, which starts talks by itself, treats the user. */
export interface SecretarySettings {
  /** How it calls the user. */
  appellation: string
  interest: string
  /** It follows the user's files to learn what they like. */
  preferenceListen: boolean
  /** How often it speaks first: 0 never … 3 gladly. */
  proactiveFrequency: number
}

/** Anything as a frequency; what is no number counts as 1. */
export const normalizeProactiveFrequency = (value: unknown): number => Math.min(3, Math.max(0, Math.round(numberOf(value, 1))))

/** The defaults for a user who has set nothing yet. Rejects when the server does not tell. */
export async function getSecretarySettings(): Promise<SecretarySettings> {
  const answer = await httpGet('/heartbeat/settings', { userId: session.accountId }, { accept: true })
  const { userName, userInterests, doPersonalization, reachoutFrequency } = dataOf(answer)
  return {
    appellation: textOf(userName),
    interest: textOf(userInterests),
    preferenceListen: doPersonalization !== false,
    proactiveFrequency: normalizeProactiveFrequency(reachoutFrequency),
  }
}

const writeSettings = (settings: SecretarySettings) => ({
  userName: settings.appellation.trim(),
  userInterests: settings.interest,
  doPersonalization: settings.preferenceListen,
  reachoutFrequency: settings.proactiveFrequency,
})

/** Rejects when the server did not take them. */
export const putSecretarySettings = (settings: SecretarySettings): Promise<unknown> =>
  httpPut(
    '/heartbeat/settings',
    { userId: session.accountId, ...writeSettings(settings) },
    { accept: true, sets: 'secretary', stored: async () => writeSettings(await getSecretarySettings()) },
  )

/** Asks whether the secretary has something to say now. Resolves with its words, which its talk then holds; else empty. */
export async function sendProactiveMessage(): Promise<string> {
  const identities = await getAccountIdentityList().catch(() => [])
  const identity = identities.find(({ currentSelected }) => currentSelected === 0)
  const body = { userId: session.accountId, userName: textOf(identity?.mainTitle, identity?.identityName) }
  const answer = fieldsOf(await httpPost('/heartbeat/messages/proactive', body))
  const { skipped, message } = fieldsOf(answer.data)
  return isOk(answer) && !skipped ? textOf(message) : ''
}
