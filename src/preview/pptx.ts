import { convertPptxToSvg, type SvgConversionReport } from 'pptx-glimpse'
import { drawOnDemand } from './drawOnDemand'
import { pack, unpack } from './officeFile'
import { dropHugePictures } from './pictures'
import { previewProgram, type DocumentView } from './program'
import { cutIntoSlides, hasMoreThanDrawn } from './slideParts'

/** Pictures of this kind are handed on to the browser, which cannot draw them. */
const UNKNOWN_PICTURE = 'data:image/tiff'

const isWhole = ({ slides, diagnostics, supportCoverage: { overall } }: SvgConversionReport) =>
  !overall.skippedElements &&
  !overall.unresolvedElements &&
  !diagnostics.some(({ code }) => code === 'renderer.image.metafile-conversion') &&
  !slides.some(({ svg }) => svg.includes(UNKNOWN_PICTURE))

/** Inside a picture no script runs and no link leads anywhere. */
async function pictureOf(svg: string): Promise<HTMLImageElement> {
  const picture = new Image()
  const withFont = svg.replace('<svg ', '<svg lang="zh-CN" font-family="sans-serif" ')
  picture.src = URL.createObjectURL(new Blob([withFont], { type: 'image/svg+xml' }))
  await picture.decode()
  return picture
}

export default previewProgram(host => ({
  async open(file) {
    const parts = await unpack(new Uint8Array(await file.arrayBuffer()))
    let missing: DocumentView['missing'] = (await dropHugePictures(parts)) ? 'pictures' : undefined
    const slides = cutIntoSlides(parts)
    const { end, start } = drawOnDemand(async () => {
      try {
        const { value, done } = slides.next()
        if (done) return false
        const report = await convertPptxToSvg(pack(value), { textOutput: 'text' })
        for (const { svg } of report.slides) end.before(await pictureOf(svg))
        if (!isWhole(report) || hasMoreThanDrawn(value)) missing ??= 'pictures'
      } catch (error) {
        if (!end.previousSibling) throw error
        missing = 'words'
      }
      await host.update({ missing })
      return true
    })
    document.body.replaceChildren(end)
    await start()
  },
}))
