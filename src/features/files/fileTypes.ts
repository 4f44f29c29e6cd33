import { File, FileArchive, FileImage, FileMusic, FilePlay, FileSpreadsheet, FileText, Presentation } from 'lucide-static'
import { translateText } from '@/i18n'
import { fileNameFromUrl } from '@/platform/files'

/** The page that draws an office or text file on this phone. */
export type OfficeViewer = 'word' | 'excel' | 'pptx' | 'txt'

export interface FileType {
  /** Decides how a file opens, see `openFile.ts`. */
  kind: 'image' | 'video' | 'audio' | 'pdf' | 'office' | 'macro' | 'text' | 'other'
  icon: string
  /** The word on the file's badge; without one its extension. */
  label?: string
  viewer?: OfficeViewer
}

const TYPES: [extensions: string, type: FileType][] = [
  ['.jpg .jpeg .png .gif .webp .bmp .svg .ico .avif', { kind: 'image', icon: FileImage, label: '图片' }],
  ['.mp4 .webm .mov .avi .m4v .mkv', { kind: 'video', icon: FilePlay, label: '视频' }],
  ['.mp3 .wav .m4a .aac .ogg .flac', { kind: 'audio', icon: FileMusic }],
  ['.pdf', { kind: 'pdf', icon: FileText }],
  ['.doc', { kind: 'office', icon: FileText }],
  ['.docx', { kind: 'office', icon: FileText, label: 'DOC', viewer: 'word' }],
  ['.xls .xlsx', { kind: 'office', icon: FileSpreadsheet, viewer: 'excel' }],
  ['.ppt', { kind: 'office', icon: Presentation }],
  ['.pptx', { kind: 'office', icon: Presentation, label: 'PPT', viewer: 'pptx' }],
  ['.pptm', { kind: 'macro', icon: Presentation, viewer: 'pptx' }],
  ['.txt', { kind: 'text', icon: FileText, viewer: 'txt' }],
  ['.csv', { kind: 'other', icon: FileSpreadsheet }],
  ['.zip .rar', { kind: 'other', icon: FileArchive }],
]

const OTHER: FileType = { kind: 'other', icon: File }

const typeByExtension = new Map(TYPES.flatMap(([extensions, type]) => extensions.split(' ').map(one => [one, type] as const)))

const endingOf = (name: string): string => /\.[^./\\\s]+$/.exec(name)?.[0].toLowerCase() ?? ''

/** The extension, with its dot and in small letters, of the file that an address leads to, else of its name. */
export const getFileExtension = (address: string, name = ''): string => endingOf(fileNameFromUrl(address)) || endingOf(name)

export const fileTypeOf = (address: string, name?: string): FileType =>
  typeByExtension.get(getFileExtension(address, name)) ?? OTHER

/** Whether an address names a picture anywhere: picture servers put sizes and signatures behind the name. */
export const isImageUrl = (address: string): boolean => /\.(?:jpe?g|png|gif|webp|bmp|svg)/i.test(address)

/** Whether a text is the web address of a document. */
export const isOfficeDocumentLink = (text: string): boolean =>
  /^https?:\/\/.*\.(?:docx?|xlsx?|pptx?|pdf|txt|csv|rtf|md|wps|et|dps)(?:[?#]|$)/i.test(text)

/** Icon and badge word of a file, for chips and lists. `kind` and `label`: what the server calls such files, if it says. */
export function describeFileType(nameOrAddress: string, { kind = '', label = '' } = {}): { icon: string; typeLabel: string } {
  const endings = [getFileExtension(nameOrAddress, nameOrAddress), /^(?:image|img)$/.test(kind) ? '.jpg' : kind && `.${kind}`]
  const extension = endings.find(one => typeByExtension.has(one)) ?? endings.find(Boolean) ?? ''
  const type = typeByExtension.get(extension) ?? OTHER
  const ownLabel = type.label ?? (extension.slice(1).toUpperCase() || 'DOC')
  const isMedia = type.kind === 'image' || type.kind === 'video'
  return { icon: type.icon, typeLabel: translateText(isMedia ? ownLabel : label || ownLabel) }
}

/**
 * Somebody else's name for a file: without the path before it, and without the signs that turn a text round, so that no program
 * reads as a document. A slash between words is no path.
 */
const plainFileName = (name: string): string =>
  name.replace(/[\u202A-\u202E\u2066-\u2069]/g, '').replace(/^(?:[a-z]:|\.*)[/\\](?:.*[/\\])?/i, '')

/** The name under which other apps get a file. */
export function fullFileName(url: string, name: string, extension = getFileExtension(url, name)): string {
  const shown = plainFileName(name) || fileNameFromUrl(url) || 'document'
  return shown.toLowerCase().endsWith(extension) ? shown : shown + extension
}
