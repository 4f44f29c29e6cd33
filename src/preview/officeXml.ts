import { strFromU8, strToU8 } from 'fflate'
import type { Parts } from './officeFile'

// The texts of office files are looked through by the plain names of their elements: prefixes differ from program to program.

/** Drawing more at once would stop a phone, and with it the whole app, for minutes. */
const MOST_TAGS = 300_000
const MOST_LETTERS = 10_000_000

export function countTags(text: string): number {
  let tags = 0
  for (let at = text.indexOf('<'); at !== -1; at = text.indexOf('<', at + 1)) tags++
  return tags
}

export function parseXml(text: string): Document {
  if (countTags(text) > MOST_TAGS || text.length > MOST_LETTERS) throw new Error('Too large')
  return new DOMParser().parseFromString(text, 'text/xml')
}

export const readXml = (parts: Parts, name: string): Document => parseXml(parts[name] ? strFromU8(parts[name]) : '<none/>')

export function writeXml(parts: Parts, name: string, xml: Document): void {
  parts[name] = strToU8(new XMLSerializer().serializeToString(xml))
}

export const valueOf = (element: Element | null | undefined, name = 'val'): string | undefined =>
  Array.from(element?.attributes ?? []).find(({ localName }) => localName === name)?.value

/** Elements of these names, each inside the one before it, of the same kind as the given one. */
export function create(like: Element, [name, ...inner]: string[], ...children: (Node | string)[]): Element {
  const element = like.ownerDocument.createElementNS(like.namespaceURI, like.prefix ? `${like.prefix}:${name}` : name!)
  element.append(...(inner.length ? [create(like, inner, ...children)] : children))
  return element
}

/** What stands there in two forms: the second is the one that everybody can draw. */
export function chooseForm(both: Element): void {
  both.replaceWith(...(both.querySelector(':scope > Fallback') ?? both.firstElementChild!).childNodes)
}
