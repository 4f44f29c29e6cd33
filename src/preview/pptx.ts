import { convertPptxToSvg } from 'pptx-glimpse'
import { withParts } from './parts'
import { previewProgram } from './program'

const ROW_WITHOUT_HEIGHT = /(<a:tr [^>]*\bh=")0"/g
/** The usual height of a row, in the format's own unit. */
const ROW_HEIGHT = 370_840

const SLIDES_AND_DIAGRAMS = /^ppt\/(?:slides\/(?:_rels\/)?[^/]+\.(?:xml|rels)|diagrams\/drawing\d+\.xml)$/
const DIAGRAM = /<p:graphicFrame\b(?:(?!<\/p:graphicFrame>)[\s\S])*?<dgm:relIds\b[^>]*\br:dm="(\w+)"[\s\S]*?<\/p:graphicFrame>/g

/** A shape's style names the colour of its text, usually white on blue. */
const TEXT_COLOUR =
  /(<a:fontRef\b[^>]*[^/]>((?:(?!<\/a:fontRef>)[\s\S])+)<\/a:fontRef>\s*<\/p:style>\s*<p:txBody>(?:(?!<a:lstStyle|<\/p:sp>)[\s\S])*)<a:lstStyle\s*\/>/g
const COLOURED = '$1<a:lstStyle><a:lvl1pPr><a:defRPr><a:solidFill>$2</a:solidFill></a:defRPr></a:lvl1pPr></a:lstStyle>'

/** What the renderer leaves out although the deck says how it looks. */
function drawable(text: string, name: string, partOf: (name: string) => string): string {
  if (!/^ppt\/slides\/[^/]+$/.test(name)) return text
  const relations = partOf(name.replace('slides/', 'slides/_rels/') + '.rels')
  return (
    text
      // Decks that a program wrote leave the height of rows to the viewer; all would be drawn in one place.
      .replace(ROW_WITHOUT_HEIGHT, `$1${ROW_HEIGHT}"`)
      // A diagram brings its finished drawing along, whose file bears the number of its data.
      .replace(DIAGRAM, (frame, data: string) => {
        const [relation = ''] = relations.match(new RegExp(`<Relationship [^>]*\\bId="${data}"[^>]*>`)) ?? []
        const number = /data(\d+)\.xml/.exec(relation)?.[1]
        const shapes =
          /<\/dsp:nvGrpSpPr>\s*(?:<dsp:grpSpPr\s*\/>|<dsp:grpSpPr>[\s\S]*?<\/dsp:grpSpPr>)([\s\S]*)<\/dsp:spTree>/.exec(
            partOf(`ppt/diagrams/drawing${number}.xml`),
          )?.[1]
        const [, place, size] = /<p:xfrm[^>]*>\s*(<a:off [^>]*>)\s*(<a:ext [^>]*>)/.exec(frame) ?? []
        if (!shapes || !place || !size) return frame
        const inside = `<a:chOff x="0" y="0"/>${size.replace('a:ext', 'a:chExt')}`
        return `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="0" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm>${place}${size}${inside}</a:xfrm></p:grpSpPr>${shapes.replaceAll('dsp:', 'p:')}</p:grpSp>`
      })
      .replace(TEXT_COLOUR, COLOURED)
  )
}

export default previewProgram(() => ({
  async open(file) {
    const deck = withParts(new Uint8Array(await file.arrayBuffer()), SLIDES_AND_DIAGRAMS, drawable)
    const { slides } = await convertPptxToSvg(deck, { textOutput: 'text' })
    // Inside a picture no script runs and no link leads anywhere.
    const pictures = slides.map(({ svg }) => {
      const picture = new Image()
      const withFont = svg.replace('<svg ', '<svg lang="zh-CN" font-family="sans-serif" ')
      picture.src = URL.createObjectURL(new Blob([withFont], { type: 'image/svg+xml' }))
      return picture
    })
    document.body.replaceChildren(...pictures)
    await pictures[0]?.decode()
  },
}))
