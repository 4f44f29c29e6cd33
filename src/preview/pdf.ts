import { getDocument, GlobalWorkerOptions, RenderingCancelledException } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist'
import PdfWorker from './pdfWorker?worker&inline'
import { previewProgram, type PreviewProgram } from './program'

const SMALLEST_ZOOM = 0.5
const LARGEST_ZOOM = 4
const ZOOM_STEP = 0.25
const TAP_ZOOM = 2.5
const TAP_MS = 300
/** Room left and right of a page, in pixels. */
const SIDES = 24
/** Phones refuse to draw on larger canvases. */
const MOST_PIXELS = 16_000_000
/** What the pictures of a page may have together: a sheet of paper as scanners read it at their finest. */
const MOST_DOTS = 40_000_000

export interface PdfProgram extends PreviewProgram {
  turn(pages: 1 | -1): void
  changeZoom(steps: 1 | -1): void
  fit(): void
}

const distance = ([a, b]: TouchList): number => Math.hypot(a!.clientX - b!.clientX, a!.clientY - b!.clientY)

export default previewProgram<PdfProgram>(host => {
  // Starts while the file is still on its way.
  const worker = new PdfWorker()
  worker.onerror = () => host.fail()
  worker.addEventListener('message', ({ data }) => data.missing && host.update(data))
  let pdf: PDFDocumentProxy | undefined
  let page = 1
  let zoom = 1
  let canvas = document.createElement('canvas')

  let task: RenderTask | undefined
  let drawing: Promise<void> | undefined
  let outdated = false

  async function drawPage(pdf: PDFDocumentProxy) {
    const sheet = await pdf.getPage(page)
    const { width, height } = sheet.getViewport({ scale: 1 })
    const scale = ((document.documentElement.clientWidth - SIDES) / width) * zoom
    const ratio = Math.min(devicePixelRatio || 1, 3, Math.sqrt(MOST_PIXELS / (width * height)) / scale)
    const viewport = sheet.getViewport({ scale: scale * ratio })
    const next = document.createElement('canvas')
    next.width = Math.floor(viewport.width)
    next.height = Math.floor(viewport.height)
    next.style.width = `${Math.floor(next.width / ratio)}px`
    task = sheet.render({ canvas: next, viewport })
    await task.promise
    canvas = next
    document.body.replaceChildren(canvas)
  }

  async function drawLatest(pdf: PDFDocumentProxy) {
    let problem = ''
    while (outdated) {
      outdated = false
      problem = ''
      try {
        await drawPage(pdf)
      } catch (error) {
        if (!(error instanceof RenderingCancelledException)) problem = (error as Error).message
      }
    }
    drawing = undefined
    await host.update({ page, pages: pdf.numPages, zoom, problem })
  }

  /** One draw runs at a time; what is asked for meanwhile takes its place. */
  async function draw(): Promise<void> {
    if (!pdf) return
    outdated = true
    task?.cancel()
    await (drawing ??= drawLatest(pdf))
  }

  let timer: ReturnType<typeof setTimeout>
  function drawLater(milliseconds: number) {
    clearTimeout(timer)
    timer = setTimeout(draw, milliseconds)
  }

  /** What is drawn grows at once around this point of the screen; the next draw makes it sharp. */
  function setZoom(wanted: number, x = innerWidth / 2, y = innerHeight / 2) {
    const next = Math.min(LARGEST_ZOOM, Math.max(SMALLEST_ZOOM, wanted))
    const growth = next / zoom
    zoom = next
    canvas.style.width = `${parseFloat(canvas.style.width) * growth}px`
    scrollBy((scrollX + x) * (growth - 1), (scrollY + y) * (growth - 1))
    void host.update({ zoom })
  }

  function fit(next = 1) {
    setZoom(next)
    scrollTo(0, 0)
    return draw()
  }

  let pinch: { distance: number; zoom: number } | undefined
  let touch: Touch | undefined
  let lastTap = 0

  // The browser would enlarge the whole app instead, whenever this program answers it late.
  document.documentElement.style.touchAction = 'pan-x pan-y'
  document.addEventListener(
    'touchstart',
    event => {
      const { touches } = event
      touch = touches[0]
      if (touches.length !== 2) return
      event.preventDefault()
      pinch = { distance: distance(touches), zoom }
    },
    { passive: false },
  )

  document.addEventListener(
    'touchmove',
    event => {
      const [a, b] = event.touches
      if (!pinch || !a || !b) return
      event.preventDefault()
      const wanted = (pinch.zoom * distance(event.touches)) / pinch.distance
      setZoom(wanted, (a.clientX + b.clientX) / 2, (a.clientY + b.clientY) / 2)
      drawLater(60)
    },
    { passive: false },
  )

  document.addEventListener('touchend', ({ touches, changedTouches, timeStamp }) => {
    if (pinch && touches.length < 2) {
      pinch = undefined
      lastTap = 0
      drawLater(0)
      return
    }
    const [lifted] = changedTouches
    const isTap = !touches.length && Math.hypot(lifted!.clientX - touch!.clientX, lifted!.clientY - touch!.clientY) < 10
    if (isTap && timeStamp - lastTap < TAP_MS) {
      lastTap = 0
      void fit(zoom > 1.05 ? 1 : TAP_ZOOM)
    } else {
      lastTap = isTap ? timeStamp : 0
    }
  })

  addEventListener('resize', () => drawLater(200))

  return {
    async open(file: Blob) {
      GlobalWorkerOptions.workerPort = worker
      const data = await file.arrayBuffer()
      pdf = await getDocument({
        data,
        maxImageSize: MOST_DOTS,
        // Or it tries for seconds how much the phone can draw.
        canvasMaxAreaInBytes: 4 * MOST_DOTS,
        // Character maps of fonts that a document does not bring along, and decoders of rare pictures.
        BinaryDataFactory: class {
          fetch = ({ filename }: { filename: string }) => host.read(filename)
        },
      }).promise
      await draw()
    },
    turn(pages: 1 | -1) {
      const next = page + pages
      if (!pdf || drawing || next < 1 || next > pdf.numPages) return
      // The pictures of all pages would take too much memory.
      void pdf.getPage(page).then(left => left.cleanup())
      page = next
      scrollTo(0, 0)
      void draw()
    },
    changeZoom(steps: 1 | -1) {
      setZoom(zoom + steps * ZOOM_STEP)
      void draw()
    },
    fit: () => void fit(),
  }
})
