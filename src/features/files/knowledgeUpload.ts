import { shallowReactive } from 'vue'
import { addKnowledgeFile } from '@/api/knowledge'
import type { LocalFile } from '@/platform/files'

/** A file on its way into the knowledge base. */
export interface KnowledgeUpload {
  name: string
  /** At 100 the server still has to take it in. */
  percent: number
  cancel(): void
  /** Answers false when the user has called it off; rejects when it failed. */
  done: Promise<boolean>
}

/** Uploads into a folder, or to the top without one. */
export function startKnowledgeUpload(file: LocalFile, folderId?: string): KnowledgeUpload {
  const transfer = new AbortController()
  const onProgressUpdate = ({ percent }: { percent: number }) => (upload.percent = percent)
  const upload: KnowledgeUpload = shallowReactive({
    name: file.name,
    percent: 0,
    cancel: () => transfer.abort(),
    done: addKnowledgeFile(file, folderId, { onProgressUpdate, signal: transfer.signal }).then(
      () => true,
      error => {
        if (transfer.signal.aborted) return false
        throw error
      },
    ),
  })
  return upload
}
