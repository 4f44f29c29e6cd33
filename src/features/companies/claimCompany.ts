import { shareClaimByEnterprise, startClaimByEnterprise, startSelfClaim } from '@/api/companyActions'
import { toastError } from '@/core/toasts'
import { copyText } from '@/platform/device'
import { chooseAction, showOverlay, showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'
import type { Company } from './companies'

/** The user proves that the company is theirs. */
export function certifyCompany({ name, creditCode, esId }: Company, claimTaskId: string): void {
  // The claim stands, and certifying it goes on, also where the server has not heard who does it.
  if (claimTaskId) startSelfClaim(claimTaskId).catch(() => undefined)
  const claimed = { companyName: name, creditCode, enterpriseEsId: esId, claimTaskId }
  openPage(pageUrl('/packageSettings/pages/enterpriseCertify/enterpriseCertify', claimed))
}

export const copyClaimLink = async (link: string, copied: string): Promise<void> =>
  showToast((await copyText(link)) ? { text: copied, kind: 'success' } : '复制失败，请稍后重试')

const WAYS = [
  {
    name: '这是我的企业',
    running: '提交中...',
    missing: '缺少企业ID，无法认领',
    failure: '认领失败，请稍后重试',
    run: async (company: Company) => certifyCompany(company, await startClaimByEnterprise(company.esId)),
  },
  {
    name: '分享给企业负责人',
    running: '生成中...',
    missing: '缺少企业ID，无法分享',
    failure: '生成分享链接失败',
    run: async ({ esId }: Company) => {
      const link = await shareClaimByEnterprise(esId)
      if (link) await copyClaimLink(link, '分享链接已复制')
      else showToast({ text: '分享成功', kind: 'success' })
    },
  },
]

/** Lets the user claim a company that the agent has found, or ask whoever leads it to do so. */
export async function claimCompany(company: Company): Promise<void> {
  const names = WAYS.map(({ name }) => name)
  const chosen = await chooseAction(names, { title: '认领该企业', cancelText: '取消' })
  if (chosen === 'cancelled') return
  const { running, missing, failure, run } = WAYS[chosen]!
  if (!company.esId) return showToast(missing)
  const endOverlay = showOverlay(running)
  await run(company)
    .catch(problem => toastError(problem, failure))
    .finally(endOverlay)
}
