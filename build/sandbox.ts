import type { Server } from 'node:http'
import { fileURLToPath } from 'node:url'
import { getRequestListener } from '@hono/node-server'
import { runnerImport, type Connect, type Plugin } from 'vite'

type Sandbox = typeof import('../sandbox/index')

const ENTRY = '/sandbox/index.ts'
const BASE = '/sandbox'
const root = fileURLToPath(new URL('..', import.meta.url))

/** Serves the local stand-in for the server beside the app, in development and in preview. */
export function sandbox(): Plugin {
  const serve = (middlewares: Connect.Server, httpServer: unknown, load: () => Promise<Sandbox>) => {
    middlewares.use((request, response, next) => {
      if (!request.url?.startsWith(`${BASE}/`)) return next()
      request.url = request.url.slice(BASE.length)
      // Pictures that ship with the app also stand on the server.
      if (request.url.startsWith('/static/')) return next()
      load().then(({ app }) => getRequestListener(app.fetch, { overrideGlobalObjects: false })(request, response), next)
    })
    ;(httpServer as Server | null)?.on('upgrade', (request, stream, head) => {
      if (request.url?.startsWith(`${BASE}/`)) void load().then(({ openSocket }) => openSocket(request, stream, head, BASE))
    })
  }
  return {
    name: 'sandbox',
    // Development takes every change of the sandbox at once; what its other modules remember stays.
    configureServer: server =>
      serve(server.middlewares, server.httpServer, () => server.ssrLoadModule(ENTRY) as Promise<Sandbox>),
    configurePreviewServer: async server => {
      const { module } = await runnerImport<Sandbox>(ENTRY, {
        root,
        configFile: false,
        resolve: { alias: { '@': `${root}src` } },
      })
      serve(server.middlewares, server.httpServer, async () => module)
    },
  }
}
