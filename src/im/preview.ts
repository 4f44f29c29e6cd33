import { fieldsOf, firstOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { translateText } from '@/i18n'

/** Previews by the message's type, as the chat service, the server's older records or the app name it. */
const LABELS: Readonly<Record<string, string>> = {
  TIMTextElem: '[文本消息]',
  TIMImageElem: '[图片]',
  TIMSoundElem: '[语音]',
  TIMVideoElem: '[视频]',
  TIMVideoFileElem: '[视频]',
  TIMFileElem: '[文件]',
  TIMCustomElem: '[自定义消息]',
  TIMLocationElem: '[位置]',
  TIMFaceElem: '[表情]',
  TIMGroupTipElem: '[群提示]',
  TIMGroupSystemNoticeElem: '[群系统通知]',
  text: '[文本消息]',
  image: '[图片]',
  audio: '[语音]',
  video: '[视频]',
  file: '[文件]',
  custom: '[自定义消息]',
}

interface PreviewWords {
  /** Stands for a text without words. */
  empty?: string
  /** Stands for a kind that the app doesn't know. */
  unknown?: string
}

/** The parts of a message, whether it comes from the chat service or, under other names, from the server's records. */
function partsOf(message: Fields): { type: string; content: Fields }[] {
  const parts = message.MsgType ? [message] : rowsOf(message.MsgBody)
  return (parts.length ? parts : [message]).map(part => ({
    type: textOf(part.MsgType, part.type),
    content: fieldsOf(firstOf(part.MsgContent, part.payload)),
  }))
}

/** Cards and calls say what they are in brackets. */
export const translateDescription = (description: string): string =>
  description.replace(/^\[.+?\]/, label => translateText(label))

/** A line that tells what a message holds. */
export function messagePreview(source: unknown, { empty = '[文本消息]', unknown = '[消息]' }: PreviewWords = {}): string {
  const message = fieldsOf(source)
  const parts = partsOf(message)
  const words = textOf(...parts.flatMap(({ content }) => [content.Text, content.text]), message.text, message.content)
  if (words) return words
  const description = textOf(...parts.map(({ content }) => content.description))
  if (description) return translateDescription(description)
  const known = parts.find(({ type }) => Object.hasOwn(LABELS, type))
  return translateText(!known ? unknown : LABELS[known.type] === LABELS.text ? empty : LABELS[known.type]!)
}
