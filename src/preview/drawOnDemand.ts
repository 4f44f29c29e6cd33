/**
 * Long documents are drawn in pieces: `more` draws the next one whenever the reader comes near `end`, and answers whether
 * anything is left. `start` begins anew.
 */
export function drawOnDemand(more: () => boolean): { end: Element; start: () => void } {
  const end = document.createElement('i')
  const reader = new IntersectionObserver(([entry]) => entry!.isIntersecting && draw(), { rootMargin: '1000px' })
  function draw() {
    reader.disconnect()
    // Asks again whether the end is near.
    if (more()) reader.observe(end)
  }
  return { end, start: draw }
}
