import type { IdentityProof } from '@/api/identity'
import { toldFilesField, toldOf } from '@/features/files/filesField'
import type { Values } from '@/features/forms/fields'

/** The pictures that prove something, as fields of a form and as the server takes them. */
export function proofsField(options: Parameters<typeof toldFilesField>[2], start: readonly IdentityProof[] = []) {
  const [field, told] = toldFilesField('proofs', '认证材料', options)
  const sizeOf = (url: string) => start.find(proof => proof.url === url)?.size ?? 0
  return {
    fields: [{ ...field!, initial: start.map(({ url }) => url) }, told!],
    proofsIn: (values: Values): IdentityProof[] =>
      (values.proofs as string[]).map(url => ({ url, size: toldOf(values, url)?.size ?? sizeOf(url) })),
  }
}
