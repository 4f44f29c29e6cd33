import { fieldsOf, parseJson } from '@/core/answer'

/** `cut`: a frame of which a part is missing; `raw`: text that is no frame. */
type Reading = { frame: unknown } | { cut: string } | { raw: string }

/** In characters. */
const LONGEST_FRAME = 1_000_000

/** Reads JSON frames from the texts of a socket. A frame may come in several pieces, cut anywhere behind its "{". */
export class FrameReader {
  private beginning = ''

  /** Undefined while a frame is still incomplete. */
  read(text: string): Reading | undefined {
    const content = text.replace(/^data:/, '')
    const frame = parseJson(content)
    if (this.beginning) return this.join(text, frame)
    if (frame !== undefined) return { frame }
    if (!text.trim()) return undefined
    if (!content.trimStart().startsWith('{')) return { raw: text }
    this.beginning = content
    return undefined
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
