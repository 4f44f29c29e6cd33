import DOMPurify from 'dompurify'

/** The only tags that text from outside may hold. */
export const HTML_TAGS = [
  'a b blockquote br code del div em h1 h2 h3 h4 h5 h6 hr i img ins li mark ol p pre s small span strong sub sup',
  'table tbody td tfoot th thead tr u ul',
].flatMap(names => names.split(' '))

const WEB = /^https?:\/\//i
const NUMBER = /^\d+$/
const ANY = /^/

/** The attributes that stay, as long as their value looks like this. Classes are the ones that the app itself gives. */
const ATTRIBUTES: Readonly<Record<string, RegExp>> = {
  href: /^(?:https?:\/\/|mailto:)/i,
  src: WEB,
  alt: ANY,
  class: /^(?:(?:qz-(?:semantic-tag|core|mem|detail|max-title|max-ol) ?)+|table-scroll-container|language-\w+)$/,
  'data-language': /^\w+$/,
  start: NUMBER,
  colspan: NUMBER,
  rowspan: NUMBER,
  loading: /^lazy$/,
}

/** What people give their own texts. Nothing of it moves or covers anything. */
const PLAIN_STYLE = /^\s*(?:(?:background-)?color|text-(?:align|decoration)|font-(?:weight|style))\s*:\s*[\w#(),.%\s-]+$/i
let keepsStyles = false

const cleaner = DOMPurify()
cleaner.setConfig({ ALLOWED_TAGS: HTML_TAGS })
cleaner.addHook('uponSanitizeAttribute', (_, attribute) => {
  if (attribute.attrName === 'style' && keepsStyles) {
    attribute.attrValue = attribute.attrValue
      .split(';')
      .filter(rule => PLAIN_STYLE.test(rule))
      .join(';')
    attribute.keepAttr = !!attribute.attrValue
    return
  }
  attribute.keepAttr = attribute.forceKeepAttr = !!ATTRIBUTES[attribute.attrName]?.test(attribute.attrValue)
})

/** HTML from outside without anything that could run, leave the app unasked or cover it; `styled` with its colours and the like. */
export function cleanHtml(html: string, styled = false): string {
  keepsStyles = styled
  return cleaner.sanitize(html)
}
