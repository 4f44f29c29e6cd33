import { dataOf, fieldsOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

export interface HelpArticleSummary {
  id: string
  title: string
  /** What kind of text it is; not every list tells. */
  contentTypeName: string
}

export interface HelpCategory {
  id: string
  name: string
  /** The address of a picture, or a character or two; may be empty. */
  icon: string
}

interface HelpArticle {
  id: string
  title: string
  /** HTML. */
  content: string
  /** What the user has said about it, if anything. */
  helpful?: boolean
}

const summariesIn = (list: unknown): HelpArticleSummary[] =>
  rowsOf(list).map(({ id, title, contentTypeName }) => ({
    id: textOf(id),
    title: textOf(title),
    contentTypeName: textOf(contentTypeName),
  }))

const ask = async (path: string, query?: object): Promise<Fields> => fieldsOf(await httpGet(`/client/help/${path}`, query))

export async function getHelpHome(): Promise<{ hotArticles: HelpArticleSummary[]; categories: HelpCategory[] }> {
  const { hotArticles, categories } = dataOf(await ask('home', { hotLimit: 99 }))
  return {
    hotArticles: summariesIn(hotArticles),
    categories: rowsOf(categories).map(({ id, name, icon }) => ({ id: textOf(id), name: textOf(name), icon: textOf(icon) })),
  }
}

export const searchHelpArticles = async (keyword: string): Promise<HelpArticleSummary[]> =>
  summariesIn((await ask('search', { keyword, limit: 20 })).data)

export const listHelpCategoryArticles = async (categoryId: string): Promise<HelpArticleSummary[]> =>
  summariesIn((await ask('articles', { categoryId })).data)

export async function getHelpArticle(id: string): Promise<HelpArticle> {
  const { title, content, helpful } = dataOf(await ask(`articles/${encodeURIComponent(id)}`))
  return { id, title: textOf(title), content: textOf(content), helpful: typeof helpful === 'boolean' ? helpful : undefined }
}

/** Each user is heard once on each article. */
export function submitHelpArticleFeedback(id: string, helpful: boolean, remark: string): Promise<unknown> {
  const query = new URLSearchParams({ helpful: String(helpful), ...(remark && { remark }) })
  return httpPost(`/client/help/articles/${encodeURIComponent(id)}/feedback?${query}`, {})
}
