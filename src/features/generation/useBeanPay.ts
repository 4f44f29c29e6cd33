import { inject, provide, shallowReactive, type InjectionKey } from 'vue'
import { generateConversationFile } from '@/api/conversations'
import { onceThere } from '@/components/later'
import { fieldsOf } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import type { Price } from '@/features/conversation/prices'
import type { Conversation, ConversationPage } from '@/features/conversation/types'
import { useWaiting } from '@/features/conversation/useWaiting'
import type BeanInsufficientSheet from '@/features/payments/BeanInsufficientSheet.vue'
import type { BeanSheetOpenOptions } from '@/features/payments/beanSheet'
import { awaitBalance, payWithBeans, readBalance } from '@/features/payments/payWithBeans'
import { BEAN_FLAGS } from '@/features/payments/returns'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { findOffer, goodsOf, nameOf, priceOf, type BeanPayCard, type Offer } from './orders'

/** The key under which each AI page keeps what waits for beans. */
const PENDING = { longConversation: 'longConvPendingBeanPayResume', generateContent: 'genContentPendingBeanPayResume' }

/** For pages on which nothing can be paid: what waits for beans in their conversation, or cannot be read, waits for ever. */
export function forgetBeanPay(ownId: string): void {
  const { memoryId = ownId } = fieldsOf(storage.get(PENDING.longConversation))
  if (memoryId === ownId) storage.remove(PENDING.longConversation)
}

/** The user may have gone on to another conversation. */
type OfferIn = Offer & { conversation: Conversation }

type Shortage = Required<Pick<BeanSheetOpenOptions, 'requiredBeans' | 'currentBalance' | 'shortageContext'>>

/** Pays with beans for what the conversation of a page offers. */
interface BeanPay {
  scene: keyof typeof PENDING
  pay: (offer: Offer) => Promise<void>
  /** What the user is asked to confirm; it stays while the question closes. */
  asked?: BeanPayCard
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
  const offerBeansFor = ({ conversation, part }: OfferIn, currentBalance: number) =>
    offerBeans(conversation, { requiredBeans: priceOf(part).price, currentBalance, shortageContext: nameOf(part) })

  /** The page's last question before it pays. */
  async function isWanted(conversation: Conversation, asked: BeanPayCard, balance: number): Promise<boolean> {
    if (conversation !== talk.conversation) return false
    asked.balance = balance
    return new Promise(resolve => {
      const answer = (isWanted: boolean) => {
        beans.isAsking = false
        resolve(isWanted)
      }
      Object.assign(beans, { asked, isAsking: true, answer })
    })
  }

  async function generate(offer: OfferIn, order: BeanPayCard, isAgreed = false) {
    const { conversation, message } = offer
    const { bizType: type, subject: name, creditCode, price } = order
    const mark = (isPaid: boolean) => (order.isPaid = isPaid)
    forget()
    const paid = await payWithBeans({
      goods: goodsOf(order, conversation),
      comesLater: true,
      price,
      offerBeans: balance => offerBeansFor(offer, balance),
      isWanted: isAgreed ? undefined : balance => isWanted(conversation, order, balance),
      send: () => orderWork(conversation, { type, name, creditCode }, mark),
    })
    if (!paid) return
    mark(true)
    const word = paid.answer
    if (word) conversation.replace(message, { parts: [{ kind: 'text', text: word }] })
  }

  /** The agent takes the beans when it answers. */
  async function askAgain(offer: OfferIn, { price }: Price) {
    const balance = await readBalance(price)
    if (balance === undefined || offer.conversation !== talk.conversation) return
    if (balance < price) offerBeansFor(offer, balance)
    else talk.askAgain(offer.message)
  }

  async function payFor(chosen: Offer, isAgreed?: boolean) {
    const offer = { ...chosen, conversation: talk.conversation }
    const { part } = offer
    await (part.kind === 'price' ? askAgain(offer, part) : generate(offer, part.order, isAgreed)).catch(tellFailure)
  }
  const pay = useAction((offer: Offer) => payFor(offer))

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
      const offer = findOffer(conversation, requiredBeans)
      if (!offer || ('order' in offer.part && offer.part.order.isPaid)) return true
      const isWanted = await confirm({
        title: '支付成功',
        text: translateText('账户余额已更新，是否立即生成「{name}」？', { name: nameOf(offer.part) }),
        confirmText: '立即生成',
        cancelText: '暂不生成',
      })
      if (isWanted) await payFor(offer, true)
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
