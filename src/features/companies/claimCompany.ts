import { shareClaimAssist, shareClaimByEnterprise, startClaimByEnterprise, startSelfClaim } from '@/api/companyActions'
import { runAction } from '@/core/runAction'
import { toastError } from '@/core/toasts'
import { whileSending } from '@/core/waiting'
import type { Company } from '@/features/companies/talk/companies'
import { copyText } from '@/platform/device'
import { chooseAction, showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'

/** The user proves that the company is theirs. */
export function certifyCompany({ name, creditCode, esId }: Company, claimTaskId: string): void {
  // The claim stands, and certifying it goes on, also where the server has not heard who does it.
  if (claimTaskId) startSelfClaim(claimTaskId).catch(() => undefined)
  const claimed = { companyName: name, creditCode, enterpriseEsId: esId, claimTaskId }
  openPage(pageUrl('/packageSettings/pages/enterpriseCertify/enterpriseCertify', claimed))
}

/** Copies a link that is on its way, and says so. Answers the link; rejects when it doesn't come. */
export async function copyClaimLink(coming: Promise<string>, copied: string): Promise<string> {
  const isCopied = await copyText(coming)
  const link = await coming
  if (link) showToast(isCopied ? { text: copied, kind: 'success' } : '复制失败，请稍后重试')
  return link
}

/** The link with which somebody else goes on with a certification. */
export const copyInvitation = (link: Promise<string>) => copyClaimLink(link, '邀请链接已复制，发送给对方填写')

/** Makes such a link, copies it and answers it. Empty without one; the user has been told why. */
export async function inviteToClaim(claimTaskId: string, saveFirst?: () => Promise<unknown>): Promise<string> {
  let link = ''
  const make = async () => {
    await saveFirst?.()
    link = await shareClaimAssist(claimTaskId)
  }
  const made = runAction(make, { during: '生成中...', failed: '生成邀请链接失败' })
  void copyInvitation(made.then(() => link))
  await made
  return link
}

const WAYS = [
  {
    name: '这是我的企业',
    hint: '我是该企业负责人/授权人，前往认证',
    running: '提交中...',
    missing: '缺少企业ID，无法认领',
    failure: '认领失败，请稍后重试',
    run: async (company: Company) => {
      const claimTaskId = await startClaimByEnterprise(company.esId)
      return () => certifyCompany(company, claimTaskId)
    },
  },
  {
    name: '分享给企业负责人',
    hint: '生成链接，转发给对方完成认领',
    running: '生成中...',
    missing: '缺少企业ID，无法分享',
    failure: '生成分享链接失败',
    run: async ({ esId }: Company) => {
      const link = await copyClaimLink(shareClaimByEnterprise(esId), '分享链接已复制')
      return () => link || showToast({ text: '分享成功', kind: 'success' })
    },
  },
]

/** Lets the user claim a company that the agent has found, or ask whoever leads it to do so. */
export async function claimCompany(company: Company): Promise<void> {
  const chosen = await chooseAction(
    WAYS.map(({ name }) => name),
    { title: '认领该企业', text: company.name, hints: WAYS.map(({ hint }) => hint) },
  )
  if (chosen === 'cancelled') return
  const { running, missing, failure, run } = WAYS[chosen]!
  if (!company.esId) return showToast(missing)
  try {
    const goOn = await whileSending(() => run(company), running)
    goOn?.()
  } catch (problem) {
    toastError(problem, failure)
  }
}
