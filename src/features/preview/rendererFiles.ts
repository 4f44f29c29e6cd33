import { sendHttp } from '@/platform/http'

/** Character maps, symbol fonts and picture decoders of the PDF renderer, by name. */
const addresses = Object.fromEntries(
  Object.entries(
    import.meta.glob<string>(
      [
        '/node_modules/pdfjs-dist/cmaps/*.bcmap',
        '/node_modules/pdfjs-dist/wasm/{jbig2,openjpeg}.wasm',
        '/node_modules/pdfjs-dist/standard_fonts/Foxit{Symbol,Dingbats}.pfb',
      ],
      { eager: true, query: '?url&no-inline', import: 'default' },
    ),
  ).map(([path, address]) => [path.split('/').pop()!, address]),
)

export async function readRendererFile(name: string): Promise<Uint8Array> {
  const address = Object.hasOwn(addresses, name) && addresses[name]
  if (!address) throw new Error(`Unknown file ${name}`)
  const { data } = await sendHttp({ url: address, responseType: 'bytes' })
  return new Uint8Array(data as ArrayBuffer)
}
