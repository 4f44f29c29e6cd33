import { shareClaimAssist, shareClaimByEnterprise, startClaimByEnterprise, startSelfClaim } from '@/api/companyActions'
import { runAction } from '@/core/runAction'
import type { Company } from '@/features/companies/talk/companies'
import { copyLink, copyNewLink } from '@/features/share/copyLink'
import { chooseAction, showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'

/** The user proves that the company is theirs. */
export function certifyCompany({ name, creditCode, esId }: Company, claimTaskId: string): void {
  // The claim stands, and certifying it goes on, also where the server has not heard who does it.
  if (claimTaskId) startSelfClaim(claimTaskId).catch(() => undefined)
  const claimed = { companyName: name, creditCode, enterpriseEsId: esId, claimTaskId }
  openPage(pageUrl('/packageSettings/pages/enterpriseCertify/enterpriseCertify', claimed))
}

const INVITED = '邀请链接已复制，发送给对方填写'

/** The link with which somebody else goes on with a certification. */
export const copyInvitation = (link: string) => copyLink(link, INVITED)

/** Makes such a link, copies it and answers it. */
export const inviteToClaim = (claimTaskId: string, saveFirst?: (stopped: AbortSignal) => Promise<unknown>) =>
  copyNewLink(
    async stopped => {
      await saveFirst?.(stopped)
      return shareClaimAssist(claimTaskId)
    },
    { during: '生成中...', failed: '生成邀请链接失败', copied: INVITED },
  )

const WAYS = [
  {
    name: '这是我的企业',
    hint: '我是该企业负责人/授权人，前往认证',
    missing: '缺少企业ID，无法认领',
    run: async (company: Company) => {
      let claimTaskId = ''
      const start = async () => (claimTaskId = await startClaimByEnterprise(company.esId))
      if (await runAction(start, { during: '提交中...', failed: '认领失败，请稍后重试' })) certifyCompany(company, claimTaskId)
    },
  },
  {
    name: '分享给企业负责人',
    hint: '生成链接，转发给对方完成认领',
    missing: '缺少企业ID，无法分享',
    run: async ({ esId }: Company) => {
      const words = { during: '生成中...', failed: '生成分享链接失败', copied: '分享链接已复制' }
      if ((await copyNewLink(() => shareClaimByEnterprise(esId), words)) === '') showToast({ text: '分享成功', kind: 'success' })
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
  const { missing, run } = WAYS[chosen]!
  if (company.esId) await run(company)
  else showToast(missing)
}
