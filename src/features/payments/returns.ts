import { textOf } from '@/core/answer'
import { minuteText } from '@/core/dates'
import { pageUrl, replacePage } from '@/platform/pages'
import { storage } from '@/platform/storage'

/** Where the user came from to pay: the page's own name. */
type PayReturnScene = string

/** The key under which each AI page looks for a recharge when it shows again, to go on with what waited for beans. */
export const BEAN_FLAGS: Readonly<Record<PayReturnScene, string>> = {
  longConversation: 'longConvBeanRechargeSuccess',
  simpleConversation: 'longConvBeanRechargeSuccess',
  generateContent: 'genContentBeanRechargeSuccess',
}

export const isAiBeanScene = (scene: PayReturnScene): boolean => Object.hasOwn(BEAN_FLAGS, scene.trim())

/** True when the page that waits will find it. */
export function markBeanRechargeSuccess(scene: PayReturnScene, payOrderId: string): boolean {
  const key = isAiBeanScene(scene) && BEAN_FLAGS[scene.trim()]
  return !!key && storage.set(key, { payOrderId, ts: Date.now() })
}

const SCROLL_TO_BEANS_KEY = 'creditDetailScrollToBeanAfterRecharge'
/** The credit page scrolls to its bean section when it shows next. */
export const scrollCreditDetailToBeans = (): boolean => storage.set(SCROLL_TO_BEANS_KEY, '1')
/** Whether it is to; only the first to ask learns it. */
export function takeScrollToBeans(): boolean {
  const isWanted = !!storage.get(SCROLL_TO_BEANS_KEY)
  storage.remove(SCROLL_TO_BEANS_KEY)
  return isWanted
}

/** The company whose credit file is to be verified. */
export interface VerifiedCompany {
  companyName?: string
  esid?: string
}

/** The verification that was bought, for the page that tells how it stands. */
interface CreditSubmitContext extends VerifiedCompany {
  planName?: string
  payOrderId?: string
  submitTime?: string
}

export const CREDIT_SUBMIT_CONTEXT_KEY = 'creditInfoFillSubmitContext'

export const saveCreditSubmitContext = ({ companyName, esid, planName, payOrderId, submitTime }: CreditSubmitContext): boolean =>
  storage.set(CREDIT_SUBMIT_CONTEXT_KEY, {
    companyName: textOf(companyName),
    esid: textOf(esid),
    planName: textOf(planName),
    payOrderId: textOf(payOrderId),
    submitTime: textOf(submitTime) || minuteText(Date.now()),
  })

const CREDIT_SUBMIT_STATUS_PAGE = '/packageCreditFill/pages/creditSubmitStatus/creditSubmitStatus'

/** Without a word of what was submitted, the page tells of the last order. */
export const goToCreditSubmitStatus = (submitted: Pick<CreditSubmitContext, 'companyName' | 'submitTime'> = {}): boolean =>
  replacePage(pageUrl(CREDIT_SUBMIT_STATUS_PAGE, submitted))
