/** The text in up to three parts, of which the one that equals the keyword is marked. */
export function highlightSegments(text: string, keyword: string): { text: string; marked: boolean }[] {
  const at = keyword ? text.indexOf(keyword) : -1
  if (at < 0) return [{ text, marked: false }]
  const parts = [
    { text: text.slice(0, at), marked: false },
    { text: keyword, marked: true },
    { text: text.slice(at + keyword.length), marked: false },
  ]
  return parts.filter(part => part.text)
}
