import { onScopeDispose, reactive, watch } from 'vue'
import { answerMessage, fieldsOf, type Fields } from '@/core/answer'
import { useCountdown } from '@/core/useCountdown'
import { showToast } from '@/platform/feedback'
import { within } from '@/platform/pause'
import { isPhone, phoneProblem, type PhoneCheck } from './phone'

const RESEND_SECONDS = 60
const PATIENCE_MS = 20_000

/** What an answer may say to mean that the code is on its way; the server's paths differ in it. */
const SENT_SIGNS = {
  success: ({ success }: Fields) => success === true,
  send: ({ send }: Fields) => send === true,
  code200: ({ code }: Fields) => Number(code) === 200,
  code0: ({ code }: Fields) => code === 0 || code === '0',
  status200: ({ status }: Fields) => Number(status) === 200,
}

/** Asks the server for a code. An undefined answer means that the user has been told otherwise. */
type Send = (phone: string) => Promise<unknown>

interface SmsCodeOptions {
  send: Send
  /** New and known phones have requests of their own. A refusal in these words leads to the next one. */
  otherwise?: readonly { on: RegExp; send: Send }[]
  sentBy: readonly (keyof typeof SENT_SIGNS)[]
  /** Said when the server gives no reason for a failure. */
  failed?: string
  /** Said when the code is on its way. */
  sentText?: (answer: unknown) => string
  /** Asked before anything else; false stops without a word. */
  mayAsk?: () => boolean
  phoneCheck?: PhoneCheck
  /** The server sends it to the account's own phone, whatever stands in the field. */
  toOwnPhone?: boolean
  tell?: (text: string, kind: 'success' | 'error') => void
}

/** A phone and the code sent to it; `PhoneCodeFields` shows both. */
export interface SmsCode {
  phone: string
  code: string
  /** The phone that the last code went to, for as long as it stands in the field; "own" without one. */
  sentTo: string
  sending: boolean
  /** Seconds until another code may be asked for. */
  wait: number
  readonly phoneCheck: PhoneCheck
  ask: () => Promise<void>
}

/** What keeps a form with this phone and code from being sent; empty when nothing does. */
export function smsCodeProblem({ phone, code }: SmsCode): string {
  if (!phone) return '请输入手机号'
  if (!isPhone(phone)) return '请输入正确的手机号'
  return code ? '' : '请输入验证码'
}

export function useSmsCode({
  send,
  otherwise = [],
  sentBy,
  failed = '发送验证码失败，请稍后重试',
  sentText = () => '验证码已发送',
  mayAsk = () => true,
  phoneCheck = 'leaving',
  toOwnPhone = false,
  tell = (text, kind) => showToast({ text, kind: kind === 'success' ? kind : 'none' }),
}: SmsCodeOptions): SmsCode {
  const wait = useCountdown()
  const sms: SmsCode = reactive({ phone: '', code: '', sentTo: '', sending: false, wait: wait.left, phoneCheck, ask })

  let closed = false
  onScopeDispose(() => (closed = true))

  const request = (send: Send, phone: string): Promise<[answer: unknown, sent: boolean]> =>
    within(PATIENCE_MS, send(phone)).then(
      answer => [answer, sentBy.some(sign => SENT_SIGNS[sign](fieldsOf(answer)))],
      refusal => [refusal, false],
    )

  async function ask() {
    if (sms.sending || sms.wait || !mayAsk()) return
    const { phone, code: oldCode } = sms
    const problem = toOwnPhone ? '' : phoneProblem(phone, phoneCheck)
    if (problem) return tell(problem, 'error')

    sms.sending = true
    let [answer, sent] = await request(send, phone)
    for (const { on, send } of otherwise) {
      if (sent || !on.test(answerMessage(answer))) break
      ;[answer, sent] = await request(send, phone)
    }
    sms.sending = false
    if (closed || answer === undefined) return
    const reached = toOwnPhone ? 'own' : phone === sms.phone ? phone : ''
    if (!sent) {
      // Without an answer the message may come all the same; its code is for the server to judge.
      if (answer instanceof Error) sms.sentTo = reached
      return tell(answerMessage(answer, failed), 'error')
    }
    // The message may be faster than the answer.
    if (sms.code === oldCode) sms.code = ''
    sms.sentTo = reached
    wait.start(RESEND_SECONDS)
    tell(sentText(answer), 'success')
  }

  watch(
    () => sms.phone,
    () => (sms.sentTo = ''),
  )
  return sms
}
