import { resolveAssetUrl } from '@/core/assets'
import { builtInAddress } from '@/platform/webPage'

/** UTF-8 in base64, which may be broken over several lines; empty when it is neither. */
function decode(text: string): string {
  try {
    const bytes = Uint8Array.from(atob(text.replaceAll(/\s/g, '')), letter => letter.charCodeAt(0))
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return ''
  }
}

/** What a picture or link leads to, unless it names more than a file of the server. */
const FILE = /(<(?:img|a)\b[^>]*?\s(?:src|href)\s*=\s*["'])(?![a-z][a-z\d+.-]*:|#)([^"']+)/gi

/** Ready to be cleaned and shown: files get their address, boxes to tick, which are form fields, become signs, and wide tables scroll. */
export const richHtml = (content: string, encoded = false): string =>
  (encoded ? decode(content) : content)
    .replaceAll(
      FILE,
      (_, before: string, file: string) => before + builtInAddress(file.startsWith('//') ? file : resolveAssetUrl(file)).href,
    )
    .replaceAll(/<input\b[^>]*\btype\s*=\s*["']?checkbox\b[^>]*>/gi, box => (/\bchecked\b/i.test(box) ? '☑ ' : '☐ '))
    .replaceAll(/<table\b[^>]*>/gi, '<div class="table-scroll-container">$&')
    .replaceAll(/<\/table>/gi, '$&</div>')
