import { fieldsOf, textOf } from '@/core/answer'
import { httpGet } from '@/core/request'

/** The name that the user has proved to be theirs; both texts are empty before. */
export interface RealName {
  realName: string
  idNumber: string
}

export async function getRealName(): Promise<RealName> {
  const answer = fieldsOf(await httpGet('/client/my/getRealname'))
  const { realName, idNumber } = fieldsOf(answer.data ?? answer)
  return { realName: textOf(realName), idNumber: textOf(idNumber) }
}
