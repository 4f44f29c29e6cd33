import { convertPptxToSvg } from 'pptx-glimpse'
import { previewProgram } from './program'

export default previewProgram(() => ({
  async open(file) {
    const { slides } = await convertPptxToSvg(new Uint8Array(await file.arrayBuffer()), { textOutput: 'text' })
    // Inside a picture no script runs and no link leads anywhere.
    const pictures = slides.map(({ svg }) => {
      const picture = new Image()
      picture.src = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
      return picture
    })
    document.body.replaceChildren(...pictures)
    await pictures[0]?.decode()
  },
}))
