import { pageUrl, queryText, usePage, type PageQuery } from '@/platform/pages'

/** How pages name a company to each other. */
const readEsIdFromQuery = ({ enterpriseEsId, esId, esid }: PageQuery): string =>
  queryText(enterpriseEsId) || queryText(esId) || queryText(esid)

/** The company that the page is about, and the way to further pages about it. */
export function useEnterprise() {
  const { query } = usePage()
  const [enterpriseEsId, companyName] = [readEsIdFromQuery(query), queryText(query.companyName)]
  return {
    esId: enterpriseEsId,
    companyName,
    withEnterpriseQuery: (path: string, more: PageQuery = {}): string =>
      pageUrl(path, { ...more, enterpriseEsId: enterpriseEsId || undefined, companyName: companyName || undefined }),
  }
}
