import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { convertPptxToSvg } from 'pptx-glimpse'
import { previewProgram } from './program'

const ROW_WITHOUT_HEIGHT = /(<a:tr [^>]*\bh=")0"/g
/** The usual height of a row, in the format's own unit. */
const ROW_HEIGHT = 370_840

/** Decks that a program wrote leave the height of rows to the viewer; the renderer would draw them all in one place. */
function withRowHeights(deck: Uint8Array): Uint8Array {
  const slides = unzipSync(deck, { filter: ({ name }) => /^ppt\/slides\/[^/]+\.xml$/.test(name) })
  const changed = Object.entries(slides)
    .map(([name, xml]) => [name, strFromU8(xml)] as const)
    .filter(([, xml]) => xml.search(ROW_WITHOUT_HEIGHT) >= 0)
    .map(([name, xml]) => [name, strToU8(xml.replace(ROW_WITHOUT_HEIGHT, `$1${ROW_HEIGHT}"`))] as const)
  return changed.length ? zipSync({ ...unzipSync(deck), ...Object.fromEntries(changed) }, { level: 0 }) : deck
}

export default previewProgram(() => ({
  async open(file) {
    const deck = withRowHeights(new Uint8Array(await file.arrayBuffer()))
    const { slides } = await convertPptxToSvg(deck, { textOutput: 'text' })
    // Inside a picture no script runs and no link leads anywhere.
    const pictures = slides.map(({ svg }) => {
      const picture = new Image()
      const withFont = svg.replace('<svg ', '<svg lang="zh-CN" font-family="sans-serif" ')
      picture.src = URL.createObjectURL(new Blob([withFont], { type: 'image/svg+xml' }))
      return picture
    })
    document.body.replaceChildren(...pictures)
    await pictures[0]?.decode()
  },
}))
