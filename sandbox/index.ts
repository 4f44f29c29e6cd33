import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { createServer, upgrade, type Family } from './server'

/** Every file of `api/` answers one family of paths, named as its caller in `src/api/`. */
const families = Object.values(import.meta.glob<Family>('./api/*.ts', { eager: true, import: 'default' }))

export const app = createServer(families)

export const openSocket = (request: IncomingMessage, stream: Duplex, head: Buffer, base: string): void =>
  upgrade(request, stream, head, base, families)
