import { fieldsOf, parseJson } from '@/core/answer'

/** `cut`: a frame of which a part is missing; `raw`: text that is no frame. */
type Reading = { frame: unknown } | { cut: string } | { raw: string }

/** In characters. */
const LONGEST_FRAME = 1_000_000

const endsOpen = (text: string): boolean => !text.trimEnd().endsWith('}')

/** Reads JSON frames from the texts of a socket. A frame may come in several pieces, the first beginning with "{". */
export class FrameReader {
  private beginning = ''

  /** Undefined while a frame is still incomplete. */
  read(text: string): Reading | undefined {
    const frame = parseJson(text.replace(/^data:/, ''))
    if (this.beginning) return this.join(text, frame)
    if (frame !== undefined) return { frame }
    if (!text.trim()) return undefined
    if (text.trimStart().startsWith('{') && endsOpen(text)) {
      this.beginning = text
      return undefined
    }
    return /\{"|"data"/.test(text) && endsOpen(text) ? { cut: text } : { raw: text }
  }

  private join(text: string, frameAlone: unknown): Reading | undefined {
    const joined = this.beginning + text
    const frame = parseJson(joined)
    this.beginning = ''
    if (frame !== undefined) return { frame }
    // The next frame has come, but never the rest of the one before.
    if (fieldsOf(frameAlone).type !== undefined) return { frame: frameAlone }
    if (joined.length > LONGEST_FRAME) return { cut: joined }
    this.beginning = joined
    return undefined
  }
}
