import { shallowReactive } from 'vue'
import { apiBaseUrl } from '@/core/config'
import { translateText } from '@/i18n'
import { builtInAddress, webAddressOf } from '@/platform/webPage'

/** Pictures from elsewhere that the user has asked to see. */
const wanted = shallowReactive(new Set<string>())
const own = builtInAddress(apiBaseUrl).origin

export const showPicture = (address: string): void => void wanted.add(address)

/**
 * What to write in place of a picture until the user wants to see it; undefined for one that may be fetched unasked. Whoever
 * makes the AI write an address could learn by it what was said before.
 */
export function pictureOffer(address: string): string | undefined {
  const url = webAddressOf(address)
  if (url?.origin === own || wanted.has(address)) return undefined
  return translateText('显示来自 {host} 的图片', { host: url?.host ?? address })
}
