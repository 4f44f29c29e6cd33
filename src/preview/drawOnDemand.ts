export interface Drawing {
  /** Stands behind what is drawn, and shows that more follows. */
  end: Element
  /** Draws the first piece, also when something else is to be drawn from now on. */
  start: () => Promise<void>
  /** Draws on, wherever the reader is, until this is true or nothing is left. */
  drawUntil: (isThere: () => boolean) => Promise<void>
}

/** Long documents are drawn in pieces: `more` draws the next one when the reader comes near, and answers whether any is left. */
export function drawOnDemand(more: () => boolean | Promise<boolean>): Drawing {
  const end = document.createElement('i')
  let drawing = Promise.resolve()
  // Without a root of its own a frame from elsewhere has no margin.
  const reader = new IntersectionObserver(([entry]) => void (entry!.isIntersecting && draw()), {
    root: document,
    rootMargin: '3000px',
  })
  async function drawNext() {
    reader.disconnect()
    end.hidden = !(await more())
    // Asks again whether the end is near.
    reader.observe(end)
  }
  const draw = () => (drawing = drawing.then(drawNext, drawNext))
  return {
    end,
    start: draw,
    async drawUntil(isThere) {
      while (!isThere() && !end.hidden) {
        await draw()
        // Others have their turn between the pieces.
        await new Promise(resolve => setTimeout(resolve))
      }
    },
  }
}
