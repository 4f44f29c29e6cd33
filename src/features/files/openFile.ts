import { resolveAssetUrl } from '@/core/assets'
import { conversionViewerUrl, officeViewerUrl } from '@/core/config'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import { translateText } from '@/i18n'
import { deviceInfo } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { isLocalFile, openInSystemViewer, showImages } from '@/platform/files'
import { appHost } from '@/platform/native/shell'
import { openPage, pageUrl } from '@/platform/pages'
import { downloadPdfWhenReady, downloadToTemp, offerBrowser } from './download'
import { fileTypeOf, fullFileName, type FileType, type OfficeViewer } from './fileTypes'
import { handOverFile } from './previewData'

type Road = 'pictures' | 'video' | 'pdfPage' | 'pdfInSystem' | 'viewer' | 'onlineViewer' | 'system'

/** How each kind of file opens on Android, on iOS and on HarmonyOS; all others open in the system. A browser has no such viewers: there the app draws what it can, as on Android. */
const ROADS: Record<'file' | 'attachment', Partial<Record<FileType['kind'], [android: Road, ios: Road, harmony: Road]>>> = {
  file: {
    image: ['pictures', 'pictures', 'pictures'],
    video: ['video', 'video', 'video'],
    pdf: ['pdfPage', 'pdfInSystem', 'system'],
    office: ['viewer', 'onlineViewer', 'system'],
    text: ['viewer', 'system', 'system'],
  },
  attachment: {
    image: ['pictures', 'pictures', 'pictures'],
    video: ['video', 'video', 'video'],
    office: ['viewer', 'system', 'system'],
    macro: ['viewer', 'system', 'system'],
    text: ['viewer', 'system', 'system'],
  },
}

const PLATFORMS = ['android', 'ios', 'harmony']

interface PreviewOptions {
  /** The file is a PDF, whatever its name says. */
  forcePdf?: boolean
  /** Nobody is still writing it: when it cannot be had now, it never can. */
  isFinished?: boolean
}

const roads: Record<Road, (url: string, name: string, isFinished?: boolean) => unknown> = {
  pictures: url => showImages([url]),
  video: (url, name) =>
    openPage(pageUrl('packageCore/pages/videoPreview/videoPreview', { url, title: name || translateText('视频预览') })),
  pdfPage: openPdf,
  pdfInSystem: openPdfInSystem,
  viewer: openOfficePreview,
  onlineViewer: (url, name) => openOnline(officeViewerUrl, url, name),
  system: downloadAndOpenDocument,
}

/** Where the file can be loaded from; without any, the user is told. */
function addressOf(value: string): string {
  const url = resolveAssetUrl(value)
  if (!url) showToast('无法预览')
  return url
}

function open(entry: keyof typeof ROADS, address: string, name: string, { forcePdf, isFinished }: PreviewOptions = {}): void {
  const url = addressOf(address)
  if (!url) return
  const kind = forcePdf ? 'pdf' : fileTypeOf(url, name).kind
  const isOnPhone = appHost() === 'app'
  const road = isOnPhone ? ROADS[entry][kind]?.[Math.max(0, PLATFORMS.indexOf(deviceInfo().platform))] : ROADS.file[kind]?.[0]
  void roads[road ?? 'system'](url, name, isFinished)
}

/** Shows any file: of the server by its address or storage key, or of this phone. */
export const openFilePreview = (address: string, name = '', options?: PreviewOptions): void =>
  open('file', address, name, options)

/** The same for the card of an attachment, whose documents go to the phone's own viewer sooner. */
export const openAttachmentPreview = (address: string, name = '', options?: PreviewOptions): void =>
  open('attachment', address, name, options)

/** The query of the page that draws documents; it reads `storageKey` once, and the file at `fallbackSrc` when that is gone. */
interface DocPreviewRequest {
  mode: 'remote' | 'local-pdf-data' | 'local-pdf' | 'local-office'
  url?: string
  storageKey?: string
  fallbackSrc?: string
  src?: string
  viewer?: OfficeViewer
  name?: string
  title?: string
}

function openDocPreviewPage(request: DocPreviewRequest): void {
  const given = Object.entries(request).filter(([, value]) => value)
  openPage(pageUrl('packageCore/pages/docPreview/docPreview', Object.fromEntries(given)))
}

const titleOf = (name: string): string => name || translateText('文档预览')

async function openPdf(url: string, name: string, isFinished?: boolean): Promise<void> {
  try {
    const path = await downloadPdfWhenReady(url, isFinished)
    if (!path) return
    const storageKey = await handOverFile(path)
    openDocPreviewPage({
      ...(storageKey ? { mode: 'local-pdf-data', storageKey, fallbackSrc: path } : { mode: 'local-pdf', src: path }),
      name: fullFileName(url, name, '.pdf'),
      title: titleOf(name),
    })
  } catch (error) {
    tellPdfProblem(error)
  }
}

async function openPdfInSystem(url: string, name: string, isFinished?: boolean): Promise<void> {
  try {
    const path = await downloadPdfWhenReady(url, isFinished)
    if (path) await openInSystem(path, fullFileName(url, name, '.pdf'))
  } catch (error) {
    tellPdfProblem(error)
  }
}

function tellPdfProblem(error: unknown): void {
  if (!offerBrowser(error)) showToast({ text: (error as Error).message, duration: 2500 })
}

const tellProblem = (error: unknown): void => void (offerBrowser(error) || toastError(error, '加载失败'))

/** An office or text file on the app's own pages; what these cannot draw goes to the online viewer or to the phone. */
export async function openOfficePreview(address: string, name = ''): Promise<void> {
  const url = addressOf(address)
  if (!url) return
  const { viewer } = fileTypeOf(url, name)
  if (!viewer) return openOnline(conversionViewerUrl, url, name)
  try {
    const path = await whileLoading(signal => downloadToTemp(url, signal))
    if (!path) return
    const title = titleOf(name)
    if (viewer === 'txt') {
      openPage(pageUrl('packageCore/pages/textPreview/textPreview', { src: path, title }))
      return
    }
    const storageKey = await handOverFile(path)
    const source = storageKey ? { storageKey, fallbackSrc: path } : { src: path }
    openDocPreviewPage({ mode: 'local-office', viewer, ...source, name: fullFileName(url, name), title })
  } catch (error) {
    tellProblem(error)
  }
}

export const isOnlineViewer = (address: string): boolean =>
  [officeViewerUrl, conversionViewerUrl].some(viewer => viewer && address.startsWith(`${viewer}?`))

/** An online viewer fetches the file itself. What it cannot reach is left to the phone, as in builds without a viewer. */
async function openOnline(viewerUrl: string, url: string, name: string): Promise<void> {
  if (!viewerUrl || isLocalFile(url)) return downloadAndOpenDocument(url, name)
  openDocPreviewPage({ mode: 'remote', url: `${viewerUrl}?src=${encodeURIComponent(url)}`, title: titleOf(name) })
}

/** Downloads a file and hands it to the phone's own viewer. */
export async function downloadAndOpenDocument(address: string, name = ''): Promise<void> {
  const url = addressOf(address)
  if (!url) return
  try {
    const path = await whileLoading(signal => downloadToTemp(url, signal))
    if (path) await openInSystem(path, fullFileName(url, name))
  } catch (error) {
    tellProblem(error)
  }
}

async function openInSystem(path: string, name: string): Promise<void> {
  try {
    const how = await openInSystemViewer(path, name)
    if (how === 'saved') showToast('此文件不能在应用内查看，已下载到手机')
  } catch {
    showToast('打开失败')
  }
}
