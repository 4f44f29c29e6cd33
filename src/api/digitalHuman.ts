import { answerMessage, dataOf, fieldsOf, numberOf, textOf, type Fields, type SuccessRule } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

const DONE: SuccessRule = { zero: true }

/** An avatar with a voice that speaks for its user; each account has at most one. */
export interface DigitalHuman {
  /** Given by the server; empty before the first save. */
  id: string
  originImageUrl: string
  /** The photo in a style, or the photo itself. */
  generatedImageUrl: string
  avatarStyle: string
  voiceCode: string
  /** How it talks. */
  speekType: string
  name: string
  title: string
  company: string
  /** It can be met. */
  isReady: boolean
}

export const digitalHumanOf = (record: Fields = {}): DigitalHuman => ({
  id: textOf(record.id),
  originImageUrl: textOf(record.originImageUrl),
  generatedImageUrl: textOf(record.generatedImageUrl, record.originImageUrl),
  avatarStyle: textOf(record.avatarStyle),
  voiceCode: textOf(record.voiceCode),
  speekType: textOf(record.speekType),
  name: textOf(record.name),
  title: textOf(record.title),
  company: textOf(record.company),
  isReady: numberOf(record.pipelineStatus) === 5,
})

/** Undefined for an account that has none yet. Silent, as whoever asks says what is missing. */
export async function getDigitalHuman(clientAccountId = ''): Promise<DigitalHuman | undefined> {
  try {
    const query = clientAccountId ? { clientAccountId } : {}
    return digitalHumanOf(dataOf(await httpGet('/client/digitalhuman/detaildig', query, { silent: true, accept: DONE })))
  } catch (failure) {
    const { code, statusCode } = fieldsOf(failure)
    if (Number(code ?? statusCode) === 500 && /记录不存在|无权限/.test(answerMessage(failure))) return undefined
    throw failure
  }
}

/** Creates the record where it has no id. What the digital human knows is no part of it, so that no older text replaces that. */
export async function saveDigitalHuman(human: DigitalHuman): Promise<void> {
  const { id, originImageUrl, generatedImageUrl, avatarStyle, voiceCode, speekType } = human
  const body = { originImageUrl, generatedImageUrl, avatarStyle, voiceCode, speekType, id: id || undefined }
  await httpPost('/client/digitalhuman/updatedig', body, { silent: true, accept: DONE })
}

/** Paints a photo in a style; empty when the server made no picture of it. */
export async function generateDigitalHumanAvatar(style: string, photo: string): Promise<string> {
  const body = { prompt: style, imageUrl: photo }
  const answer = await httpPost('/client/digitalhuman/imagetext-to-image', body, { silent: true, accept: DONE })
  // The address comes in place of a message; a real message is none.
  return [fieldsOf(answer).msg, dataOf(answer).msg].map(value => textOf(value)).find(text => /^(https?:|\/)/.test(text)) ?? ''
}

interface DigitalHumanShareInfo {
  invitationCode: string
  invitationUrl: string
  nickName: string
  picUrl: string
}

export async function getDigitalHumanShareInfo(): Promise<DigitalHumanShareInfo> {
  const data = dataOf(await httpGet('/client/digitalhuman/share', undefined, { silent: true, accept: DONE }))
  return {
    invitationCode: textOf(data.invitationCode),
    invitationUrl: textOf(data.invitationUrl),
    nickName: textOf(data.nickName),
    picUrl: textOf(data.picUrl),
  }
}
