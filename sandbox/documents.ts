import { Document, HeadingLevel, Packer, Paragraph, Table, TableCell, TableRow, WidthType } from 'docx'

/** Without most marks; the server knows all of them. */
const plainTextOf = (markdown: string): string => markdown.replace(/^(?:#+|[-*+]|>) +|\*\*|`/gm, '')

/** A text of the AI as a Word file, with its headings, lists and tables. */
export async function wordOf(markdown: string): Promise<Uint8Array<ArrayBuffer>> {
  const rowOf = (line: string) =>
    new TableRow({
      children: line
        .replace(/^\s*\||\|\s*$/g, '')
        .split('|')
        .map(cell => new TableCell({ children: [new Paragraph(plainTextOf(cell.trim()))] })),
    })
  const children = markdown
    .split(/\n(?![^\S\n]*\|)/)
    .map(block => block.trim())
    .filter(Boolean)
    .map(block => {
      const rows = block.split('\n').filter(line => line.includes('|') && /[^\s|:-]/.test(line))
      if (block.startsWith('|')) return new Table({ width: { size: 100, type: WidthType.PERCENTAGE }, rows: rows.map(rowOf) })
      const text = plainTextOf(block)
      if (/^#+ /.test(block)) return new Paragraph({ text, heading: HeadingLevel.HEADING_2 })
      return new Paragraph({ text, bullet: /^[-*+] /.test(block) ? { level: 0 } : undefined })
    })
  return new Uint8Array(await Packer.toBuffer(new Document({ sections: [{ children }] })))
}

const LINES = 42
const COLUMNS = 34

/** The same as a plain PDF, in a font that every reader brings along. */
export function pdfOf(markdown: string): Uint8Array<ArrayBuffer> {
  const withoutRules = plainTextOf(markdown).replace(/^\|[\s|:-]*\|\n|^\| *| *\|$/gm, '')
  const lines = withoutRules
    .replace(/ \| /g, '　')
    .split('\n')
    .flatMap(line => line.match(new RegExp(`.{1,${COLUMNS}}`, 'gu')) ?? [''])
  const pages = Array.from({ length: Math.ceil(lines.length / LINES) }, (_, i) => lines.slice(i * LINES, (i + 1) * LINES))
  const hex = (line: string) => Buffer.from(line, 'utf16le').swap16().toString('hex')
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, i) => `${6 + i * 2} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[4 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>/DW 1000/W[1 95 500]/FontDescriptor 5 0 R>>',
    '<</Type/FontDescriptor/FontName/STSong-Light/Flags 4/FontBBox[0 -200 1000 900]/ItalicAngle 0/Ascent 880/Descent -120/CapHeight 880/StemV 90>>',
    ...pages.flatMap((page, i) => {
      const text = `BT /F 14 Tf 18 TL 56 780 Td ${page.map(line => `<${hex(line)}> Tj T*`).join(' ')} ET`
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Resources<</Font<</F 3 0 R>>>>/Contents ${7 + i * 2} 0 R>>`,
        `<</Length ${text.length}>>stream\n${text}\nendstream
`,
      ]
    }),
  ]
  let file = '%PDF-1.4\n'
  const places = objects.map((object, i) => {
    const place = file.length
    file += `${i + 1} 0 obj${object}endobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const end = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}trailer<</Size ${objects.length + 1}/Root 1 0 R>>`
  return new Uint8Array(Buffer.from(`${file}${end}\nstartxref\n${file.length}\n%%EOF`))
}
