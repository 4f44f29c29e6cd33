import { resolveApiUrl } from '@/core/assets'

const PICTURE = /^(?:https?:\/\/|\/)|\.(?:png|jpe?g|gif|webp|svg|bmp|ico)(?:\?.*)?$/i

/** What stands for a subject of the help: a picture, else its own characters, else the first one of its name. */
export function categoryIcon({ icon, name }: { icon: string; name: string }): { picture: string; mark: string } {
  if (!PICTURE.test(icon)) return { picture: '', mark: icon || ([...name][0] ?? '?') }
  return { picture: /^https?:\/\//i.test(icon) ? icon : resolveApiUrl(icon), mark: '' }
}
