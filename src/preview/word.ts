import DOMPurify from 'dompurify'
import { renderAsync } from 'docx-preview'
import { previewProgram } from './program'

export default previewProgram(() => ({
  async open(file) {
    await renderAsync(file, document.body, document.head.appendChild(document.createElement('div')), {
      ignoreHeight: true,
      useBase64URL: true,
      experimental: true,
      renderAltChunks: false,
    })
    DOMPurify.sanitize(document.body, { IN_PLACE: true })
  },
}))
