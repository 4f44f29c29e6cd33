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
  const given: Proof = { files: splitTexts(deed.materialUrls), links: textOf(deed.reportLink).split(/\s+/).filter(Boolean) }
  let saving: Promise<void> | undefined
  /** Where the answer was lost, the server may have this in place of what is `stored`. */
  let sent = given

  const changesSince = (before: Proof) => changesOf(valuesOf(proof), valuesOf(before))
  const changes = () => ({ ...changesSince(proof.stored), ...changesSince(sent) })
  const isStored = () => !Object.keys(changes()).length

  async function saveAll() {
    proof.isUnsaved = false
    if (isStored()) return
    try {
      while (!isStored()) {
        const changed = changes()
        sent = { files: proof.files, links: proof.links }
        await store({}, changed)
        proof.stored = sent
      }
      showToast({ text: '佐证已保存', kind: 'success' })
    } catch (error) {
      toastError(error, '保存失败，请重试')
      proof.isUnsaved = true
    }
  }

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
