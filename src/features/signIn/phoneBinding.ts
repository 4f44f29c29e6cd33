import { onScopeDispose } from 'vue'
import type { OutsideProvider } from '@/api/account'
import { dataOf, fieldsOf, textOf } from '@/core/answer'
import { openPage, pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'

/** Whether the server wants a phone behind the WeChat or Apple account first. */
export const needsPhone = (answer: unknown): boolean =>
  [fieldsOf(answer), dataOf(answer)].some(({ needBindPhone }) => needBindPhone === true)

/**
 * Stands for the WeChat or Apple account that was just allowed on this phone. No address ever carries it: whoever binds a
 * stranger's lets them sign in as the user.
 */
const TOKEN_KEY = 'phoneBindToken'

export const isBindingPhone = (): boolean => !!storage.get(TOKEN_KEY)

/** For the page that is opened with it, also when the phone drops the app while they read the code, and for no later one. */
export function useBindToken(): string {
  onScopeDispose(() => storage.remove(TOKEN_KEY))
  return textOf(storage.get(TOKEN_KEY))
}

/** Opens the page where the user gives that phone; undefined when the answer lacks the server's word for it. */
export function phoneBinding(
  answer: unknown,
  source: 'login' | 'account',
  provider: OutsideProvider,
): (() => boolean) | undefined {
  const [top, data] = [fieldsOf(answer), dataOf(answer)]
  const given = textOf(top.bindToken, data.bindToken)
  if (!given) return undefined
  return () => {
    storage.set(TOKEN_KEY, given)
    return openPage(
      pageUrl('packageAuth/bindWechat/bindWechat', {
        source,
        provider: provider === 'apple' ? provider : undefined,
        expireMinutes: textOf(top.expireMinutes, data.expireMinutes) || undefined,
      }),
    )
  }
}
