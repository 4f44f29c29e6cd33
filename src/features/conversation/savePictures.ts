import { Download } from 'lucide-static'
import { deliverFile } from '@/features/files/deliverFile'
import type { MessageAction } from '@/features/messageActions/actions'
import { translateText } from '@/i18n'
import type { Message } from './types'

/** Puts the pictures of an answer into the phone's album. */
export function savePictures({ parts }: Message): MessageAction[] {
  const images = parts.flatMap(part => (part.kind === 'pictures' ? part.images : []))
  const save = async () => {
    for (const image of images) await deliverFile(image, '', 'image')
  }
  return images.length ? [{ text: translateText('下载图片'), icon: Download, run: save }] : []
}
