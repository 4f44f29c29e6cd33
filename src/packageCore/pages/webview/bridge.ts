import { answerMessage, fieldsOf, firstOf, textOf, type Fields } from '@/core/answer'
import { webPageUploadUrl } from '@/core/config'
import { whileLoading } from '@/core/waiting'
import { offerBrowser } from '@/features/files/download'
import { translateText } from '@/i18n'
import { isIosDevice } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { downloadFile, keepFile, openInSystemViewer, pickFiles, readLocalFile, type LocalFile } from '@/platform/files'
import { sendHttp } from '@/platform/http'
import { readBlobScript, webAddressOf } from '@/platform/webPage'

type BridgeAnswer =
  | { type: 'uploadSuccess'; fileName: string; response: unknown; url?: unknown; fileId?: unknown }
  | { type: 'uploadError'; message: string; fileName?: string }
  | { type: 'fileSelectCanceled' }

const DOWNLOAD_PATIENCE_MS = 300_000

async function upload(file: LocalFile, address: string): Promise<BridgeAnswer> {
  const fileName = file.name
  const content = await readLocalFile(file.path)
  if (!content) return { type: 'uploadError', message: translateText('无法获取文件路径') }
  const form = new FormData()
  form.append('file', content, fileName)
  try {
    const answer = await whileLoading(
      signal => sendHttp({ url: address, method: 'POST', data: form, timeout: 0, signal }),
      translateText('上传中...'),
    )
    if (!answer) return { type: 'uploadError', message: translateText('上传失败'), fileName }
    const { statusCode, data: response } = answer
    if (statusCode < 200 || statusCode > 299)
      return { type: 'uploadError', message: answerMessage(response, translateText('上传失败')), fileName }
    if (typeof response === 'string') return { type: 'uploadSuccess', fileName, response }
    const top = fieldsOf(response)
    const data = fieldsOf(top.data)
    const url = firstOf(top.url, data.url, top.fileUrl)
    return { type: 'uploadSuccess', url, fileId: firstOf(top.id, data.id, top.fileId), fileName, response }
  } catch (error) {
    return { type: 'uploadError', message: textOf(fieldsOf(error).errMsg) || translateText('上传失败'), fileName }
  }
}

async function chooseAndUpload({ uploadUrl }: Fields): Promise<BridgeAnswer> {
  const picked = await pickFiles().catch(() => undefined)
  if (!picked) return { type: 'uploadError', message: translateText('调起文件选择失败') }
  // Web pages rely on the difference between the phones.
  if (picked === 'cancelled')
    return isIosDevice() ? { type: 'uploadError', message: translateText('选择文件失败') } : { type: 'fileSelectCanceled' }
  return upload(picked[0]!, textOf(uploadUrl) || webPageUploadUrl)
}

async function saveAndOpen(path: string, fileName: string): Promise<void> {
  try {
    if ((await openInSystemViewer(path, fileName)) === 'saved') showToast('文件已下载到手机')
  } catch {
    showToast('保存失败')
  }
}

type RunInPage = ((script: string) => void) | undefined

let endReading = () => {}

/** The page sends what it has read as a message of its own, which ends the wait. */
const readBlob = (run: NonNullable<RunInPage>, address: string, fileName: string): Promise<void> =>
  whileLoading(async () => {
    run(readBlobScript(address, fileName))
    await new Promise<void>(resolve => (endReading = resolve))
  }, translateText('准备下载...'))

async function download({ url, fileName }: Fields, run: RunInPage): Promise<void> {
  const address = textOf(url)
  if (!address) return
  if (/^blob:/i.test(address)) return run ? readBlob(run, address, textOf(fileName)) : showToast('无法获取WebView实例')
  if (!webAddressOf(address)) return showToast('不支持的下载地址')
  try {
    const answer = await whileLoading(async (signal, say) => {
      const timer = setTimeout(() => {
        say('')
        showToast({ text: '下载超时，请检查网络', duration: 3000 })
      }, DOWNLOAD_PATIENCE_MS)
      return downloadFile(address, signal).finally(() => clearTimeout(timer))
    }, translateText('下载中...'))
    if (answer?.path) await saveAndOpen(answer.path, textOf(fileName))
    else if (answer) showToast(translateText('下载失败，状态码: {status}', { status: answer.statusCode }))
  } catch (error) {
    if (offerBrowser(error)) return
    const reason = textOf(fieldsOf(error).errMsg) || translateText('未知错误')
    showToast({ text: translateText('下载失败: {reason}', { reason }), duration: 3000 })
  }
}

async function saveData({ dataUrl, fileName }: Fields): Promise<void> {
  endReading()
  const [head = '', body] = textOf(dataUrl).split(',', 2)
  if (!head.startsWith('data:')) return showToast('下载数据异常')
  if (!body) return showToast('下载数据为空')
  try {
    const content = new Blob([Uint8Array.from(atob(body), letter => letter.charCodeAt(0))])
    await saveAndOpen(keepFile(content, textOf(fileName)).path, textOf(fileName))
  } catch {
    showToast('保存失败')
  }
}

const requests: Record<string, (message: Fields, run: RunInPage) => Promise<BridgeAnswer | void>> = {
  chooseImage: chooseAndUpload,
  download,
  downloadFileData: saveData,
  downloadFileDataError: async ({ message }) => {
    endReading()
    showToast(textOf(message) || translateText('下载失败'))
  },
}

/** Does what a web page asks of the app; the answer, if any, is for that page. */
export async function answerWebPage(message: unknown, run?: RunInPage): Promise<BridgeAnswer | void> {
  const fields = fieldsOf(Array.isArray(message) ? message[0] : message)
  const type = textOf(fields.type)
  if (Object.hasOwn(requests, type)) return requests[type]!(fields, run)
}
