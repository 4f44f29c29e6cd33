import { answerMessage } from '@/core/answer'
import { confirm } from '@/platform/feedback'
import { openPage } from '@/platform/pages'

const openRealName = () => openPage('/packageSettings/my/Account/RealNameAuth?from=account')

/**
 * The server takes proof only of people whose name it knows. Offers the others the way to give it; true when this was why it
 * refused.
 */
export function askForRealName(refusal: unknown, open: () => unknown = openRealName): boolean {
  if (!/实名/.test(answerMessage(refusal))) return false
  void confirm({
    title: '提示',
    text: '身份认证需要您先进行实名认证',
    cancelText: '暂不认证',
    confirmText: '去认证',
  }).then(goes => goes && open())
  return true
}
