import { Download } from 'lucide-static'
import { deliverFile } from '@/features/files/deliverFile'
import type { MessageAction } from '@/features/messageActions/actions'
import { translateText } from '@/i18n'
import type { AlbumMedia } from '@/platform/files'
import type { Message } from './types'

/** Puts the pictures and films of an answer into the phone's album. */
export function saveMedia({ parts }: Message): MessageAction[] {
  const images = parts.flatMap(part => (part.kind === 'pictures' ? part.images : []))
  const films = parts.flatMap(part => (part.kind === 'video' ? part.url : []))
  const save = (text: string, addresses: string[], kind: AlbumMedia): MessageAction => ({
    text,
    icon: Download,
    below: 'icon',
    async run() {
      for (const address of addresses) await deliverFile(address, '', kind)
    },
  })
  return [
    ...(images.length ? [save(translateText('下载图片'), images, 'image')] : []),
    ...(films.length ? [save(translateText('下载视频'), films, 'video')] : []),
  ]
}
