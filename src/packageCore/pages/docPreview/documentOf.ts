import type { DocumentKind } from '@/features/preview/programs'
import type { PageQuery } from '@/platform/pages'

const VIEWERS: readonly string[] = ['word', 'excel', 'pptx', 'txt'] satisfies DocumentKind[]

interface RequestedDocument {
  kind: DocumentKind
  storageKey?: string
  file?: string
  name?: string
}

/** The document that a `DocPreviewRequest` asks for; undefined when it names none that can be drawn here. */
export function documentOf({ mode, viewer = '', storageKey, fallbackSrc, src, name }: PageQuery): RequestedDocument | undefined {
  if (!storageKey && !src) return undefined
  const source = { storageKey, file: storageKey ? fallbackSrc : src, name }
  if (mode === 'local-pdf' || mode === 'local-pdf-data') return { kind: 'pdf', ...source }
  if (mode === 'local-office' && VIEWERS.includes(viewer)) return { kind: viewer as DocumentKind, ...source }
  return undefined
}
