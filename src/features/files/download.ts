import { whileLoading } from '@/core/waiting'
import { openInSystem } from '@/platform/device'
import { confirm } from '@/platform/feedback'
import { downloadFile, ForeignFileError, isLocalFile, readLocalFile } from '@/platform/files'
import { pause } from '@/platform/pause'

/** Where the browser alone can show the file that failed, it offers to. False for every other failure. */
export function offerBrowser(error: unknown): boolean {
  if (!(error instanceof ForeignFileError)) return false
  void confirm({
    text: '此文件只能在浏览器中查看',
    confirmText: '在浏览器中打开',
  }).then(accepted => accepted && openInSystem(error.address))
  return true
}

/** The path of the downloaded copy. */
export async function downloadToTemp(address: string, signal?: AbortSignal): Promise<string> {
  const { path } = await downloadFile(address, signal)
  if (!path) throw new Error('加载失败')
  return path
}

/** Why a downloaded file is no PDF yet; empty when it is one. */
export async function validatePdfFile(path: string): Promise<string> {
  const file = await readLocalFile(path)
  if (!file) return '无法读取文件'
  if (!file.size) return '文件为空或仍在生成中'
  return (await file.slice(0, 5).text()) === '%PDF-' ? '' : '不是有效的 PDF 文件'
}

const PDF_ATTEMPTS = 40
const PDF_INTERVAL_MS = 1500

/** Fetches a PDF that the server may still be writing unless it `isFinished`; answers undefined when the user has left the page. */
export const downloadPdfWhenReady = (address: string, isFinished = false): Promise<string | undefined> =>
  whileLoading(async (signal, say) => {
    let problem = isFinished ? '加载失败' : '文档尚未就绪，请稍后再试'
    const attempts = isFinished || isLocalFile(address) ? 1 : PDF_ATTEMPTS
    for (let attempt = 1; attempt <= attempts && !signal.aborted; attempt++) {
      if (attempt > 1) await pause(PDF_INTERVAL_MS)
      if (attempt === 3) say('文档生成中，请稍候...')
      const path = await downloadToTemp(address, signal).catch((error: unknown) => {
        if (error instanceof ForeignFileError) throw error
        return ''
      })
      if (path) problem = await validatePdfFile(path)
      if (!problem) return path
    }
    throw new Error(problem)
  })
