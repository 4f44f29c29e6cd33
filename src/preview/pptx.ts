import { convertPptxToSvg, type SvgConversionReport } from 'pptx-glimpse'
import { pack, unpack } from './officeFile'
import { dropHugePictures } from './pictures'
import { previewProgram } from './program'
import { makeSlidesDrawable } from './slideParts'

/** Pictures of this kind are handed on to the browser, which cannot draw them. */
const UNKNOWN_PICTURE = 'data:image/tiff'

const isWhole = ({ slides, diagnostics, supportCoverage: { overall } }: SvgConversionReport) =>
  !overall.skippedElements &&
  !overall.unresolvedElements &&
  !diagnostics.some(({ code }) => code === 'renderer.image.metafile-conversion') &&
  !slides.some(({ svg }) => svg.includes(UNKNOWN_PICTURE))

export default previewProgram(host => ({
  async open(file) {
    const parts = await unpack(new Uint8Array(await file.arrayBuffer()))
    const hasDropped = await dropHugePictures(parts)
    makeSlidesDrawable(parts)
    const report = await convertPptxToSvg(pack(parts), { textOutput: 'text' })
    // Inside a picture no script runs and no link leads anywhere.
    const pictures = report.slides.map(({ svg }) => {
      const picture = new Image()
      const withFont = svg.replace('<svg ', '<svg lang="zh-CN" font-family="sans-serif" ')
      picture.src = URL.createObjectURL(new Blob([withFont], { type: 'image/svg+xml' }))
      return picture
    })
    document.body.replaceChildren(...pictures)
    await pictures[0]?.decode()
    await host.update({ missing: hasDropped || !isWhole(report) ? 'pictures' : undefined })
  },
}))
