import { answerMessage, dataOf, fieldsOf, numberOf, rowsOf, textFields, textOf, timeOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** A company that may be the user's: their phone number is the one that it is registered with, or somebody has asked them in. */
export interface ClaimTask {
  claimTaskId: string
  companyName: string
  creditCode: string
  enterpriseEsId: string
  taskStatus: string
  taskSource: string
  latestShareMode: string
  latestApplyVerifyStatus: string
  latestApplyRejectReason: string
  /** Until when it can be certified, in milliseconds; 0 for as long as anybody likes. */
  expireAt: number
}

export const listClaimTasks = async (): Promise<ClaimTask[]> =>
  rowsOf(await httpGet('/client/enterprise/claim/popup/list', undefined, { silent: true })).map(task => ({
    claimTaskId: textOf(task.claimTaskId),
    companyName: textOf(task.companyName, task.enterpriseName, task.name),
    creditCode: textOf(task.creditCode, task.unifiedSocialCreditCode, task.organizationCode),
    enterpriseEsId: textOf(task.enterpriseEsId),
    taskStatus: textOf(task.taskStatus),
    taskSource: textOf(task.taskSource),
    latestShareMode: textOf(task.latestShareMode),
    latestApplyVerifyStatus: textOf(task.latestApplyVerifyStatus),
    latestApplyRejectReason: textOf(task.latestApplyRejectReason),
    expireAt: numberOf(task.expireAt),
  }))

const post = (path: string, body: object): Promise<unknown> =>
  httpPost(`/client/enterprise/${path}`, body, { silent: true, accept: { zero: true, absent: true } })
const linkIn = (answer: unknown): string => textOf(dataOf(answer).shareUrl, fieldsOf(answer).shareUrl)

/** The user certifies the company themselves. */
export const startSelfClaim = (claimTaskId: string) => post('claim/popup/start-self', { claimTaskId })
export const deferClaimPopup = (claimTaskId: string) => post('claim/popup/defer', { claimTaskId })
/** The user says that the company is not theirs. */
export const rejectClaimPopup = (claimTaskId: string) => post('claim/popup/reject', { claimTaskId })
/** A link for somebody who certifies the company in the user's place. */
export const shareClaimDelegate = async (claimTaskId: string): Promise<string> =>
  linkIn(await post('claim/popup/share-delegate', { claimTaskId }))

/** A link for somebody who goes on with the certification that the user has begun. */
export const shareClaimAssist = async (claimTaskId: string): Promise<string> => {
  const link = linkIn(await post('claim/popup/share-assist', { claimTaskId }))
  if (!link) throw { message: '生成邀请链接失败' }
  return link
}

/** The company behind such a link. */
interface ClaimShareInfo {
  enterpriseName: string
  unifiedSocialCreditCode: string
  /** Until when the link can be used, in milliseconds; 0 where the server does not say. */
  expireTime: number
}

export async function getClaimShareInfo(token: string): Promise<ClaimShareInfo> {
  const data = dataOf(await httpGet('/client/enterprise/claim/share/info', { token }))
  return { ...textFields(data, ['enterpriseName', 'unifiedSocialCreditCode']), expireTime: timeOf(data.expireTime) }
}

/** Puts the claim behind the link among the user's own. */
export const bindClaimShare = (token: string) => post('claim/share/bind', { token })

/** Claims a company that nobody has pointed the user to; answers the id of the claim. */
export const startClaimByEnterprise = async (enterpriseEsId: string): Promise<string> =>
  textOf(dataOf(await post('claim/start-by-enterprise', { enterpriseEsId })).claimTaskId)

const IS_SHARED = /* sent */ '当前状态无法分享代为填写'

/** A link for whoever leads the company; empty where the server has sent it by itself. */
export async function shareClaimByEnterprise(enterpriseEsId: string): Promise<string> {
  const answer = await post('claim/share-by-enterprise', { enterpriseEsId }).catch(refusal => {
    throw answerMessage(refusal).includes(IS_SHARED) ? { message: '该链接已经被分享' } : refusal
  })
  const link = linkIn(answer)
  if (!link && Number(fieldsOf(answer).data) !== 200) throw { message: '生成分享链接失败' }
  return link
}

/** Adds a review, photos or a contract to the record of a company. */
export const submitCompanyRecord = (kind: string, record: { enterpriseEsId: string }) =>
  post(`interaction/${kind}/submit`, record)
