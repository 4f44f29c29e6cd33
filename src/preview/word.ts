import DOMPurify from 'dompurify'
import { renderAsync } from 'docx-preview'
import { withParts } from './parts'
import { previewProgram } from './program'

const TEXTS = /^word\/(?:document|header\d*|footer\d*)\.xml$/
/** One picture in two forms, of which the renderer knows neither; the second is the one that everybody can draw. */
const PICTURE_IN_TWO_FORMS =
  /<(\w+):AlternateContent\b[^>]*>\s*<\1:Choice\b[^>]*>\s*<pic:blipFill[\s\S]*?<\1:Fallback\b[^>]*>\s*(<pic:blipFill[\s\S]*?)<\/\1:Fallback>\s*<\/\1:AlternateContent>/g

const drawable = (text: string) =>
  text
    .replace(PICTURE_IN_TWO_FORMS, '$2')
    .replace(/(<\/?v:)group\b/g, '$1shape')
    // Left, middle and right of a header.
    .replace(/<w:ptab\b[^>]*>/g, '<w:tab/>')
    // Words that stand in a frame of their own: marked ones, moved ones, and those with their sound above.
    .replace(/<\/?w:customXml\b[^>]*>/g, '')
    .replace(/(<\/?w:)moveTo\b/g, '$1ins')
    .replace(/<w:ruby>[\s\S]*?<w:rubyBase>([\s\S]*?)<\/w:rubyBase>\s*<\/w:ruby>/g, '</w:r>$1<w:r>')

/** Ticks, boxes and bullets are letters of fonts that phones lack. */
const SIGNS: Record<string, string> = {
  '\uF0FE': '☑',
  '\uF052': '☑',
  '\uF0FD': '☒',
  '\uF0A8': '□',
  '\uF06F': '□',
  '\uF0A3': '□',
  '\uF0FC': '✓',
  '\uF0FB': '✗',
  '\uF0B7': '•',
  '\uF06C': '●',
  '\uF06E': '■',
  '\uF0A7': '▪',
  '\uF075': '◆',
  '\uF076': '❖',
  '\uF0D8': '➢',
  '\uF028': '☎',
  '\uF02A': '✉',
  '\uF0E0': '→',
}
/** The font "Symbol" has others in the same places: "≤" where "Wingdings" has a box. */
const MATHS: Record<string, string> = {}
for (const [first, signs] of [
  [0xf020, ' !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼'],
  [0xf0a3, '≤⁄∞'],
  [0xf0b0, '°±″≥×∝∂•÷≠≡≈'],
] as const)
  for (const [i, sign] of [...signs].entries()) MATHS[String.fromCharCode(first + i)] = sign

const withKnownSigns = (text: string, signs: Record<string, string>, other?: string) =>
  text.replace(/[\uF000-\uF0FF]/g, sign => signs[sign] ?? other ?? sign)

function nameSigns(styles: HTMLElement) {
  // Bullets stand in the styles of their lists.
  for (const style of styles.querySelectorAll('style')) style.textContent = withKnownSigns(style.textContent, SIGNS, '•')
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (!/[\uF000-\uF0FF]/.test(text.data)) continue
    const isMaths = /^"?Symbol\b/.test(getComputedStyle(text.parentElement!).fontFamily)
    text.data = withKnownSigns(text.data, isMaths ? MATHS : SIGNS)
  }
}

/** Indents are measured on a page of paper; here they take the same part of a narrower one. */
function narrowIndents(section: HTMLElement, styles: Iterable<CSSStyleDeclaration>) {
  const ratio = section.clientWidth / ((parseFloat(section.style.width) * 4) / 3)
  if (!(ratio < 1)) return
  for (const style of styles)
    for (const name of ['margin-inline-start', 'margin-inline-end', 'text-indent']) {
      const width = style.getPropertyValue(name)
      if (parseFloat(width)) style.setProperty(name, `calc(${width} * ${ratio.toFixed(3)})`)
    }
}

export default previewProgram(() => ({
  async open(file) {
    const styles = document.head.appendChild(document.createElement('div'))
    await renderAsync(withParts(new Uint8Array(await file.arrayBuffer()), TEXTS, drawable), document.body, styles, {
      ignoreHeight: true,
      useBase64URL: true,
      experimental: true,
      renderAltChunks: false,
    })
    // Words in boxes stand in a drawing, which the cleaning empties: they move into the text before it.
    for (const box of document.querySelectorAll('foreignObject')) box.closest('svg')?.before(...box.childNodes)
    DOMPurify.sanitize(document.body, { IN_PLACE: true })
    // Pictures in formats that only one system draws: some have failed already, others will.
    for (const picture of document.querySelectorAll('img')) if (picture.complete && !picture.naturalWidth) picture.remove()
    document.addEventListener('error', ({ target }) => target instanceof HTMLImageElement && target.remove(), true)

    nameSigns(styles)
    const section = document.querySelector<HTMLElement>('section.docx')
    if (!section) return
    const rules = [...document.styleSheets].flatMap(sheet => [...sheet.cssRules])
    narrowIndents(section, [
      ...rules.flatMap(rule => (rule instanceof CSSStyleRule ? rule.style : [])),
      ...[...document.querySelectorAll<HTMLElement>('[style*="margin-inline"], [style*="text-indent"]')].map(
        ({ style }) => style,
      ),
    ])
  },
}))
