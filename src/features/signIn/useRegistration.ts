import { reactive } from 'vue'
import { registerWithCode, sendRegisterCode } from '@/api/account'
import { accepted, answerMessage, isAnswered } from '@/core/answer'
import { LOGIN_PAGE } from '@/core/navigation'
import { useAction } from '@/core/useAction'
import { whileSending } from '@/core/waiting'
import { showToast, type ToastOptions } from '@/platform/feedback'
import { relaunch } from '@/platform/pages'
import { completeSignIn, landAfterSignIn } from './completeSignIn'
import { newPasswordProblem, type NewPasswordForm } from './newPassword'
import { useAgreementConsent } from './useAgreementConsent'
import { smsCodeProblem, useSmsCode } from './useSmsCode'

const KNOWN_PHONE = /已注册|已存在|already/i

interface RegistrationOptions {
  invitationCode?: string
  channelH5Code?: string
  /** The account that learns of the new one. */
  inviterId?: string
  /** Without one no password is asked for. */
  passwordForm?: NewPasswordForm
  /** Takes over when the phone has an account; else the server's word about it is shown. */
  onKnownPhone?: () => void
  /** Takes over once the account is open, until it has its owner `enter` the app; else they do at once. */
  onRegistered?: (enter: () => Promise<void>) => void
}

/** What a newcomer fills in, and the opening of their account. */
export function useRegistration(options: RegistrationOptions) {
  const { invitationCode = '', channelH5Code, inviterId, passwordForm, onKnownPhone, onRegistered } = options
  const tell = (text: string, kind: ToastOptions['kind']) => showToast({ text, kind })

  const consent = useAgreementConsent()
  const sms = useSmsCode({
    mayAsk: consent.ensureAgreementConsent,
    async send(phone) {
      const answer = await sendRegisterCode(phone).catch((failure: unknown) => failure)
      if (!onKnownPhone || !KNOWN_PHONE.test(answerMessage(answer, '', ['message', 'msg']))) return answer
      onKnownPhone()
      return undefined
    },
    sentBy: ['send', 'code200', 'status200'],
    tell: (text, kind) => showToast({ text, kind }),
  })
  const form = reactive({ password: '', repetition: '' })

  const submit = useAction(async () => {
    const { password, repetition } = form
    const problem = smsCodeProblem(sms) || (passwordForm ? newPasswordProblem(passwordForm, password, repetition) : '')
    if (problem) return tell(problem, 'info')
    if (!consent.ensureAgreementConsent()) return

    const { phone, code } = sms
    const send = async () =>
      accepted(await registerWithCode({ phone, code, password: password.trim(), invitationCode, channelH5Code }), { flags: true })
    try {
      const answer = await whileSending(send, '注册中...')
      if (!answer) return
      tell('注册成功', 'success')
      const registration = { phone, invitationCode, channelH5Code }
      const entered = await completeSignIn(answer, { registration, inviterId, stays: !!onRegistered })
      if (entered) return onRegistered?.(() => landAfterSignIn(answer, { registration }))
      // The account is open, but not the session.
      relaunch(LOGIN_PAGE)
    } catch (failure) {
      const text = isAnswered(failure) ? '注册失败，请稍后重试' : '可能已经注册成功，请先登录试试'
      tell(answerMessage(failure, text, ['message', 'msg']), 'error')
    }
  })

  return { sms, form, consent, submit }
}
