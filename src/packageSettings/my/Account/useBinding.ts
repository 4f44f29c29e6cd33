import { onScopeDispose, reactive } from 'vue'
import { bindCurrentAccount, getBindingStatus, type OutsideProvider } from '@/api/account'
import { appEvents } from '@/core/events'
import { toastError, toastSuccess } from '@/core/toasts'
import { whileSending } from '@/core/waiting'
import { needsPhone, phoneBinding } from '@/features/signIn/phoneBinding'
import { useWechatAuthorization } from '@/features/signIn/useWechatAuthorization'
import { showToast } from '@/platform/feedback'
import { authorizeApple } from '@/platform/native/signIn'
import { OUTSIDE_ACCOUNTS } from './outsideAccounts'

/** How long the server may take to hear of a new binding. */
const GRACE_MS = 3000

/** Whether the signed-in user can sign in with another app, too, and the way to that. */
export function useBinding(provider: OutsideProvider) {
  const { during, failed, changed } = OUTSIDE_ACCOUNTS[provider]
  const wechat = useWechatAuthorization()
  const noteBound = () => Object.assign(binding, { isBound: true, boundAt: Date.now() })
  onScopeDispose(appEvents.on(changed, ({ bound }) => bound && noteBound()))

  async function credentialOf() {
    if (provider === 'apple') {
      const apple = await authorizeApple()
      return apple === 'cancelled' || apple.identityToken || apple.authorizationCode ? apple : undefined
    }
    const permission = await wechat.authorize()
    if (typeof permission === 'string') return permission
    const code = permission.code?.trim()
    return code ? { code, state: 'default' as const } : undefined
  }

  const binding = reactive({
    provider,
    /** Undefined until the server has said so once. */
    isBound: undefined as boolean | undefined,
    /** When this page saw it happen; 0 once the user undoes it. */
    boundAt: 0,

    async check(): Promise<void> {
      const isBound = await getBindingStatus(provider).catch(() => undefined)
      if (isBound || (isBound === false && Date.now() - binding.boundAt > GRACE_MS)) binding.isBound = isBound
    },

    async bind(): Promise<void> {
      const credential = await credentialOf().catch(() => undefined)
      if (credential === 'abandoned') return
      if (credential === 'cancelled') return showToast('取消授权')
      if (!credential) return showToast(failed)

      const send = async () => {
        const answer = await bindCurrentAccount(provider, credential)
        const isDone = !needsPhone(answer)
        if (isDone) noteBound()
        return { answer, isDone }
      }
      const outcome = await whileSending(send, during).catch((answer: unknown) => ({ answer, isDone: false }))
      if (!outcome) return
      const { answer, isDone } = outcome
      if (isDone) return toastSuccess(answer, '绑定成功')
      const open = phoneBinding(answer, 'account', provider)
      if (open) open()
      else toastError(answer, needsPhone(answer) ? '绑定凭证缺失，请重新授权' : failed)
    },
  })
  return binding
}

export type Binding = ReturnType<typeof useBinding>
