import { inject, provide, shallowReactive, type InjectionKey } from 'vue'
import { generateConversationFile } from '@/api/conversations'
import { onceThere } from '@/components/later'
import { fieldsOf } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import type { Conversation, ConversationPage, Message } from '@/features/conversation/types'
import { useWaiting } from '@/features/conversation/useWaiting'
import type BeanInsufficientSheet from '@/features/payments/BeanInsufficientSheet.vue'
import type { BeanSheetOpenOptions } from '@/features/payments/beanSheet'
import { awaitBalance, payWithBeans, readBalance } from '@/features/payments/payWithBeans'
import { BEAN_FLAGS } from '@/features/payments/returns'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { findOpenOrder, goodsOf, type BeanPayCard } from './orders'

/** The key under which each AI page keeps what waits for beans. */
const PENDING = { longConversation: 'longConvPendingBeanPayResume', generateContent: 'genContentPendingBeanPayResume' }

/** For pages on which nothing can be paid: what waits for beans in their conversation, or cannot be read, waits for ever. */
export function forgetBeanPay(ownId: string): void {
  const { memoryId = ownId } = fieldsOf(storage.get(PENDING.longConversation))
  if (memoryId === ownId) storage.remove(PENDING.longConversation)
}

interface Offer {
  /** The user may have gone on to another one. */
  conversation: Conversation
  message: Message
  order: BeanPayCard
}

type Shortage = Required<Pick<BeanSheetOpenOptions, 'requiredBeans' | 'currentBalance' | 'shortageContext'>>

/** Pays with beans for what the conversation of a page offers. */
interface BeanPay {
  scene: keyof typeof PENDING
  pay: (offer: Omit<Offer, 'conversation'>) => Promise<void>
  /** What the user is asked to confirm; it stays while the question closes. */
  offer?: Offer
  isAsking: boolean
  answer: (isWanted: boolean) => void
  sheet?: InstanceType<typeof BeanInsufficientSheet> | null
  /** Offers the beans that are missing for something. `goOn` runs once they are there; without it the agent's open order is meant. */
  offerBeans: (conversation: Conversation, shortage: Shortage, goOn?: () => unknown) => void
}
const payKey: InjectionKey<BeanPay> = Symbol('bean pay')
export const useBeanPay = (): BeanPay => inject(payKey)!

/** A recharge may need a moment to reach the wallet. */
const MOST_QUESTIONS = 9

/** Asks the server for something that is paid for with this. `mark` shows it in the conversation, whoever still waits for the answer. */
export async function orderWork(
  conversation: Conversation,
  work: Omit<Parameters<typeof generateConversationFile>[0], 'memoryId'>,
  mark: (isPaid: boolean) => void,
): Promise<string> {
  const end = conversation.begin({})
  mark(true)
  try {
    return await generateConversationFile({ memoryId: conversation.id, ...work })
  } catch (failure) {
    mark(false)
    throw failure
  } finally {
    end()
  }
}

const tellFailure = (failure: unknown) => toastError(failure, '提交生成失败')

/** Lets the cards of an AI page be paid with beans. The page shows `BeanPaySheets`, which ask and sell what is missing. */
export function provideBeanPay(talk: ConversationPage, scene: BeanPay['scene']): void {
  let goOnWaiting: (() => unknown) | undefined
  const offerBeans: BeanPay['offerBeans'] = (conversation, shortage, goOn) => {
    if (conversation !== talk.conversation) return
    goOnWaiting = goOn
    wait({ requiredBeans: shortage.requiredBeans })
    onceThere(
      () => beans.sheet,
      sheet => void sheet.open({ ...shortage, skipWalletRefresh: true }),
    )
  }
  const offerBeansFor = ({ conversation, order }: Offer, currentBalance: number) =>
    offerBeans(conversation, { requiredBeans: order.price, currentBalance, shortageContext: order.name })

  /** The page's last question before it pays. */
  async function isWanted(offer: Offer, balance: number): Promise<boolean> {
    if (offer.conversation !== talk.conversation) return false
    offer.order.balance = balance
    return new Promise(resolve => {
      const answer = (isWanted: boolean) => {
        beans.isAsking = false
        resolve(isWanted)
      }
      Object.assign(beans, { offer, isAsking: true, answer })
    })
  }

  async function generate(offer: Offer, isAgreed = false) {
    const { conversation, message, order } = offer
    const { bizType: type, subject: name, creditCode, price } = order
    const mark = (isPaid: boolean) => (order.isPaid = isPaid)
    forget()
    const paid = await payWithBeans({
      goods: goodsOf(order, conversation),
      comesLater: true,
      price,
      offerBeans: balance => offerBeansFor(offer, balance),
      isWanted: isAgreed ? undefined : balance => isWanted(offer, balance),
      send: () => orderWork(conversation, { type, name, creditCode }, mark),
    })
    if (!paid) return
    mark(true)
    const word = paid.answer
    if (word) conversation.replace(message, { role: 'ai', parts: [{ kind: 'text', text: word }] })
  }

  /** The agent takes the beans when it answers. */
  async function askAgain(offer: Offer) {
    const balance = await readBalance(offer.order.price)
    if (balance === undefined || offer.conversation !== talk.conversation) return
    if (balance < offer.order.price) offerBeansFor(offer, balance)
    else talk.askAgain(offer.message)
  }

  const pay = useAction(async (chosen: Omit<Offer, 'conversation'>) => {
    const offer = { ...chosen, conversation: talk.conversation }
    await (offer.order.isForAnswer ? askAgain(offer) : generate(offer)).catch(tellFailure)
  })

  const { wait, forget } = useWaiting<{ requiredBeans: number }>(
    talk,
    { pending: PENDING[scene], success: BEAN_FLAGS[scene]! },
    async ({ requiredBeans }, isBought) => {
      const { conversation } = talk
      const balance = await awaitBalance(held => held >= requiredBeans, isBought ? MOST_QUESTIONS : 1)
      if ((balance ?? 0) < requiredBeans || conversation !== talk.conversation) return false
      if (goOnWaiting) {
        void goOnWaiting()
        goOnWaiting = undefined
        return true
      }
      const open = findOpenOrder(conversation)
      if (!open || open.order.isPaid || open.order.price !== requiredBeans) return true
      const isWanted = await confirm({
        title: '支付成功',
        text: translateText('账户余额已更新，是否立即生成「{name}」？', { name: open.order.name }),
        confirmText: '立即生成',
        cancelText: '暂不生成',
      })
      const offer = { conversation, ...open }
      if (isWanted) await (open.order.isForAnswer ? askAgain(offer) : generate(offer, true)).catch(tellFailure)
      return isWanted !== undefined
    },
  )

  const beans: BeanPay = shallowReactive({
    scene,
    pay: pay.run,
    isAsking: false,
    answer: () => undefined,
    offerBeans,
  })
  provide(payKey, beans)
}
