import { mask } from '@/core/mask'
import { digitsOf } from '@/features/forms/amount'

export const PHONE_LENGTH = 11

/** When a phone field tells what is wrong: while typing, on leaving it, or only when a code is asked for. */
export type PhoneCheck = 'typing' | 'leaving' | 'asking'

const TOO_SHORT = { typing: '请输入正确的11位手机号', leaving: '请输入完整的11位手机号', asking: '请输入正确的手机号' }

/** What stays of a phone as it is typed. Its country code stands before the field. */
export const phoneDigits = (text: string): string => digitsOf(text).replace(/^(?:00)?86(?=1)/, '')

/** A mainland mobile number. */
export const isPhone = (text: string): boolean => /^1[3-9]\d{9}$/.test(text)

/** The user's own number, where others might look over their shoulder. */
export const maskPhone = (phone: string): string => (phone.length === PHONE_LENGTH ? mask(phone, 3, 4) : phone)

/** The line under the field; empty for an empty phone too. */
export function phoneError(phone: string, check: PhoneCheck): string {
  if (!phone || isPhone(phone)) return ''
  return phone.length < PHONE_LENGTH ? TOO_SHORT[check] : '手机号格式不正确'
}

/** What keeps a code from being sent to this phone. */
export function phoneProblem(phone: string, check: PhoneCheck): string {
  if (isPhone(phone)) return ''
  return check === 'typing' ? phoneError(phone, check) || '请输入手机号' : '请输入正确的手机号'
}
