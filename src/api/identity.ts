import { fieldsOf, numberOf, textOf } from '@/core/answer'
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
  /** Of a company. */
  enterpriseName: string
}

function identityOf(value: unknown): AccountIdentity {
  const entry = fieldsOf(value)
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
    memberTime: textOf(entry.memberTime),
    creditVerificationTime: textOf(entry.creditVerificationName) && textOf(entry.creditVerificationTime),
    verifyStatus: textOf(entry.verifyStatus, entry.certStatus, entry.authStatus),
    enterpriseName: textOf(entry.enterpriseName),
  }
}

/** The identities or identity items of an answer, wherever it lists them. */
function listIn(answer: unknown): unknown[] {
  const top = fieldsOf(answer)
  const data = fieldsOf(top.data)
  return [answer, top.itypelist, top.identityList, top.data, data.itypelist, data.identityList].find(Array.isArray) ?? []
}

/** Sign-in answers carry them too. */
export const normalizeForceIdentityList = (answer: unknown): AccountIdentity[] => listIn(answer).map(identityOf)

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
  httpPost('/client/account/identity/switch', { identityType, identityId }, undefined, true)

/** A role that the user has somewhere, each verified by itself. */
export interface IdentityItem {
  /** 0 shows it to others. */
  displayFlag: number
}

export const getMineIdentityItems = async (): Promise<IdentityItem[]> =>
  listIn(await httpGet('/client/mine/identity/item/list')).map(item => ({ displayFlag: numberOf(fieldsOf(item).displayFlag, 1) }))

/** The dictionary of what people are: roles, under them titles or groups of titles. */
export interface IdentityDictNode {
  id: string
  nodeName: string
  /** Not a title itself; one of its children is chosen. */
  isGroup: boolean
  children: IdentityDictNode[]
}

const nodesOf = (nodes: unknown): IdentityDictNode[] =>
  (Array.isArray(nodes) ? nodes : []).map(fieldsOf).map(({ id, nodeName, selectableFlag, children }) => ({
    id: textOf(id),
    nodeName: textOf(nodeName),
    isGroup: numberOf(selectableFlag, 1) === 0,
    children: nodesOf(children),
  }))

export const getIdentityDictTree = async (): Promise<IdentityDictNode[]> =>
  nodesOf(fieldsOf(await httpGet('/client/personal/guide/identity/dict/tree')).data)
