import type { IdentityProof } from '@/api/identity'
import type { StoredFileInfo } from '@/api/storage'
import { filesField } from '@/features/files/filesField'
import type { FieldRules, Values } from '@/features/forms/fields'

/** The pictures that prove something, as a field of a form and as the server takes them. */
export function proofsField(options: Parameters<typeof filesField>[2], start: readonly IdentityProof[] = []) {
  const sizes = new Map(start.map(({ url, size }) => [url, size]))
  const field = filesField('proofs', '认证材料', options)
  const onStored = ({ url, size }: StoredFileInfo) => sizes.set(url, size)
  return {
    field: { ...field, initial: start.map(({ url }) => url), props: { ...field.props, onStored } } as FieldRules<string[]>,
    proofsIn: ({ proofs }: Values): IdentityProof[] => (proofs as string[]).map(url => ({ url, size: sizes.get(url) ?? 0 })),
  }
}
