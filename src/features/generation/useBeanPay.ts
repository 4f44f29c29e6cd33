import { inject, provide, type InjectionKey, type Ref } from 'vue'
import { generateConversationFile } from '@/api/conversations'
import { getWallet } from '@/api/wallet'
import { beanText } from '@/core/money'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import type { ConversationPage, Message } from '@/features/conversation/types'
import { useWaiting } from '@/features/conversation/useWaiting'
import type BeanInsufficientSheet from '@/features/payments/BeanInsufficientSheet.vue'
import { BEAN_FLAGS } from '@/features/payments/returns'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { pause } from '@/platform/pause'
import { findOpenOrder, type BeanPayCard } from './orders'

/** Under which key each AI page keeps what waits for beans. */
const PENDING = { longConversation: 'longConvPendingBeanPayResume', generateContent: 'genContentPendingBeanPayResume' }

type Pay = (message: Message, order: BeanPayCard) => Promise<void>
const payKey: InjectionKey<Pay> = Symbol('bean pay')
/** Pays for an order of the page's conversation. */
export const useBeanPay = (): Pay => inject(payKey)!

/** A recharge may need a moment to reach the wallet. */
const ASK_EVERY_MS = 1200
const MOST_QUESTIONS = 9

async function isCovered(price: number): Promise<boolean> {
  for (let asked = 1; ; asked++) {
    const { balance } = await getWallet().catch(() => ({ balance: 0 }))
    if (balance >= price || asked === MOST_QUESTIONS) return balance >= price
    await pause(ASK_EVERY_MS)
  }
}

/**
 * Lets the cards of an AI page be paid with beans. Where those are short the page's sheet opens, and the work goes on after
 * the recharge.
 */
export function provideBeanPay(
  page: ConversationPage,
  sheet: Readonly<Ref<InstanceType<typeof BeanInsufficientSheet> | null>>,
  scene: keyof typeof PENDING,
) {
  async function generate(message: Message, order: BeanPayCard) {
    const { conversation } = page
    // A conversation that the user leaves meanwhile still knows that this is paid.
    const end = conversation.begin({})
    order.isPaid = true
    try {
      const word = await generateConversationFile({ memoryId: conversation.id, type: order.bizType, name: order.subject })
      if (word) conversation.replace(message, { role: 'ai', parts: [{ kind: 'text', text: word }] })
    } catch (failure) {
      order.isPaid = false
      toastError(failure, '提交生成失败')
    } finally {
      end()
    }
  }

  const pay = useAction(async (message: Message, order: BeanPayCard) => {
    const { name, description, price } = order
    const { balance } = await getWallet().catch(() => order)
    if (balance < price) {
      wait({ requiredBeans: price })
      return sheet.value?.open({ requiredBeans: price, currentBalance: balance, shortageContext: name, skipWalletRefresh: true })
    }
    const isSure = await confirm({
      title: name,
      text: [description, translateText('当前余额：{count} 金豆', { count: beanText(balance) })].join('\n'),
      confirmText: translateText('支付 {count} 金豆', { count: beanText(price) }),
    })
    if (isSure) await generate(message, order)
  })

  const { wait, check } = useWaiting<{ requiredBeans: number }>(
    page,
    { pending: PENDING[scene], success: BEAN_FLAGS[scene]! },
    async ({ requiredBeans }) => {
      if (!(await isCovered(requiredBeans))) return false
      const open = findOpenOrder(page.conversation)
      if (!open || open.order.isPaid) return true
      const isWanted = await confirm({
        title: '支付成功',
        text: translateText('账户余额已更新，是否立即生成「{name}」？', { name: open.order.name }),
        confirmText: '立即生成',
        cancelText: '暂不生成',
      })
      if (isWanted) await generate(open.message, open.order)
      return true
    },
  )
  provide(payKey, pay.run)
  return { onRechargeSuccess: check }
}
