import { reactive } from 'vue'
import { textOf } from '@/core/answer'
import { isNewUserGuideRunning } from '@/core/newUserGuide'
import { routeOf } from '@/core/routes'
import { isLoggedIn, session } from '@/core/session'
import { onSessionEnd } from '@/core/sessionLife'
import { whenFree } from '@/platform/free'
import { currentRoute, pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'
import {
  checkCreditQualification,
  fetchOperatorEsIds,
  operatedEnterprises,
  type CreditPromptResult,
  type EnterpriseRef,
} from './enterprises'
import { findAdminEnterprise } from '../myCompany'
import { requestCreditVerifyPromptCheck } from './promptRequest'

/** A company that the user has just been given the credit file of, to be looked at first. */
const PENDING_ID_KEY = 'pendingCreditQualificationEsId'
const PENDING_NAME_KEY = 'pendingCreditQualificationCompanyName'

/** Where the route table forbids a prompt, none is looked for. On other pages that show none, it waits for the next page. */
const mayPrompt = (): boolean => routeOf(currentRoute())?.creditPrompt !== false

interface CreditPrompt {
  open?: CreditPromptResult['type'] | 'operator'
  /** The company that it is about; for "operator" those to choose from. */
  enterprise: EnterpriseRef
  options: EnterpriseRef[]
}

/** The one prompt that may be open. What it was about stays when it closes. */
export const creditPrompt = reactive<CreditPrompt>({ enterprise: { esId: '', companyName: '' }, options: [] })

async function openCreditPrompt(prompt: Partial<CreditPrompt>): Promise<void> {
  const { token } = session
  await whenFree()
  // The user may have gone on to another page meanwhile.
  if (token === session.token && mayPrompt()) Object.assign(creditPrompt, prompt)
}

export const closeCreditPrompt = (): void => void (creditPrompt.open = undefined)
onSessionEnd(closeCreditPrompt)

export const showCreditPrompt = ({ type, ...enterprise }: CreditPromptResult): Promise<void> =>
  openCreditPrompt({ open: type, enterprise })

/** Lets the user say which of their companies they want to go on with; false when there is none. */
export function showOperatorEnterprisePicker(): boolean {
  const options = operatedEnterprises()
  if (options.length) void openCreditPrompt({ open: 'operator', options })
  return options.length > 0
}

/** Where the credit file of a company is filled. */
export const creditInfoFillUrl = (esId: string, companyName: string): string =>
  pageUrl('/packageCreditFill/pages/creditInfoFill/creditInfoFill', {
    esid: esId || undefined,
    companyName: companyName || undefined,
  })

/** Has the next search look at this company first. */
export function setPendingEnterprise({ esId, companyName }: EnterpriseRef): void {
  storage.set(PENDING_ID_KEY, esId)
  if (companyName) storage.set(PENDING_NAME_KEY, companyName)
}

function takePendingEnterprise(): EnterpriseRef {
  const pending = { esId: textOf(storage.get(PENDING_ID_KEY)), companyName: textOf(storage.get(PENDING_NAME_KEY)) }
  storage.remove(PENDING_ID_KEY)
  storage.remove(PENDING_NAME_KEY)
  return pending
}

/** Asks for what the company's file needs, if it is still the same user; true when there is something. */
async function promptFor(enterprise: EnterpriseRef | undefined, token = session.token): Promise<boolean> {
  if (!enterprise?.esId) return false
  const result = await checkCreditQualification(enterprise)
  if (result && token === session.token) await showCreditPrompt(result)
  return !!result
}

let checking = false

/** Looks for a company of the user whose credit file needs work. One search at a time, and none beside an open prompt. */
export async function checkCreditVerifyPrompt(): Promise<void> {
  if (!isLoggedIn() || !mayPrompt() || checking || creditPrompt.open) return
  // The tour comes first.
  if (isNewUserGuideRunning()) return requestCreditVerifyPromptCheck()
  checking = true
  const { token } = session
  try {
    if (await promptFor(takePendingEnterprise(), token).catch(() => false)) return
    if (showOperatorEnterprisePicker()) return
    const own = await findAdminEnterprise()
    await promptFor(own && { esId: own.enterpriseEsId, companyName: own.enterpriseName }, token)
  } catch {
    // The search runs by itself, so its failure is not shown.
  } finally {
    checking = false
  }
}

/** Searches once the page change is over. */
export async function scheduleCreditVerifyPrompt(reason: 'login' | 'launch-logged-in'): Promise<void> {
  await fetchOperatorEsIds().catch(() => undefined)
  setTimeout(checkCreditVerifyPrompt, reason === 'login' ? 600 : 1200)
}
