import DOMPurify from 'dompurify'

/** Markup made from a file, without whatever could run. */
export const cleanFragment = (html: string): DocumentFragment => DOMPurify.sanitize(html, { RETURN_DOM_FRAGMENT: true })!
