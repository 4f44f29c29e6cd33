import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { Hono, type Context } from 'hono'
import { WebSocketServer, type WebSocket } from 'ws'
import { numberOf } from '@/core/answer'
import { pause } from '@/platform/pause'
import { HEADER_PROTOCOL } from '@/platform/socket'
import { accountOfToken, site, type Account } from './world'

export interface Env {
  Variables: {
    /** The signed-in account; set on every path but the open ones. */
    account: Account
  }
}

export type Call = Context<Env>

/** One family of paths; `open` and `openSockets` hold those that need no sign-in. */
export interface Family {
  open?: Hono
  signedIn?: Hono<Env>
  sockets?: Record<string, SocketHandler>
  openSockets?: Record<string, (socket: WebSocket) => void>
}

export const ok = (data: unknown = null, more: object = {}) => ({ code: 200, msg: '操作成功', data, ...more })
export const refuse = (msg: string, code = 500) => ({ code, msg, data: null })

/** One page of a list, the first by default. Pages count from 1. */
export function pageOf<T>(rows: readonly T[], page: unknown, pageSize: unknown): T[] {
  const size = numberOf(pageSize, 10)
  const from = (numberOf(page, 1) - 1) * size
  return rows.slice(from, from + size)
}

/** `params` are the parts of the path that its pattern names with ":". */
type SocketHandler = (socket: WebSocket, params: Record<string, string>, account: Account) => void

/** What a test wants to go wrong, once or several times. */
interface Fault {
  /** Part of the path. */
  path: string
  /** Only for requests of this account. */
  accountId?: number
  status?: number
  body?: unknown
  delay?: number
  times: number
}

const faults: Fault[] = []

function takeFault(path: string, accountId?: number): Fault | undefined {
  const fault = faults.find(f => path.includes(f.path) && (f.accountId === undefined || f.accountId === accountId))
  if (fault && --fault.times <= 0) faults.splice(faults.indexOf(fault), 1)
  return fault
}

const tokenOf = (headers: { get(name: string): string | null | undefined }): string =>
  headers.get('satoken') ?? headers.get('authorization') ?? ''

export function createServer(families: readonly Family[]): Hono<Env> {
  const app = new Hono<Env>()

  app.post('/control/faults', async c => {
    faults.push({ times: 1, ...(await c.req.json<Partial<Fault> & { path: string }>()) })
    return c.json(ok())
  })

  app.use('*', async (c, next) => {
    site.origin = new URL(c.req.url).origin
    const fault = takeFault(c.req.path, accountOfToken(tokenOf(c.req.raw.headers))?.id)
    if (fault?.delay) await pause(fault.delay)
    if (fault?.status || fault?.body)
      return c.json((fault.body ?? refuse('服务器开小差了')) as object, (fault.status ?? 200) as 200)
    await next()
  })

  for (const { open } of families) if (open) app.route('/', open)

  app.use('*', async (c, next) => {
    const account = accountOfToken(tokenOf(c.req.raw.headers))
    if (!account) return c.json({ code: 401, message: '登录已过期，请重新登录' }, 401)
    c.set('account', account)
    await next()
  })

  for (const { signedIn } of families) if (signedIn) app.route('/', signedIn)
  return app
}

/** The headers of a socket; a browser had to send them in the subprotocol list. */
function socketHeaders(request: IncomingMessage): Map<string, string> {
  const [name, value = ''] = (request.headers['sec-websocket-protocol'] ?? '').split(/,\s*/)
  if (name !== HEADER_PROTOCOL) return new Map(Object.entries(request.headers as Record<string, string>))
  const headers = JSON.parse(Buffer.from(value, 'base64url').toString()) as Record<string, string>
  return new Map(Object.entries(headers).map(([key, text]) => [key.toLowerCase(), text]))
}

function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const [wanted, given] = [pattern.split('/'), path.split('/')]
  if (wanted.length !== given.length) return undefined
  const params: Record<string, string> = {}
  for (const [i, part] of wanted.entries()) {
    if (part.startsWith(':')) params[part.slice(1)] = decodeURIComponent(given[i]!)
    else if (part !== given[i]) return undefined
  }
  return params
}

const sockets = new WebSocketServer({
  noServer: true,
  handleProtocols: protocols => (protocols.has(HEADER_PROTOCOL) ? HEADER_PROTOCOL : false),
})

/** Opens the socket of the family that answers the path; all but the open ones ask for the token of an account. */
export function upgrade(request: IncomingMessage, stream: Duplex, head: Buffer, base: string, families: readonly Family[]): void {
  const { pathname, searchParams } = new URL(request.url!, 'http://sandbox')
  const path = pathname.slice(base.length)
  site.api = `http://${request.headers.host}${base}`
  const account = accountOfToken(tokenOf(socketHeaders(request)) || (searchParams.get('token') ?? ''))
  const refused = takeFault(path, account?.id)?.status
  const open = families.find(family => family.openSockets?.[path])?.openSockets?.[path]
  if (open && !refused) return sockets.handleUpgrade(request, stream, head, open)
  for (const [pattern, handle] of families.flatMap(family => Object.entries(family.sockets ?? {}))) {
    const params = matchPath(pattern, path)
    if (!params || !account || refused) continue
    return sockets.handleUpgrade(request, stream, head, socket => handle(socket, params, account))
  }
  stream.end(`HTTP/1.1 ${refused ?? (account ? 404 : 401)} Refused\r\n\r\n`)
}
