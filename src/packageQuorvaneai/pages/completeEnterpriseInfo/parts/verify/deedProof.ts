import { reactive } from 'vue'
import { splitTexts, textOf, type Fields } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { RECORD_MODULES } from '@/features/companies/creditFile/modules'
import { readValues, writeValues } from '@/features/forms/fields'
import { showToast } from '@/platform/feedback'

/** What proves a deed of a company: files, and reports of it. */
export interface DeedProof {
  readonly name: string
  files: string[]
  links: string[]
  /** Being typed. */
  link: string
  /** The server has not taken the last change. */
  isUnsaved: boolean
  /** Changes what is given and stores all: of several changes at once, only the newest is sent. */
  save(changed?: Partial<Pick<DeedProof, 'files' | 'links'>>): Promise<void>
  /** Takes over what was typed. */
  addLink(): Promise<void>
}

export function useDeedProof(deed: Fields): DeedProof {
  const { fields, records } = RECORD_MODULES.deed
  // Addresses are stored as one text, with blanks between them.
  const written = () => ({ materialUrls: proof.files.join(), reportLink: proof.links.join(' ') })
  let stored = ''

  const saving = useAction(async () => {
    proof.isUnsaved = false
    try {
      while (stored !== JSON.stringify(written())) {
        const proven = written()
        await records.update(textOf(deed.id), writeValues(fields, readValues(fields, { ...deed, ...proven })))
        stored = JSON.stringify(proven)
      }
      showToast({ text: '佐证已保存', kind: 'success' })
    } catch (error) {
      toastError(error, '保存失败，请重试')
      proof.isUnsaved = true
    }
  })

  const proof: DeedProof = reactive({
    name: textOf(deed.name),
    files: splitTexts(deed.materialUrls),
    links: textOf(deed.reportLink).split(/\s+/).filter(Boolean),
    link: '',
    isUnsaved: false,
    save(changed) {
      Object.assign(proof, changed)
      return saving.run()
    },
    addLink() {
      const address = proof.link.trim()
      proof.link = ''
      return proof.save({ links: [...new Set([...proof.links, address])] })
    },
  })
  return proof
}
