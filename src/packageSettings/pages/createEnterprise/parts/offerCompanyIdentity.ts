import type { AccountIdentity } from '@/api/identity'
import { identities, switchIdentity, syncCurrentIdentity } from '@/features/identity/switchIdentity'
import { confirm, showToast } from '@/platform/feedback'
import { whenInFront, type Page } from '@/platform/pages'

const isNamed = (name: string) => (entry: AccountIdentity) =>
  [entry.enterpriseName, entry.mainTitle, entry.identityName].includes(name)

/** Lets the user act for the company that they have just brought in on this page. */
export async function offerCompanyIdentity(name: string, page: Page): Promise<void> {
  const known = identities.list.map(({ identityId }) => identityId)
  await syncCurrentIdentity().catch(() => undefined)
  const companies = identities.list.filter(({ identityType }) => identityType === 'COMPANY')
  const company = companies.find(isNamed(name)) ?? companies.find(({ identityId }) => !known.includes(identityId))
  if (!company) return
  whenInFront(page, async () => {
    if (!(await confirm({ title: '提示', text: '已创建企业身份，是否立即切换？', cancelText: '取消' }))) return
    if (await switchIdentity(company)) showToast('已切换到企业身份')
  })
}
