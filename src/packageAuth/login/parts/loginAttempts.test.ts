import { expect, test } from 'vitest'
import { TransportError } from '@/platform/http'
import { loginResultCode } from './loginAttempts'

test.each([
  [{ needBindPhone: true, code: 500 }, 'BIND_PHONE_REQUIRED'],
  [{ code: 500, data: { msg: 'Phone is NOT registered' } }, 'ACCOUNT_NOT_REGISTERED'],
  [{ code: 500, data: { errorCode: ' CODE_EXPIRED ' } }, 'CODE_EXPIRED'],
  [{ code: 500, msg: '验证码错误' }, '500'],
  [{ code: 200 }, 'UNKNOWN_ERROR'],
  [new TransportError('request:fail timeout'), 'NETWORK_ERROR'],
])('%o counts as %s', (failure, code) => expect(loginResultCode(failure)).toBe(code))
