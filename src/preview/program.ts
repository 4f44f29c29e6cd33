import { remote, serve, type Remote } from '../platform/remote'

/** What the app shows around a document. */
export interface DocumentView {
  /** It draws what the reader has asked for. */
  busy?: boolean
  /** The document itself is empty. */
  empty?: boolean
  /** Why the part that was asked for cannot be drawn; empty when it can. */
  problem?: string
  /** What of the document the drawing lacks. */
  missing?: 'words' | 'pictures'
  /** Names of a workbook's sheets. */
  sheets?: string[]
  /** Set for a document that is shown page by page. */
  page?: number
  pages?: number
  /** 1: as wide as the screen. */
  zoom?: number
}

/** What the app does for the program that draws a document. */
export interface PreviewHost {
  update(view: DocumentView): void
  /** The program can't go on; what it was asked for is never answered. */
  fail(): void
  openLink(address: string): void
  /** A file of the PDF renderer that not every document needs. */
  read(name: string): Promise<Uint8Array>
}

/** What every program answers at once, whatever it is doing. */
export interface LifeSign {
  isAlive(): true
}

export interface PreviewProgram {
  /** Draws the document; rejects when it cannot. */
  open(file: Blob): Promise<void>
  /** Draws on until the place with this id stands there. */
  reach?(id: string): Promise<void>
}

/** Links lead through the app: inside the frame they could only replace the document. */
function followLinks(host: Remote<PreviewHost>, program: PreviewProgram): void {
  async function goTo(id: string) {
    if (!document.getElementById(id) && program.reach) {
      void host.update({ busy: true })
      await program.reach(id)
      void host.update({ busy: false })
    }
    document.getElementById(id)?.scrollIntoView()
  }
  document.addEventListener('click', event => {
    const link = (event.target as Element).closest('a')
    if (!link?.href) return
    event.preventDefault()
    const [page, anchor] = link.href.split('#')
    if (anchor && page === document.baseURI.split('#')[0]) void goTo(decodeURIComponent(anchor))
    else void host.openLink(link.href)
  })
}

/** Each program of this folder draws one kind of document, alone in a frame of its own. */
export const previewProgram =
  <Program extends PreviewProgram>(create: (host: Remote<PreviewHost>) => Program) =>
  (port: MessagePort): void => {
    const host = remote<PreviewHost>(port)
    const program = create(host)
    followLinks(host, program)
    serve(port, { ...program, isAlive: () => true } satisfies LifeSign)
  }
