import { accepted, dataOf, textOf, type SuccessRule } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { httpGet, httpPost } from '@/core/request'

const DONE: SuccessRule = { zero: true }

/** How the user's AI agent looks and what it is called; either may be empty. */
export interface AgentPersona {
  avatar: string
  name: string
}

export async function getAgentPersona(): Promise<AgentPersona> {
  const data = dataOf(accepted(await httpGet('/ai/setting/getAIPersonalDate', undefined, undefined, true), DONE))
  return { avatar: resolveAssetUrl(textOf(data.aiImg)), name: textOf(data.aiName) }
}

/** These paths take a form. Silent: whoever changes something tells the user how it went. */
const change = async (path: string, form: Record<string, string>) =>
  void accepted(await httpPost(path, new URLSearchParams(form), undefined, true), DONE)

export const updateAgentAvatar = (address: string): Promise<void> => change('/ai/setting/UpdateAiAvatar', { pa: address })
export const updateAgentName = (name: string): Promise<void> => change('/ai/setting/updateAiName', { aiName: name })
