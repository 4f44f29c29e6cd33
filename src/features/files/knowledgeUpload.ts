import { ref, shallowReactive } from 'vue'
import { addKnowledgeFile } from '@/api/knowledge'
import { currentIdentity } from '@/core/identity'
import { keepIdentity } from '@/features/identity/ownIdentity'
import type { LocalFile } from '@/platform/files'

/** A file on its way into the knowledge base. */
export interface KnowledgeUpload {
  name: string
  /** At 100 the server takes it in, and it cannot be called off any more. */
  percent: number
  cancel(): void
  /** Answers false when the user has called it off; rejects when it failed. */
  done: Promise<boolean>
}

/** Grows with each upload that has ended, whoever began it: lists load anew then. The file may be there though it failed. */
export const endedUploads = ref(0)

/** Uploads into a folder, which may have to be found first, or to the top without one. */
export function startKnowledgeUpload(file: LocalFile, folderId?: string | Promise<string>): KnowledgeUpload {
  const transfer = new AbortController()
  const onProgressUpdate = ({ percent }: { percent: number }) => (upload.percent = Math.min(99, percent))
  const own = currentIdentity()
  const onStored = () => {
    upload.percent = 100
    return keepIdentity(own)
  }
  const upload: KnowledgeUpload = shallowReactive({
    name: file.name,
    percent: 0,
    cancel: () => transfer.abort(),
    done: Promise.resolve(folderId)
      .then(folder => {
        transfer.signal.throwIfAborted()
        return addKnowledgeFile(file, folder, { onProgressUpdate, onStored, signal: transfer.signal })
      })
      .then(
        () => true,
        error => {
          if (transfer.signal.aborted) return false
          throw error
        },
      )
      .finally(() => endedUploads.value++),
  })
  return upload
}
