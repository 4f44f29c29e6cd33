import { computed, reactive, ref, watch } from 'vue'
import { getClaimShareInfo } from '@/api/companyActions'
import { getEnterpriseCreateGuideDetail } from '@/api/enterpriseGuide'
import { isAnswered, numberOf } from '@/core/answer'
import { twoDigits } from '@/core/dates'
import { isLoggedIn } from '@/core/session'
import { useCountdown } from '@/core/useCountdown'
import { queryText, usePage, type PageQuery } from '@/platform/pages'

const DAY = 24 * 3_600_000

/** The hours, of which there may be many, minutes and seconds of a time in seconds. */
export const clockOf = (seconds: number): string[] => [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(twoDigits)

/**
 * What an invitation's link says. It asks its reader either to fill a company's credit file (`credit`), or to go on with the
 * certification of one, for which `shareToken` stands.
 */
export function readInvitation(query: PageQuery) {
  const read = (...names: string[]): string => names.map(name => queryText(query[name])).find(Boolean) ?? ''
  const given = { qualificationCode: read('qualificationCode', 'token'), userId: read('userId'), esId: read('esId', 'esid') }
  const credit = Object.values(given).every(Boolean) ? given : undefined
  return {
    credit,
    shareToken: credit ? '' : read('enterpriseShareToken', 'token'),
    /** In milliseconds; 0 where nobody knows. */
    expireAt: Math.max(0, numberOf(query.expireAt)) || (credit ? Date.now() + DAY : 0),
  }
}

/** The invitation that has opened the page, with all that the server knows of it. */
export function useInvitation() {
  const { credit, shareToken, ...link } = readInvitation(usePage().query)
  const company = reactive({ companyName: '', creditCode: '' })
  const expireAt = ref(link.expireAt)
  /** The server no longer knows it. */
  const isGone = ref(false)

  /** Which company it is about is not for the link to say. */
  async function readCompany() {
    if (credit && !isLoggedIn()) return
    const found = credit ? await getEnterpriseCreateGuideDetail(credit.esId) : await getClaimShareInfo(shareToken)
    Object.assign(company, { companyName: found.enterpriseName, creditCode: found.unifiedSocialCreditCode })
    if ('expireTime' in found) expireAt.value = found.expireTime || expireAt.value
  }
  // The link itself tells enough to go on.
  const findCompany = () => readCompany().catch(failure => void (isGone.value = !credit && isAnswered(failure)))
  if (credit || shareToken) void findCompany()

  const countdown = useCountdown()
  watch(expireAt, at => at && countdown.start((at - Date.now()) / 1000), { immediate: true })

  return reactive({
    credit,
    shareToken,
    company,
    findCompany,
    isGone,
    /** The server tells only signed-in users which company's credit file it is. */
    isNamedLater: computed(() => !!credit && !isLoggedIn()),
    expireAt,
    /** What the user is invited to. */
    task: credit ? '征信认证' : '企业认证',
    left: computed(() => clockOf(countdown.left.value)),
  })
}

export type Invitation = ReturnType<typeof useInvitation>
