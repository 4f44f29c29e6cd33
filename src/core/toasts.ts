import { copyText } from '@/platform/device'
import { setToastFilter, showToast, type ToastOptions } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { answerMessage } from './answer'
import { AskerGone } from './asker'

/** Shows the server's word of an answer or failure, else the fallback. */
export const showResultToast = (source: unknown, fallback = '操作成功', kind: ToastOptions['kind'] = 'none'): void =>
  showToast({ text: answerMessage(source, fallback), kind })

export const toastError = (source?: unknown, fallback = '操作失败，请重试'): void => {
  if (!(source instanceof AskerGone)) showResultToast(source, fallback)
}
export const toastSuccess = (source?: unknown, fallback = '操作成功'): void => showResultToast(source, fallback, 'success')

/** Puts a text where the user can paste it, and says how that went. */
export async function copyForUser(text: string, copied = '已复制到剪贴板'): Promise<void> {
  showToast((await copyText(text)) ? { text: copied, kind: 'success' } : '复制失败')
}

/** The same work, with a word to the user whenever it fails. */
export const tellingFailure =
  <Args extends unknown[], T>(work: (...args: Args) => Promise<T>, fallback: string) =>
  async (...args: Args): Promise<T> => {
    try {
      return await work(...args)
    } catch (error) {
      toastError(error, fallback)
      throw error
    }
  }

const NETWORK_STATUS_TOAST_TITLES = ['网络已连接', '网络连接中', '网络已断开']

/** On unless the stored switch says false or 0. */
function suppressesNetworkToasts(): boolean {
  const value = storage.get('QZ_SUPPRESS_NETWORK_STATUS_TOAST')
  if (value === undefined || value === '') return true
  return typeof value === 'string' ? !['0', 'false'].includes(value.trim().toLowerCase()) : !!value
}

/** Keeps the platform's own words about the network from the user. The switch is read at every toast. */
export function installToastGuard(): void {
  setToastFilter(text => NETWORK_STATUS_TOAST_TITLES.includes(text.trim()) && suppressesNetworkToasts())
}
