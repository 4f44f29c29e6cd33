import { pageUrl, queryText, usePage, type PageQuery } from '@/platform/pages'
import { findCompanyName } from './findCompanyName'

/** How pages name a company to each other. */
const readEsIdFromQuery = ({ enterpriseEsId, esId, esid }: PageQuery): string =>
  queryText(enterpriseEsId) || queryText(esId) || queryText(esid)

/** The company that the page is about, and the way to further pages about it. Into whose file the user writes always stands there. */
export function useEnterprise() {
  const page = usePage()
  const enterpriseEsId = readEsIdFromQuery(page.query)
  /** Empty where only the server can say. */
  const companyName = queryText(page.query.companyName)
  page.subtitle = companyName
  if (enterpriseEsId && !companyName)
    findCompanyName(enterpriseEsId).then(
      name => (page.subtitle = name),
      () => undefined,
    )
  return {
    esId: enterpriseEsId,
    companyName,
    withEnterpriseQuery: (path: string, more: PageQuery = {}): string =>
      pageUrl(path, { ...more, enterpriseEsId: enterpriseEsId || undefined, companyName: page.subtitle || undefined }),
  }
}
