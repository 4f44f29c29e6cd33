import { dataOf, fieldsOf, firstOf, numberOf, numericId, rowsOf, textOf, type Fields, type NumericId } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { localTime } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

/** What an account acts as: its person, or one of the companies that it belongs to. */
export interface AccountIdentity {
  identityId: string | number
  identityType: 'PERSON' | 'COMPANY'
  identityName: string
  mainTitle: string
  subTitle: string
  avatar: string
  /** 0 marks the identity in use. */
  currentSelected: number
  /** The membership that it holds; all texts are empty without one. */
  packageId: string
  memberName: string
  memberTime: string
  /** Until when its credit is verified. */
  creditVerificationTime: string
  /** "已认证" for a company that was verified; only then may the account speak for it. */
  verifyStatus: string
  /** The company's name; empty for a person. */
  enterpriseName: string
}

function identityOf(entry: Fields): AccountIdentity {
  return {
    identityId: entry.identityId as string | number,
    identityType: entry.identityType === 'COMPANY' ? 'COMPANY' : 'PERSON',
    identityName: textOf(entry.identityName),
    mainTitle: textOf(entry.mainTitle, entry.identityName),
    subTitle: textOf(entry.subTitle),
    avatar: textOf(entry.avatar),
    currentSelected: numberOf(entry.currentSelected, 1),
    packageId: textOf(entry.packageId),
    memberName: textOf(entry.memberName),
    memberTime: localTime(entry.memberTime),
    creditVerificationTime: textOf(entry.creditVerificationName) && localTime(entry.creditVerificationTime),
    verifyStatus: textOf(entry.verifyStatus, entry.certStatus, entry.authStatus),
    enterpriseName: textOf(entry.enterpriseName),
  }
}

/** The identities or identity items of an answer, wherever it lists them. */
function identityRows(answer: unknown): Fields[] {
  const [top, data] = [fieldsOf(answer), dataOf(answer)]
  return rowsOf(firstOf(top.itypelist, top.identityList, data.itypelist, data.identityList, answer))
}

/** Sign-in answers carry them too. */
export const normalizeForceIdentityList = (answer: unknown): AccountIdentity[] => identityRows(answer).map(identityOf)

export const getAccountIdentityList = async (): Promise<AccountIdentity[]> =>
  normalizeForceIdentityList(await httpGet('/client/account/identity/list'))

/** What the user acts as now: the entry that the server marks, else the first. */
export const identityInUse = (identities: readonly AccountIdentity[]): AccountIdentity | undefined =>
  identities.find(({ currentSelected }) => currentSelected === 0) ?? identities[0]

/** Silent: whoever switches tells the user how it went. */
export const switchAccountIdentity = ({
  identityType,
  identityId,
}: Pick<AccountIdentity, 'identityType' | 'identityId'>): Promise<unknown> =>
  httpPost('/client/account/identity/switch', { identityType, identityId }, { silent: true })

/** A role that the user has somewhere, each verified by itself. */
export interface IdentityItem {
  personIdentityItemId: NumericId
  organizationName: string
  identityName: string
  /** "已认证", "审核中", "已驳回", "未提交" or "未认证". */
  verifyStatus: string
  /** 0 shows it to others. */
  displayFlag: number
  /** The id of its title in the dictionary. */
  personIdentityDictId: NumericId
  id: string
  /** The company, where it is a role in one. */
  companyId: string
  /** What the user is there. */
  position: string
}

export const getMineIdentityItems = async (): Promise<IdentityItem[]> =>
  identityRows(await httpGet('/client/mine/identity/item/list')).map(item => ({
    personIdentityItemId: numericId(item.personIdentityItemId),
    organizationName: textOf(item.organizationName),
    identityName: textOf(item.identityName),
    verifyStatus: textOf(item.verifyStatus) || '未认证',
    displayFlag: numberOf(item.displayFlag, 1),
    personIdentityDictId: numericId(item.personIdentityDictId) || 0,
    id: textOf(item.id),
    companyId: textOf(item.companyId),
    position: textOf(item.position),
  }))

/** Shows an identity to others or no longer; without a `displayFlag` it changes to the other of the two, whichever that is. */
export const setIdentityItemDisplay = (change: { personIdentityItemId: NumericId; displayFlag?: 1 }): Promise<unknown> =>
  httpPost('/client/mine/identity/item/display/set', change, { silent: true, accept: true, timeout: 20_000 })

const guide = (path: string, body: object): Promise<unknown> =>
  httpPost(`/client/personal/guide/${path}`, body, { silent: true, accept: { zero: true, flags: true } })

/** Gives the user a new identity; answers its id. */
export async function selectGuideIdentity(choice: {
  personIdentityDictId: NumericId | null
  organizationName: string
}): Promise<NumericId> {
  const answer = await guide('identity/select', choice)
  const id = dataOf(answer).personIdentityItemId ?? fieldsOf(answer).personIdentityItemId
  if (!numberOf(id)) throw new Error('保存失败，未获取到身份信息ID')
  return numericId(id)
}

/** A picture that proves an identity, or a link to what others have written. */
export interface IdentityProof {
  url: string
  /** In bytes. */
  size: number
  isLink?: boolean
}

interface ProvenIdentity extends Pick<IdentityItem, 'personIdentityItemId'> {
  organizationName?: string
  /** Only one without a title in the dictionary has a name of its own. */
  identityName?: string
  proofs: readonly IdentityProof[]
  /** Proofs of a job are numbered, other pictures are not. */
  fileType: 'job_proof' | 'image'
}

/** Asks for an identity to be verified. */
export const submitPersonalVerify = ({ proofs, fileType, ...identity }: ProvenIdentity): Promise<unknown> => {
  const files = proofs.map(({ url, size, isLink }, i) => ({
    fileType: isLink ? 'link' : fileType,
    fileUrl: resolveAssetUrl(url),
    fileSize: size,
    ...(fileType === 'job_proof' && { sortNum: i + 1 }),
  }))
  return guide('verify/submit', { ...identity, files })
}

/** Corrects an identity that was turned down, and asks for it to be verified again. */
export async function updateRejectedIdentity({
  identityName,
  ...identity
}: Pick<IdentityItem, 'personIdentityItemId' | 'personIdentityDictId' | 'organizationName' | 'identityName'>): Promise<void> {
  await guide('identity/rejected/update', identity)
  await guide('verify/submit', { ...identity, identityName })
}

/** The dictionary of what people are: roles, under them titles or groups of titles. */
export interface IdentityDictNode {
  id: string
  nodeName: string
  /** Only a heading: users choose one of its children. */
  isGroup: boolean
  children: IdentityDictNode[]
}

const nodesOf = (nodes: unknown): IdentityDictNode[] =>
  rowsOf(nodes).map(({ id, nodeName, selectableFlag, children }) => ({
    id: textOf(id),
    nodeName: textOf(nodeName),
    isGroup: numberOf(selectableFlag, 1) === 0,
    children: nodesOf(children),
  }))

export const getIdentityDictTree = async (): Promise<IdentityDictNode[]> =>
  nodesOf(fieldsOf(await httpGet('/client/personal/guide/identity/dict/tree')).data)

/** An older way to say who the user is. Answers the identity's id. */
export async function submitIdentitySelection(selection: {
  accountType: string
  identityType: string
  organizationName: string
  position: string
}): Promise<NumericId> {
  const accept = { zero: true, absent: true }
  const answer = await httpPost('/client/account/identityselection', new URLSearchParams(selection), { silent: true, accept })
  const id = fieldsOf(answer).data
  // An answer without an id has created nothing, although it says "success".
  if (!numberOf(id)) throw new Error()
  return numericId(id)
}
