import { reactive } from 'vue'
import { registerWithCode, sendRegisterCode } from '@/api/account'
import { answerMessage, isOk } from '@/core/answer'
import { LOGIN_PAGE } from '@/core/navigation'
import { useAction } from '@/core/useAction'
import { showOverlay, showToast, type ToastOptions } from '@/platform/feedback'
import { relaunch } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { completeSignIn } from './completeSignIn'
import { newPasswordProblem, type NewPasswordForm } from './newPassword'
import { isPhone } from './phone'
import { useSmsCode } from './useSmsCode'

const KNOWN_PHONE = /已注册|已存在|already/i

export interface RegistrationOptions {
  invitationCode?: string
  channelH5Code?: string
  /** The account that learns of the new one. */
  inviterId?: string
  /** Without one no password is asked for. */
  passwordForm?: NewPasswordForm
  /** Takes over when the phone has an account; else the server's word about it is shown. */
  onKnownPhone?: () => void
  /** Takes over once the account is open; else its owner enters the app. */
  onRegistered?: () => void
}

/** What a newcomer fills in, and the opening of their account. */
export function useRegistration(options: RegistrationOptions) {
  const { invitationCode = '', channelH5Code, inviterId, passwordForm, onKnownPhone, onRegistered } = options
  const tell = (text: string, kind: ToastOptions['kind']) => showToast({ text, kind })

  const sms = useSmsCode({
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

  function problem(): string {
    if (!sms.phone) return '请输入手机号'
    if (!isPhone(sms.phone)) return '请输入正确的手机号'
    if (!sms.code) return '请输入验证码'
    return passwordForm ? newPasswordProblem(passwordForm, form.password, form.repetition) : ''
  }

  const submit = useAction(async () => {
    const missing = problem()
    if (missing) return tell(missing, 'info')

    const { phone, code } = sms
    const endOverlay = showOverlay('注册中...')
    try {
      const answer = await registerWithCode({ phone, code, password: form.password.trim(), invitationCode, channelH5Code })
      if (!isOk(answer, { flags: true })) throw answer
      const greet = () => {
        endOverlay()
        tell('注册成功', 'success')
        return pause(1000)
      }
      const registration = { phone, invitationCode, channelH5Code }
      const entered = await completeSignIn(answer, {
        registration,
        inviterId,
        greet,
        stays: !!onRegistered,
      })
      if (entered) return onRegistered?.()
      // The account is open, but not the session.
      tell('注册成功', 'success')
      relaunch(LOGIN_PAGE)
    } catch (failure) {
      tell(answerMessage(failure, '注册失败，请稍后重试', ['message', 'msg']), 'error')
    } finally {
      endOverlay()
    }
  })

  return { sms, form, submit }
}
