import { EMPLOYMENT_STATUS_LABELS, type ResumeFile } from '@/api/applications'
import { localDay } from '@/core/dates'
import { formatFileSize } from '@/features/files/fileSize'
import { translateText } from '@/i18n'
import { fileNameFromUrl } from '@/platform/files'

export const resumeFileName = ({ name, url }: ResumeFile): string => name || fileNameFromUrl(url) || '个人简历.pdf'

/** "PDF", "2 KB", "2026-12-30 上传" */
export function resumeFileFacts({ type, url, size, createTime }: ResumeFile, sentAt = ''): string[] {
  const kind = type || /\.(\w+)$/.exec(fileNameFromUrl(url))?.[1] || 'pdf'
  const day = localDay(sentAt, createTime)
  return [kind.toUpperCase(), size > 0 ? formatFileSize(size) : '', day && translateText('{day} 上传', { day })].filter(Boolean)
}

export const employmentStatusText = (code: string): string => (code ? (EMPLOYMENT_STATUS_LABELS[code] ?? code) : '未设置')
