import { decodeText } from './decodeText'
import { previewProgram } from './program'

export default previewProgram(host => ({
  async open(file) {
    const text = decodeText(await file.arrayBuffer())
    await host.update({ empty: !text })
    const view = document.createElement('pre')
    view.textContent = text
    document.body.replaceChildren(view)
  },
}))
