import { dataOf, fieldsOf, firstOf, isRecord, listOf, rowsOf, type Fields } from '@/core/answer'
import { ownImUserId } from '@/core/ownIds'
import { httpPost } from '@/core/request'
import { session } from '@/core/session'
import { getFromIm } from './requests'

const postToIm = (path: string, body?: object): Promise<unknown> => httpPost(`/client/im/${path}`, body, { silent: true })

/** The people with whom the user talked lately, as the server keeps them. */
export async function getRecentContactList(): Promise<Fields[]> {
  const answer = await getFromIm('recentcontactList', { id: ownImUserId() })
  const list = rowsOf(answer)
  return list.length || !isRecord(fieldsOf(answer).data) ? list : [dataOf(answer)]
}

/** The people with whom the user talks about jobs. */
export const getHiresTaikListByUserId = async (): Promise<Fields[]> =>
  rowsOf(await getFromIm('hiresTaikList', { userId: ownImUserId() }))

/** Nothing calls this yet. */
export const getStatus = async (userId: string): Promise<boolean> =>
  !!dataOf(await getFromIm(`queryOnlineStatus/${encodeURIComponent(userId)}`)).isOnline

/** What two people said on a day, for the server's record. */
export const postImRecordMsg = (record: { userId: string; toUserId: string; msg: object[]; time: string }): Promise<unknown> =>
  postToIm('record/msg', { ...record, msg: JSON.stringify(record.msg) })

interface ChatRelation {
  userId: string
  targetUserId: string
  relationType: number
}

/** Keeps how two people who are no friends met. */
export const addImUserRelation = (relation: ChatRelation): Promise<unknown> => postToIm('userRelation/add', relation)

/** Whether the server knows that they met so. */
export async function getUserRelation(relation: ChatRelation): Promise<boolean> {
  const answer = await postToIm('userRelation/check', relation)
  const { data, result } = fieldsOf(answer)
  const body = firstOf(data, result, answer)
  if (!isRecord(body)) return body === true || listOf(body).length > 0
  const told = ['isAdded', 'added', 'exist', 'exists', 'hasRelation', 'status']
    .map(name => body[name])
    .find(value => value != null)
  return told === true || Number(told) === 1 || listOf(body).length > 0
}

/** The credentials with which the account signs in to the chat service. */
export const getImvoByUserId = async (userId: string = session.clientId): Promise<Fields> =>
  dataOf(await getFromIm('getImvoByUserId', { userId }))

/** Lets the chat service know of somebody who has an account here. */
export const importImAccount = (username: string): Promise<unknown> =>
  postToIm(`accountimportbyimid?username=${encodeURIComponent(username)}`)

/** What went wrong between the phone and the chat service. */
export const reportImError = (report: { id: string; type: string; log: string }): Promise<unknown> => postToIm('imlog', report)

/** Nothing calls these three yet. */
export const deleteC2CMessage = (data: object): Promise<unknown> => postToIm('deletec2cmsgramble', data)
export const silentPromptMessage = (userId: string): Promise<unknown> => getFromIm('silentprompt/message/send', { userId })

export const pushMsg = (push: { title: string; content: string; accountId: string }): Promise<unknown> =>
  httpPost('/unipush/pushToSingleByIm', push, { silent: true })
