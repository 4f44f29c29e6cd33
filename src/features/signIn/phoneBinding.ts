import type { OutsideProvider } from '@/api/account'
import { dataOf, fieldsOf, textOf } from '@/core/answer'
import { pageUrl } from '@/platform/pages'

/** Whether the server wants a phone behind the WeChat or Apple account first. */
export const needsPhone = (answer: unknown): boolean =>
  [fieldsOf(answer), dataOf(answer)].some(({ needBindPhone }) => needBindPhone === true)

/** The page where the user gives that phone; undefined when the answer lacks the server's word for it. */
export function phoneBindingUrl(answer: unknown, source: 'login' | 'account', provider: OutsideProvider): string | undefined {
  const [top, data] = [fieldsOf(answer), dataOf(answer)]
  const bindToken = textOf(top.bindToken, data.bindToken)
  if (!bindToken) return undefined
  return pageUrl('packageAuth/bindWechat/bindWechat', {
    source,
    provider: provider === 'apple' ? provider : undefined,
    bindToken,
    expireMinutes: textOf(top.expireMinutes, data.expireMinutes) || undefined,
  })
}
