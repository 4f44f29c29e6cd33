import { computed, ref, shallowReactive, shallowRef } from 'vue'
import type { IdentityDictNode } from '@/api/identity'

/** The role under which people write themselves what they are. */
const FREE_TEXT_ROLE = '其他'
export const isFreeText = ({ nodeName }: Pick<IdentityDictNode, 'nodeName'>): boolean => nodeName === FREE_TEXT_ROLE

/** What the user is, as chosen from the dictionary or written. */
export interface IdentityChoice {
  /** The id of the title in the dictionary. */
  id: string
  title: string
  roleName: string
  /** What the identity is called: its title, behind the group that holds it. */
  name: string
}

const nameIn = (group: IdentityDictNode, title: IdentityDictNode): string => `${group.nodeName}·${title.nodeName}`

/** One role is open at a time, and one counts: usually the same, but folding a role keeps what was chosen in it. */
export function useIdentityChoice() {
  const openRole = shallowRef<IdentityDictNode>()
  const role = shallowRef<IdentityDictNode>()
  /** The chosen child of each role and each group. */
  const chosen = shallowReactive(new Map<IdentityDictNode, IdentityDictNode>())
  const ownText = ref('')

  /** Chooses what an identity of this name is. One that nothing here is called by is the user's own text. */
  function start(roles: readonly IdentityDictNode[], name: string) {
    const titleIn = (group: IdentityDictNode) => group.children.find(title => nameIn(group, title) === name)
    const fits = (child: IdentityDictNode) => child.nodeName === name || !!titleIn(child)
    const found = roles.find(entry => entry.nodeName === name || entry.children.some(fits))
    openRole.value = role.value = found ?? roles.find(isFreeText)
    if (!found) ownText.value = name
    const child = found?.children.find(fits)
    if (!child) return
    chosen.set(found!, child)
    const leaf = titleIn(child)
    if (leaf) chosen.set(child, leaf)
  }

  function toggleRole(pressed: IdentityDictNode) {
    const left = openRole.value
    if (pressed === left) {
      openRole.value = undefined
      if (isFreeText(pressed) && !ownText.value.trim()) role.value = undefined
      return
    }
    if (left) for (const parent of [left, ...left.children]) chosen.delete(parent)
    openRole.value = role.value = pressed
  }

  /** Chooses a child of the open role or of one of its groups, or takes the choice back. */
  function toggle(parent: IdentityDictNode, child: IdentityDictNode) {
    if (chosen.get(parent) === child) chosen.delete(parent)
    else chosen.set(parent, child)
    role.value = openRole.value
  }

  function write(text: string) {
    ownText.value = text
    role.value = text.trim() ? openRole.value : undefined
  }

  /** Undefined until it is complete. */
  const choice = computed((): IdentityChoice | undefined => {
    if (!role.value) return undefined
    const { id, nodeName: roleName } = role.value
    const title = ownText.value.trim()
    if (isFreeText(role.value)) return title ? { id, title, roleName, name: title } : undefined
    const child = chosen.get(role.value)
    if (!child) return undefined
    const leaf = child.isGroup ? chosen.get(child) : child
    return leaf && { id: leaf.id, title: leaf.nodeName, roleName, name: leaf === child ? leaf.nodeName : nameIn(child, leaf) }
  })

  return { openRole, role, chosen, ownText, choice, start, toggleRole, toggle, write }
}
