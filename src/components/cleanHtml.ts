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

const cleaner = DOMPurify()
cleaner.setConfig({ ALLOWED_TAGS: HTML_TAGS })
cleaner.addHook('uponSanitizeAttribute', (_, attribute) => {
  attribute.keepAttr = attribute.forceKeepAttr = !!ATTRIBUTES[attribute.attrName]?.test(attribute.attrValue)
})

/** HTML from outside without anything that could run, leave the app unasked or cover it. */
export const cleanHtml = (html: string): string => cleaner.sanitize(html)
