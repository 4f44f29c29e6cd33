import { applyJoinEnterprise, type EnterpriseJoinSearchHit, type JoinApplication } from '@/api/enterpriseGuide'
import { runAction } from '@/core/runAction'

/** Why the user cannot ask to join a company: in a word, and in the answer to who tries. */
export function joinRefusal({ joined, pendingJoinApply }: EnterpriseJoinSearchHit): { tag: string; text: string } | undefined {
  if (joined) return { tag: '已加入', text: '您已加入该企业' }
  return pendingJoinApply ? { tag: '审核中', text: '您已有审核中的加入申请' } : undefined
}

/** False when it could not be sent; the user has then been told why. */
export function applyToJoin({ enterpriseId }: EnterpriseJoinSearchHit, application: JoinApplication): Promise<boolean> {
  const trimmed = Object.entries(application).map(([name, text]) => [name, String(text).trim()])
  return runAction(() => applyJoinEnterprise(enterpriseId, Object.fromEntries(trimmed)), {
    during: '提交中...',
    failed: '提交失败，请重试',
  })
}
