import {
  applyJoinEnterprise,
  searchEnterprisesToJoin,
  type EnterpriseJoinSearchHit,
  type JoinApplication,
} from '@/api/enterpriseGuide'
import { createOnce } from '@/core/createOnce'
import { runAction } from '@/core/runAction'
import { actAsPerson } from '@/features/identity/switchIdentity'

/** Why the user cannot ask to join a company: in a word, and in the answer to who tries. */
export function joinRefusal({ joined, pendingJoinApply }: EnterpriseJoinSearchHit): { tag: string; text: string } | undefined {
  if (joined) return { tag: '已加入', text: '您已加入该企业' }
  return pendingJoinApply ? { tag: '审核中', text: '您已有审核中的加入申请' } : undefined
}

/** Asks a company to take the user in. The answer is false when that did not work; the user has then been told why. */
export function useJoinRequest({ enterpriseId, enterpriseName }: EnterpriseJoinSearchHit) {
  const send = createOnce({
    create: (application: JoinApplication) => applyJoinEnterprise(enterpriseId, application),
    find: async () =>
      (await searchEnterprisesToJoin(enterpriseName)).find(hit => hit.enterpriseId === enterpriseId && hit.pendingJoinApply),
  })
  return (application: JoinApplication): Promise<boolean> => {
    const trimmed = Object.fromEntries(Object.entries(application).map(([name, text]) => [name, String(text).trim()]))
    const words = { during: '提交中...', failed: '提交失败，请重试' }
    return runAction(async stopped => {
      await actAsPerson(stopped)
      return send(trimmed as unknown as JoinApplication, stopped)
    }, words)
  }
}
