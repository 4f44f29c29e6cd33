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
  }
}

/** The identities that an answer lists, wherever it does; sign-in answers carry them too. */
export function accountIdentitiesOf(answer: unknown): AccountIdentity[] {
  const top = fieldsOf(answer)
  const data = fieldsOf(top.data)
  const list = [answer, top.itypelist, top.identityList, top.data, data.itypelist, data.identityList].find(Array.isArray)
  return (list ?? []).map(identityOf)
}

export const getAccountIdentityList = async (): Promise<AccountIdentity[]> =>
  accountIdentitiesOf(await httpGet('/client/account/identity/list'))

/** Silent: whoever switches tells the user how it went. */
export const switchAccountIdentity = ({
  identityType,
  identityId,
}: Pick<AccountIdentity, 'identityType' | 'identityId'>): Promise<unknown> =>
  httpPost('/client/account/identity/switch', { identityType, identityId }, undefined, true)
