import { reactive } from 'vue'
import { splitTexts, textOf, type Fields } from '@/core/answer'
import { changesIn } from '@/core/changes'
import { toastError } from '@/core/toasts'
import { RECORD_MODULES } from '@/features/companies/creditFile/modules'
import { storedRecord } from '@/features/companies/creditFile/recordStore'
import type { Values } from '@/features/forms/fields'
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

/** The addresses of reports are stored as one text, with blanks between them. */
const proofOf = ({ materialUrls, reportLink }: Fields): Proof => ({
  files: splitTexts(materialUrls),
  links: textOf(reportLink).split(/\s+/).filter(Boolean),
})

export function useDeedProof(esId: string, deed: Fields): DeedProof {
  const { record, load, send } = storedRecord(RECORD_MODULES.deed, esId, textOf(deed.id))
  const given = reactive(proofOf(deed))
  const changes = changesIn(given)
  /** Sends the rest of the deed as it stands there. */
  async function store() {
    let stored: Values = {}
    await changes.save({
      record,
      load: async () => proofOf((stored = await load())),
      send: ({ files, links }) => send({ ...stored, materialUrls: files, reportLink: links.join(' ') }),
      stopped: new AbortController().signal,
    })
  }
  let saving: Promise<void> | undefined

  async function saveAll() {
    proof.isUnsaved = false
    if (!changes.isChanged()) return
    try {
      // The user may add something meanwhile.
      while (changes.isChanged()) await store()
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
