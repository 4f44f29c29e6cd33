import type { MembershipOpenRequest } from '@/api/payments'
import { session } from '@/core/session'
import type { AppleTransaction } from '@/platform/native/payments'
import { storage } from '@/platform/storage'

/** Outlives a sign-out: the money is gone, and the account will be back. */
const CLAIMS_KEY = 'paymentClaims'

const DAY = 86_400_000

interface Contents {
  /** A purchase through Apple that the server has yet to accept. */
  apple: AppleTransaction
  /** A membership to be opened as soon as its order is paid. */
  membership: MembershipOpenRequest
}

type Kind = keyof Contents

/** What the user has paid for, or may have, and the server has yet to hand out. */
export interface Claim<K extends Kind = Kind> {
  kind: K
  payOrderId: string
  content: Contents[K]
  /** The phone said so; about other orders the server knows. */
  isPaid: boolean
  accountId: string
  time: number
}

/** An order whose payment nobody heard of is closed long before its day is over. */
const isAlive = ({ time, isPaid }: Claim): boolean => Date.now() - time < (isPaid ? 30 : 1) * DAY

const allClaims = (): Claim[] => (storage.get<Claim[]>(CLAIMS_KEY) ?? []).filter(isAlive)

/** Those of the signed-in account, the oldest first. */
export const ownClaims = (): Claim[] => allClaims().filter(({ accountId }) => accountId === session.accountId)

export const isClaim = <K extends Kind>(claim: Claim, kind: K): claim is Claim<K> => claim.kind === kind

export const claimOf = <K extends Kind>(kind: K, payOrderId: string): Claim<K> | undefined =>
  ownClaims().find((claim): claim is Claim<K> => isClaim(claim, kind) && claim.payOrderId === payOrderId)

const othersThan = (kind: Kind, payOrderId: string): Claim[] =>
  allClaims().filter(claim => claim.kind !== kind || claim.payOrderId !== payOrderId)

/** In place of an older one for the same order, in one step: the app may be closed after any. */
export function keepClaim<K extends Kind>(kind: K, payOrderId: string, content: Contents[K], isPaid: boolean): Claim<K> {
  const claim = { kind, payOrderId, content, isPaid, accountId: session.accountId, time: Date.now() }
  storage.set(CLAIMS_KEY, [...othersThan(kind, payOrderId), claim])
  return claim
}

export const dropClaim = (kind: Kind, payOrderId: string): void => void storage.set(CLAIMS_KEY, othersThan(kind, payOrderId))

const running = new Map<string, Promise<unknown>>()

/** One attempt of a kind at a time for each order; whoever comes meanwhile gets its answer. */
export function attempt<T>({ kind, payOrderId }: { kind: string; payOrderId: string }, run: () => Promise<T>): Promise<T> {
  const key = `${kind} ${payOrderId}`
  const current = (running.get(key) as Promise<T> | undefined) ?? run().finally(() => running.delete(key))
  running.set(key, current)
  return current
}
