import DOMPurify from 'dompurify'
import { HTML_TAGS } from './htmlTags'

const WEB = /^https?:\/\//i
const NUMBER = /^\d+$/
const ANY = /^/

/** The attributes that stay, as long as their value looks like this. Classes are the ones that the app itself gives. */
const ATTRIBUTES: Readonly<Record<string, RegExp>> = {
  href: /^(?:https?:\/\/|mailto:)/i,
  src: WEB,
  alt: ANY,
  class: /^(?:(?:qz-(?:picture|semantic-tag|core|mem|detail|max-title|max-ol|sub) ?)+|table-scroll-container|language-\w+)$/,
  'data-language': /^\w+$/,
  'data-picture': WEB,
  role: /^button$/,
  tabindex: /^0$/,
  start: NUMBER,
  value: NUMBER,
  colspan: NUMBER,
  rowspan: NUMBER,
  loading: /^lazy$/,
}

/** What people give their own texts. Nothing of it moves or covers anything. */
const PLAIN_STYLE = /^\s*(?:(?:background-)?color|text-(?:align|decoration)|font-(?:weight|style))\s*:\s*[\w#(),.%\s-]+$/i

interface Cleaning {
  /** Keeps the colours and the like that people have given their text. */
  styled?: boolean
  /** What stands in place of a picture until the user wants to see it; undefined for one that is fetched at once. */
  offerPicture?: (address: string) => string | undefined
}
let cleaning: Cleaning = {}

const cleaner = DOMPurify()
cleaner.setConfig({ ALLOWED_TAGS: HTML_TAGS })
cleaner.addHook('uponSanitizeAttribute', (_, attribute) => {
  if (attribute.attrName === 'style' && cleaning.styled) {
    attribute.attrValue = attribute.attrValue
      .split(';')
      .filter(rule => PLAIN_STYLE.test(rule))
      .join(';')
    attribute.keepAttr = !!attribute.attrValue
    return
  }
  attribute.keepAttr = attribute.forceKeepAttr =
    Object.hasOwn(ATTRIBUTES, attribute.attrName) && ATTRIBUTES[attribute.attrName]!.test(attribute.attrValue)
})

cleaner.addHook('afterSanitizeAttributes', node => {
  const address = node.nodeName === 'IMG' && node.getAttribute('src')
  const offer = address && cleaning.offerPicture?.(address)
  if (!offer) return
  const button = node.ownerDocument.createElement('span')
  for (const [name, value] of Object.entries({ class: 'qz-picture', role: 'button', tabindex: '0', 'data-picture': address }))
    button.setAttribute(name, value)
  button.textContent = offer
  node.replaceWith(button)
})

/** HTML from outside without anything that could run, leave the app unasked or cover it. */
export function cleanHtml(html: string, how: Cleaning = {}): string {
  cleaning = how
  return cleaner.sanitize(html)
}
