import { reactive } from 'vue'
import { splitTexts, textOf, type Fields } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { RECORD_MODULES } from '@/features/companies/creditFile/modules'
import { changesOf, recordStore } from '@/features/companies/creditFile/recordStore'
import { showToast } from '@/platform/feedback'

interface Proof {
  files: string[]
  links: string[]
}

/** What proves a deed of a company: files, and reports of it. */
export interface DeedProof extends Proof {
  readonly name: string
  /** What the server has. */
  stored: Proof
  /** Being typed. */
  link: string
  /** The server has not taken the last change. */
  isUnsaved: boolean
  /** Changes what is given and stores all: of several changes at once, only the newest is sent. Resolves when that has ended. */
  save(changed?: Partial<Proof>): Promise<void>
  /** Takes over what was typed. */
  addLink(): Promise<void>
}

/** As values of the deed. Addresses are stored as one text, with blanks between them. */
const valuesOf = ({ files, links }: Proof) => ({ materialUrls: files, reportLink: links.join(' ') })

export function useDeedProof(esId: string, deed: Fields): DeedProof {
  const store = recordStore(RECORD_MODULES.deed, esId, textOf(deed.id))
  let saving: Promise<void> | undefined

  async function saveAll() {
    proof.isUnsaved = false
    const isStored = () => JSON.stringify(valuesOf(proof)) === JSON.stringify(valuesOf(proof.stored))
    if (isStored()) return
    try {
      while (!isStored()) {
        const { files, links } = proof
        await store({}, changesOf(valuesOf(proof), valuesOf(proof.stored)))
        proof.stored = { files, links }
      }
      showToast({ text: '佐证已保存', kind: 'success' })
    } catch (error) {
      toastError(error, '保存失败，请重试')
      proof.isUnsaved = true
    }
  }

  const given = { files: splitTexts(deed.materialUrls), links: textOf(deed.reportLink).split(/\s+/).filter(Boolean) }
  const proof: DeedProof = reactive({
    ...given,
    name: textOf(deed.name),
    stored: given,
    link: '',
    isUnsaved: false,
    save(changed) {
      Object.assign(proof, changed)
      return (saving ??= saveAll().finally(() => (saving = undefined)))
    },
    addLink() {
      const address = proof.link.trim()
      proof.link = ''
      return proof.save({ links: [...new Set([...proof.links, address])] })
    },
  })
  return proof
}
