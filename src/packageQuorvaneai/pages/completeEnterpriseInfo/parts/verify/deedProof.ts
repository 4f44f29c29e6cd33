import { reactive } from 'vue'
import { splitTexts, textOf, type Fields } from '@/core/answer'
import { changesIn } from '@/core/changes'
import { toastError } from '@/core/toasts'
import { RECORD_MODULES } from '@/features/companies/creditFile/modules'
import { recordStore } from '@/features/companies/creditFile/recordStore'
import { showToast } from '@/platform/feedback'

interface Proof {
  files: string[]
  links: string[]
}

/** What proves a deed of a company: files, and reports of it. */
export interface DeedProof extends Readonly<Proof> {
  readonly name: string
  /** What the server has. */
  readonly stored: () => Proof
  /** Being typed. */
  link: string
  /** The server has not taken the last change. */
  isUnsaved: boolean
  /** Changes what is given and stores all: of several changes at once, only the newest is sent. Resolves when that has ended. */
  save(changed?: Partial<Proof>): Promise<void>
  /** Takes over what was typed. */
  addLink(): Promise<void>
}

/** As fields of the deed. Addresses are stored as one text, with blanks between them. */
const fieldsIn = ({ files, links }: Partial<Proof>): Fields => ({
  ...(files && { materialUrls: files }),
  ...(links && { reportLink: links.join(' ') }),
})

export function useDeedProof(esId: string, deed: Fields): DeedProof {
  const store = recordStore(RECORD_MODULES.deed, esId, textOf(deed.id))
  const given: Proof = reactive({
    files: splitTexts(deed.materialUrls),
    links: textOf(deed.reportLink).split(/\s+/).filter(Boolean),
  })
  const changes = changesIn(given)
  let saving: Promise<void> | undefined

  async function saveAll() {
    proof.isUnsaved = false
    if (!changes.isChanged()) return
    try {
      // The user may add something meanwhile.
      while (changes.isChanged()) await changes.send(() => store({}, fieldsIn(changes.changed())))
      showToast({ text: '佐证已保存', kind: 'success' })
    } catch (error) {
      toastError(error, '保存失败，请重试')
      proof.isUnsaved = true
    }
  }

  const proof: DeedProof = reactive({
    get files() {
      return given.files
    },
    get links() {
      return given.links
    },
    name: textOf(deed.name),
    stored: changes.stored,
    link: '',
    isUnsaved: false,
    save(changed) {
      Object.assign(given, changed)
      return (saving ??= saveAll().finally(() => (saving = undefined)))
    },
    addLink() {
      const address = proof.link.trim()
      proof.link = ''
      return proof.save({ links: [...new Set([...given.links, address])] })
    },
  })
  return proof
}
