import { watch } from 'vue'
import { loginWithApple, loginWithCode, loginWithPassword, loginWithWechat, type AdDevice } from '@/api/account'
import type { AccountIdentity } from '@/api/identity'
import { answerMessage } from '@/core/answer'
import { tokensOf } from '@/core/session'
import { useAction } from '@/core/useAction'
import { whileSending } from '@/core/waiting'
import { completeSignIn } from '@/features/signIn/completeSignIn'
import { needsPhone, phoneBinding } from '@/features/signIn/phoneBinding'
import { useAgreementConsent } from '@/features/signIn/useAgreementConsent'
import { useWechatAuthorization } from '@/features/signIn/useWechatAuthorization'
import { confirm, showToast } from '@/platform/feedback'
import { collectAdDeviceIds } from '@/platform/native/adIds'
import { authorizeApple, isWechatInstalled } from '@/platform/native/signIn'
import { followLogin, loginResultCode, UNREGISTERED_MESSAGE_WORDS, type LoginMethod } from './loginAttempts'

/** Said when the server gives no reason: it answered without opening a session, or refused the request. */
const FAILURES: Record<LoginMethod, [answered: string, refused: string]> = {
  SMS_CODE: ['登录失败', '登录失败，请稍后重试'],
  PASSWORD: ['登录失败', '登录失败，请稍后重试'],
  WECHAT: ['微信登录失败', '微信授权失败，请重新授权'],
  APPLE: ['苹果登录失败', '苹果授权失败，请重试'],
}

/** What the buttons of the sign-in page do. One attempt runs at a time, whatever the way. */
export function useSignIn(chooseIdentity: (identities: AccountIdentity[]) => void) {
  const consent = useAgreementConsent()
  const follow = followLogin()
  const wechat = useWechatAuthorization()

  // Nothing about the phone is read before its user has agreed to the terms.
  let oceanengineDevice: AdDevice | undefined
  watch(
    () => consent.agreed,
    async () => ({ oceanengineDevice } = await collectAdDeviceIds()),
    { once: true },
  )

  async function attempt(method: LoginMethod, send: (stopped: AbortSignal) => Promise<unknown>): Promise<void> {
    const attempt = follow.startLoginAttempt(method)
    const outcome = await whileSending(
      stopped =>
        send(stopped).then(
          answer => ({ answer, answered: true }),
          (answer: unknown) => ({ answer, answered: false }),
        ),
      '',
    )
    if (!outcome) return attempt.finish('FAILED', 'STOPPED')
    const { answer, answered } = outcome
    if (needsPhone(answer)) {
      attempt.finish('BIND_REQUIRED', 'BIND_PHONE_REQUIRED')
      return bindPhone(method, answer)
    }
    if (answered && tokensOf(answer).token) {
      attempt.finish('SUCCESS')
      await completeSignIn(answer, { attempt, chooseIdentity })
      return
    }
    attempt.finish('FAILED', loginResultCode(answer))
    if (method === 'PASSWORD' && UNREGISTERED_MESSAGE_WORDS.test(answerMessage(answer)))
      return showToast('该手机号未注册，请使用验证码登录')
    showToast(answerMessage(answer, FAILURES[method][answered ? 0 : 1]))
  }

  /** The outside account is new here: a phone has to stand behind it. */
  async function bindPhone(method: LoginMethod, answer: unknown): Promise<void> {
    const provider = method === 'APPLE' ? 'apple' : 'wechat'
    const open = phoneBinding(answer, 'login', provider)
    if (!open) return showToast('绑定凭证缺失，请重新授权')
    const accepted =
      provider === 'apple' ||
      (await confirm({
        title: '绑定手机号',
        text: '绑定手机号后即可继续登录。',
        cancelText: '取消',
        confirmText: '去绑定',
      }))
    if (accepted) open()
  }

  const action = useAction((run: () => Promise<void>) => run())

  async function signInWithWechat(): Promise<void> {
    if (action.running) {
      if (wechat.abandon()) setTimeout(signInWithWechat)
      return
    }
    if (!(await isWechatInstalled())) return showToast('未安装微信，请使用手机号登录')
    if (!consent.ensureAgreementConsent()) return
    await action.run(async () => {
      const permission = await wechat.authorize().catch(() => 'failed' as const)
      if (permission === 'abandoned') return
      if (permission === 'cancelled') return showToast('取消登录')
      if (permission === 'failed') return showToast('微信授权失败，请重新授权')
      const code = permission.code?.trim()
      if (!code) return showToast('未获取到微信授权码')
      await attempt('WECHAT', stopped => loginWithWechat({ code, state: 'default', oceanengineDevice }, stopped))
    })
  }

  async function signInWithApple(): Promise<void> {
    if (action.running || !consent.ensureAgreementConsent()) return
    await action.run(async () => {
      const appleInfo = await authorizeApple().catch(() => 'failed' as const)
      if (appleInfo === 'cancelled') return showToast('取消登录')
      if (appleInfo === 'failed') return showToast('苹果授权失败，请重试')
      if (!appleInfo.identityToken && !appleInfo.authorizationCode) return showToast('未获取到苹果授权信息')
      await attempt('APPLE', stopped => loginWithApple(appleInfo, stopped))
    })
  }

  return {
    consent,
    action,
    follow,
    signInWithWechat,
    signInWithApple,
    signInWithCode: (phone: string, code: string, invitationCode: string) =>
      action.run(() =>
        attempt('SMS_CODE', stopped =>
          loginWithCode(
            { username: phone, phone, code, invitationCode: invitationCode.trim() || undefined, oceanengineDevice },
            stopped,
          ),
        ),
      ),
    signInWithPassword: (phone: string, password: string) =>
      action.run(() => attempt('PASSWORD', stopped => loginWithPassword({ phone, password, oceanengineDevice }, stopped))),
  }
}
