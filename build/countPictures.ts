import type { Plugin } from 'vite'

const EACH_ALONE = 'if (maxImageSize !== -1 && w * h > maxImageSize) {'
/** A picture is drawn as large as what it lets shine through, if that is larger. */
const ALL_TOGETHER = `
  const layers = [dict, dict.get("SMask")?.dict, dict.get("Mask")?.dict].filter(layer => layer);
  const most = (...names) => Math.max(...layers.map(layer => layer.get(...names)));
  const dots = most("W", "Width") * most("H", "Height");
  this.room ??= maxImageSize;
  if (dots <= this.room) this.room -= dots;
  else {`

/** The renderer of PDFs asks of each picture alone whether it is too large; those of a page take a phone's memory together. */
export const countPictures = (): Plugin => ({
  name: 'count-pictures',
  transform: {
    filter: { id: /pdf\.worker\.mjs$/ },
    handler(code) {
      if (!code.includes(EACH_ALONE)) this.error('The renderer of PDFs measures its pictures in another way now')
      return { code: code.replace(EACH_ALONE, ALL_TOGETHER), map: null }
    },
  },
})
