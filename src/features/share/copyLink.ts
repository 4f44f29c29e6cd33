import { runAction, type Words } from '@/core/runAction'
import { copyText } from '@/platform/device'
import { confirm, showToast } from '@/platform/feedback'

/**
 * Copies a link for somebody else, and says so with the word `copied`. Where the phone refuses that, the user is shown the link, with a
 * button to copy it.
 */
export async function copyLink(link: string, copied: string, copying = copyText(link)): Promise<void> {
  let isCopied = await copying
  while (!isCopied) {
    if (!(await confirm({ title: '复制失败', text: link, confirmText: '复制', cancelText: '关闭' }))) return
    isCopied = await copyText(link)
  }
  showToast({ text: copied, kind: 'success' })
}

/** The same for a link that has yet to be made. Answers it: undefined when there is none; the user has been told why. */
export async function copyNewLink(
  make: (stopped: AbortSignal) => Promise<string>,
  { copied, ...words }: Words & { copied: string },
): Promise<string | undefined> {
  let link = ''
  const making = runAction(async stopped => (link = await make(stopped)), words)
  // Phones only let a press copy: it begins before the link is there.
  const copying = copyText(making.then(isMade => (isMade ? link : '')))
  if (!(await making)) return undefined
  if (link) await copyLink(link, copied, copying)
  return link
}
