import { accepted, dataOf, isRecord, splitTexts, textOf, type Fields } from '@/core/answer'
import { httpPost } from '@/core/request'
import { translateText } from '@/i18n'

/** The service that lets agents argue until an answer stands. Whoever calls it tells the user of a refusal. */
async function bridgePost(path: string, data: object = {}): Promise<Fields> {
  const answer = await httpPost(`/bridge/debate/${path}`, data, { silent: true })
  if (!isRecord(answer)) throw new Error(translateText('bridge 返回格式异常'))
  return dataOf(accepted(answer))
}

const MAX_ROUNDS = 5

/** `planning` names the first steps. */
export async function createDeepDebate(clientId: string, memoryId: string, question: string) {
  const conversationHistory = [{ role: 'USER', content: question }]
  const { taskId, planning } = await bridgePost('create', {
    clientId,
    memoryId,
    conversationHistory,
    toDoc: false,
    maxRounds: MAX_ROUNDS,
  })
  return { taskId: textOf(taskId), planning: splitTexts(planning) }
}

export const cancelDeepDebate = (taskId: string): Promise<Fields> => bridgePost(`${encodeURIComponent(taskId)}/cancel`)
