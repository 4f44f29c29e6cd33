export type Locale = 'zh-CN' | 'zh-TW' | 'en-US'

export const SUPPORTED_LOCALES: readonly Locale[] = ['zh-CN', 'zh-TW', 'en-US']
export const LOCALE_STORAGE_KEY = 'QZ_LOCALE'

/** Any language tag as one of the app's locales; null when it names none of its languages. */
export function normalizeLocale(tag: unknown): Locale | null {
  const name = String(tag ?? '')
    .trim()
    .replaceAll('_', '-')
    .toLowerCase()
  if (name === 'en' || name.startsWith('en-')) return 'en-US'
  if (name.startsWith('zh-tw') || name.includes('hant')) return 'zh-TW'
  if (name === 'zh' || name.startsWith('zh-')) return 'zh-CN'
  return null
}
