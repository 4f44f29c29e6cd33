import { decodeText } from './decodeText'
import { drawOnDemand } from './drawOnDemand'
import { previewProgram } from './program'

export default previewProgram(host => ({
  async open(file) {
    const text = decodeText(await file.arrayBuffer())
    await host.update({ empty: !text })
    const view = document.createElement('pre')
    const pieces = text.matchAll(/.{1,50000}/gsu)
    const { end, start } = drawOnDemand(() => {
      const { value, done } = pieces.next()
      if (!done) view.append(value[0])
      return !done
    })
    document.body.replaceChildren(view, end)
    await start()
  },
}))
