import { getAgentPersona, type AgentPersona } from '@/api/agentPersona'
import { textOf } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { storage } from '@/platform/storage'

export const DEFAULT_AGENT_AVATAR = resolveAssetUrl('/static/logo.png')

/** The agent's look as this phone last knew it. */
export const storedPersona = (): AgentPersona => ({
  avatar: textOf(storage.get('agentAvatar')),
  name: textOf(storage.get('agentNickname')),
})

export function storePersona({ avatar, name }: Partial<AgentPersona>): void {
  if (avatar) storage.set('agentAvatar', avatar)
  if (name) storage.set('agentNickname', name)
}

/** What the server does not tell is taken from this phone. */
export async function loadPersona(): Promise<AgentPersona> {
  storePersona(await getAgentPersona().catch(() => ({})))
  return storedPersona()
}
