import { fieldsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { mask } from '@/core/mask'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'
import type { HeldMemberships, MembershipKind } from './ladder'

const MEMBERSHIP_PAY_PENDING_KEY = 'membershipUpgradePayPending'

/** What was ordered, for the moment at which the payment comes back. */
interface MembershipPayPending {
  payOrderId: string
  levelSort: number
  levelName: string
  kind: MembershipKind
}

export interface MembershipPaySuccess extends MembershipPayPending {
  /** When it ends; empty when the server has yet to say. */
  memberTime: string
  maskedPhone: string
}

export const savePayPending = (order: MembershipPayPending): boolean => storage.set(MEMBERSHIP_PAY_PENDING_KEY, order)

const PAID_KEY = 'membershipUpgradePaySuccess'
/** Nobody celebrates an old one. */
const FRESH_MS = 300_000

/** The cashier leaves word of a membership that was paid for. */
export const leavePaidNote = (payOrderId: string, levelSort: number): boolean =>
  storage.set(PAID_KEY, { payOrderId, levelSort, ts: Date.now() })

/** That word; only the first to ask gets it. */
export function takePaidNote(): Fields | undefined {
  const paid = fieldsOf(storage.get(PAID_KEY))
  storage.remove(PAID_KEY)
  return Date.now() - numberOf(paid.ts) < FRESH_MS ? paid : undefined
}

/** The membership that the cashier reports as paid. Only the pending order knows its name, unless another came after it. */
export function takePaidMembership(paid: Fields, held: HeldMemberships): MembershipPaySuccess {
  const last = storage.get<MembershipPayPending>(MEMBERSHIP_PAY_PENDING_KEY)
  storage.remove(MEMBERSHIP_PAY_PENDING_KEY)
  const { phone } = session
  const payOrderId = textOf(paid.payOrderId)
  const pending = payOrderId && last?.payOrderId !== payOrderId ? undefined : last
  const kind = pending?.kind ?? (held.company ? 'company' : held.hnw ? 'hnw' : 'personal')
  const membership = held[kind]
  return {
    payOrderId,
    kind,
    levelSort: numberOf(paid.levelSort) || pending?.levelSort || membership?.levelSort || 1,
    levelName: pending?.levelName || membership?.memberName || '会员',
    memberTime: membership?.memberTime ?? '',
    maskedPhone: phone.length > 7 ? mask(phone, 3, 3) : phone,
  }
}
