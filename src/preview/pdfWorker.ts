import 'pdfjs-dist/legacy/build/pdf.worker.mjs'
import type { DocumentView } from './program'

// That it has left out a picture, the renderer only tells its programmers.
Object.assign(console, {
  warn: (text: string) => /image/i.test(text) && postMessage({ missing: 'pictures' } satisfies DocumentView),
})
