import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { useSmsCode } from './useSmsCode'

test('a new code takes the place of the old one, and stays when it is faster than the answer', async () => {
  const scope = effectScope()
  let answer!: (answer: object) => void
  const send = () => new Promise(resolve => (answer = resolve))
  const sms = scope.run(() => useSmsCode({ send, sentBy: ['code200'], tell: () => undefined }))!
  for (const [typed, left] of [
    ['1111', ''],
    ['1234', '1234'],
  ] as const) {
    Object.assign(sms, { phone: '13900010001', code: '1111', wait: 0 })
    const asked = sms.ask()
    sms.code = typed
    answer({ code: 200 })
    await asked
    expect(sms.code).toBe(left)
  }
  scope.stop()
})

test.each([
  ['nobody answers', new Error(), '13900010001'],
  ['the server refuses', { code: 500, msg: '发送太频繁' }, ''],
])('where %s, a code counts for %j', async (_, failure, sentTo) => {
  const scope = effectScope()
  const sms = scope.run(() => useSmsCode({ send: () => Promise.reject(failure), sentBy: ['code200'], tell: () => undefined }))!
  sms.phone = '13900010001'
  await sms.ask()
  expect(sms.sentTo).toBe(sentTo)
  scope.stop()
})
