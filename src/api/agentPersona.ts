import { dataOf, textOf, type SuccessRule } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { httpGet, httpPost } from '@/core/request'

const DONE: SuccessRule = { zero: true }

/** How the user's AI agent looks and what it is called; either may be empty. */
export interface AgentPersona {
  avatar: string
  name: string
}

export async function getAgentPersona(): Promise<AgentPersona> {
  const data = dataOf(await httpGet('/ai/setting/getAIPersonalDate', undefined, { silent: true, accept: DONE }))
  return { avatar: resolveAssetUrl(textOf(data.aiImg)), name: textOf(data.aiName) }
}

/** Silent, both: whoever changes something tells the user how it went. */
export const updateAgentAvatar = (address: string) =>
  httpPost('/ai/setting/UpdateAiAvatar', new URLSearchParams({ pa: address }), {
    silent: true,
    accept: DONE,
    sets: 'agent/avatar',
  })
export const updateAgentName = (name: string) =>
  httpPost('/ai/setting/updateAiName', new URLSearchParams({ aiName: name }), { silent: true, accept: DONE, sets: 'agent/name' })
