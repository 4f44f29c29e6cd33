import { resolveAssetUrl } from '@/core/assets'
import { translateText } from '@/i18n'

const PICTURE = /^(?:https?:\/\/|\/)|\.(?:png|jpe?g|gif|webp|svg|bmp|ico)(?:\?.*)?$/i

/** What stands for a subject of the help: a picture, or in its place a mark: characters of its own, else the first of its name. */
export function categoryIcon({ icon, name }: { icon: string; name: string }): { picture: string; mark: string } {
  const initial = [...translateText(name)][0] ?? '?'
  if (!PICTURE.test(icon)) return { picture: '', mark: icon || initial }
  return { picture: resolveAssetUrl(icon), mark: initial }
}
