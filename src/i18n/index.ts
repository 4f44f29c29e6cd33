import { readonly, shallowRef } from 'vue'
import KitLocale from 'vant/es/locale/index.mjs'
import { deviceLanguages, setSpokenLanguage } from '@/platform/device'
import { storage } from '@/platform/storage'
import { LOCALE_STORAGE_KEY, normalizeLocale, type Locale } from './locales'
import { simplifiedTexts } from './zh-CN'

export * from './locales'

export type Catalogue = Readonly<Record<string, string>>

const locale = shallowRef<Locale>('zh-CN')
const catalogue = shallowRef<Catalogue>(simplifiedTexts)
const isComplete = shallowRef(true)

export const currentLocale = readonly(locale)
export const isEnglish = (): boolean => locale.value === 'en-US'
/** Until then, a text that the start does not bring would stand in Simplified Chinese. */
export const hasAllTexts = (): boolean => isComplete.value

/**
 * The text to show for one written in Simplified Chinese, in the current locale; the source text where the catalogue has
 * none. `{name}` is filled from `values`. In templates it is `$t`.
 */
export function translateText(key: string, values: Record<string, string | number> = {}): string {
  const text = Object.hasOwn(catalogue.value, key) ? catalogue.value[key]! : key
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  )
}

const catalogues = {
  'zh-CN': async () => ({ texts: simplifiedTexts, kitTexts: undefined }),
  'zh-TW': () => import('./zh-TW'),
  'en-US': () => import('./en-US'),
}

const startTexts = {
  'zh-CN': async () => ({ default: simplifiedTexts }),
  'zh-TW': () => import('virtual:start-texts/zh-TW'),
  'en-US': () => import('virtual:start-texts/en-US'),
}

function speak(next: Locale): void {
  locale.value = next
  setSpokenLanguage(next)
}

/** All texts of the current language; the start brings only its own. */
export async function loadTexts(next = locale.value): Promise<void> {
  const { texts, kitTexts } = await catalogues[next]()
  if (catalogue.value === texts) return
  catalogue.value = texts
  isComplete.value = true
  speak(next)
  KitLocale.use(next, kitTexts)
}

export async function setLocale(next: Locale): Promise<void> {
  await loadTexts(next)
  storage.set(LOCALE_STORAGE_KEY, next)
}

/** The stored choice, else the phone's language, else Simplified Chinese. */
export async function startLocale(): Promise<void> {
  speak([storage.get(LOCALE_STORAGE_KEY), ...deviceLanguages()].map(normalizeLocale).find(Boolean) ?? 'zh-CN')
  isComplete.value = locale.value === 'zh-CN'
  catalogue.value = await startTexts[locale.value]().then(
    ({ default: texts }) => texts,
    () => simplifiedTexts,
  )
}
