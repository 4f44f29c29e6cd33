import { randomUUID } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { Hono, type Context } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { ok, refuse, type Env, type Family } from '../server'

interface StoredFile {
  name: string
  type: string
  bytes: Uint8Array<ArrayBuffer>
}

const MAX_BYTES = 200 * 1024 * 1024
const files = new Map<string, StoredFile>()

/** Files that are there from the start, each under its own name. */
const ready = `${import.meta.dirname}/../files/`

export function findFile(key: string): StoredFile | undefined {
  if (files.has(key)) return files.get(key)
  // Lists of files name them by the last part alone.
  if (!readdirSync(ready).includes(key)) return [...files].find(([path]) => path.endsWith(`/${key}`))?.[1]
  return { name: key, type: getMimeType(key) ?? 'application/octet-stream', bytes: new Uint8Array(readFileSync(ready + key)) }
}

const FETCH = '/client/storage/fetch/'

/** Answers the address. Conversations keep nothing else, so that it has to say the name. */
export function keepFile(name: string, bytes: Uint8Array<ArrayBuffer>, type = getMimeType(name) ?? ''): string {
  const folder = `${new Date().toISOString().slice(0, 7)}/${randomUUID()}`
  files.set(`${folder}/${name}`, { name, type, bytes })
  return `${FETCH}${folder}/${encodeURIComponent(name)}`
}

async function store(c: Context) {
  const { file } = await c.req.parseBody()
  if (!(file instanceof File)) return c.json(refuse('请选择要上传的文件'))
  if (!file.size) return c.json(refuse('不能上传空文件'))
  if (file.size > MAX_BYTES) return c.json(refuse('文件不能超过 200 MB'))
  const url = keepFile(file.name, new Uint8Array(await file.arrayBuffer()), file.type)
  return c.json(ok({ url, name: file.name, key: url.replace(FETCH, ''), size: file.size, fileType: file.type }))
}

export default {
  open: new Hono()
    .get('/client/storage/fetch/:key{.+}', c => {
      const file = findFile(c.req.param('key'))
      if (!file) return c.json(refuse('文件不存在', 404), 404)
      const { bytes, type } = file
      const headers = {
        'Content-Type': type || 'application/octet-stream',
        'X-Content-Type-Options': 'nosniff',
        // What people upload never runs as a page of this address.
        'Content-Security-Policy': 'sandbox',
        'Accept-Ranges': 'bytes',
      }
      // Players ask for parts.
      const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(c.req.header('range') ?? '') ?? []
      if (from === undefined) return c.body(bytes, 200, headers)
      const end = Math.min(Number(to || bytes.length - 1), bytes.length - 1)
      return c.body(bytes.slice(Number(from), end + 1), 206, {
        ...headers,
        'Content-Range': `bytes ${from}-${end}/${bytes.length}`,
      })
    })
    // Where web pages inside the app send files that name no address of their own.
    .post('/client/storage/webUpload', store),
  signedIn: new Hono<Env>().post('/client/storage/upload', store),
} satisfies Family
