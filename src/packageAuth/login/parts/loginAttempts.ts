import { ANALYTICS_EVENTS, analyticsTracker, type LoginAttemptIds } from '@/core/analytics'
import { answerMessage, fieldsOf, firstOf, textOf } from '@/core/answer'

export const REGISTERED_MESSAGE_WORDS = /已注册|已存在|already|registered/i
export const UNREGISTERED_MESSAGE_WORDS = /未注册|未存在|不存在|unregistered|not\s*registered/i

export type LoginMethod = 'SMS_CODE' | 'PASSWORD' | 'WECHAT' | 'APPLE'

interface LoginAttempt extends LoginAttemptIds {
  /** Reports how the attempt ended. */
  finish: (result: 'SUCCESS' | 'FAILED' | 'BIND_REQUIRED', resultCode?: string) => void
}

const MAX_DURATION_MS = 300_000

const loginId = (prefix: 'lf' | 'la'): string => [prefix, Date.now(), Math.random().toString(36).slice(2, 10)].join('_')

/** Follows one visit of the sign-in page, from its first show through every attempt. */
export function followLogin() {
  const loginFlowId = loginId('lf')
  return {
    viewed: () => analyticsTracker.track(ANALYTICS_EVENTS.LOGIN_PAGE_VIEWED, { loginFlowId }),

    startLoginAttempt(loginMethod: LoginMethod): LoginAttempt {
      const ids = { loginFlowId, loginAttemptId: loginId('la'), loginMethod }
      const startedAt = Date.now()
      analyticsTracker.track(ANALYTICS_EVENTS.LOGIN_SUBMITTED, ids)
      return {
        ...ids,
        finish(result, resultCode = result) {
          const durationMs = Math.min(Math.max(0, Date.now() - startedAt), MAX_DURATION_MS)
          analyticsTracker.track(ANALYTICS_EVENTS.LOGIN_RESULT_RECEIVED, { ...ids, result, resultCode, durationMs })
        },
      }
    },
  }
}

/** Why a sign-in failed, in the fewest words that can be counted. */
export function loginResultCode(failure: unknown): string {
  const { needBindPhone, resultCode, errorCode, code, errCode, errMsg, message, data } = fieldsOf(failure)
  if (needBindPhone === true) return 'BIND_PHONE_REQUIRED'
  if (UNREGISTERED_MESSAGE_WORDS.test(answerMessage(failure))) return 'ACCOUNT_NOT_REGISTERED'
  const inner = fieldsOf(data)
  const given = textOf(firstOf(resultCode, errorCode, inner.resultCode, inner.errorCode, code, errCode))
  if (given && given !== '200' && given !== '0') return given.slice(0, 64)
  return /network|timeout|request:fail/i.test(textOf(errMsg, message, inner.message)) ? 'NETWORK_ERROR' : 'UNKNOWN_ERROR'
}
