import { translateText } from '@/i18n'
import { isIosDevice, openInSystem } from '@/platform/device'
import { confirm } from '@/platform/feedback'
import { whenFree } from '@/platform/free'
import { fieldsOf, textOf } from './answer'
import { APP_VERSION } from './config'
import { httpGet } from './request'

let isChecking = false
let optionalOffered = false

/** "2.2.1" is 221 to the server. */
export function versionNumber(name: string): number {
  const [major = 1, minor = 0, patch = 0] = name.split('.').map(part => parseInt(part, 10))
  const number = 100 * major + 10 * minor + patch
  return Number.isNaN(number) ? 10 : number
}

/** The first of `code`, `status` and `success` that says anything decides. */
const counts = ({ code, status, success }: ReturnType<typeof fieldsOf>): boolean =>
  code ? code === 200 : status ? status === 200 : success === true

/**
 * Asks whether a newer version exists. An optional one is offered once per run of the app, a needed one at every check.
 * Never rejects.
 */
export async function checkAppUpdate(): Promise<void> {
  if (isChecking) return
  isChecking = true
  try {
    const answer = fieldsOf(
      await httpGet('/client/login/isupdate', { type: isIosDevice() ? 1 : 0, ver: versionNumber(APP_VERSION) }),
    )
    const kind = textOf(answer.isupdate)
    const url = textOf(answer.url)
    if (!counts(answer) || !url) return
    const needed = kind === '2'
    if (!needed && (kind !== '1' || optionalOffered)) return

    await whenFree()
    const accepted = await confirm({
      title: '发现新版本啦',
      text: translateText(
        needed ? '您好,当前版本较低,部分功能无法正常使用,请更新至最新版本,感谢您的理解!' : '检测到有新版本可用,是否前往下载更新?',
      ),
      confirmText: needed ? '立即升级' : '去更新',
      cancelText: needed ? false : undefined,
    })
    optionalOffered ||= !needed && accepted !== undefined
    if (accepted) openInSystem(url)
  } catch {
    // The next check asks again.
  } finally {
    isChecking = false
  }
}
