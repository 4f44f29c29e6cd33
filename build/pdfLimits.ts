import type { Plugin } from 'vite'

/** What the renderer of PDFs does, and what it does here: a small file can draw more than any phone holds. */
const CHANGES = {
  // It asks of each picture alone whether it is too large, not of all on a page. One is drawn as large as what it lets shine through.
  'if (maxImageSize !== -1 && w * h > maxImageSize) {': `
    const layers = [dict, dict.get("SMask")?.dict, dict.get("Mask")?.dict].filter(layer => layer);
    const most = (...names) => Math.max(...layers.map(layer => layer.get(...names)));
    const dots = most("W", "Width") * most("H", "Height");
    this.room ??= maxImageSize;
    if (dots <= this.room) this.room -= dots;
    else {`,
  // Drawings may stand in each other, ten in each of ten. Too long a page ends early.
  'let stop, i, ii, cs, name, isValidName;': `
    let stop, i, ii, cs, name, isValidName;
    if (operatorList.totalLength > 300_000) {
      warn("The image of this page is too long");
      closePendingRestoreOPS();
      resolve();
      return;
    }`,
  // A pattern is drawn once for each of its steps that its own picture covers, which may be without an end.
  'const tilingType = dict.get("TilingType");': `
    const covers = (from, to, step) => 1 + (bbox[to] - bbox[from]) / Math.abs(step);
    if (covers(0, 2, xstep) * covers(1, 3, ystep) > 10_000) throw new FormatError("The image of a pattern is too long");
    const tilingType = dict.get("TilingType");`,
}

export const pdfLimits = (): Plugin => ({
  name: 'pdf-limits',
  transform: {
    filter: { id: /pdf\.worker\.mjs$/ },
    handler(code) {
      for (const [old, changed] of Object.entries(CHANGES)) {
        if (!code.includes(old)) this.error(`The renderer of PDFs has no more "${old}"`)
        code = code.replace(old, changed)
      }
      return { code, map: null }
    },
  },
})
