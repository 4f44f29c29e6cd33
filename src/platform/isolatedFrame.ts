/**
 * Frames for what comes from outside and needs a script to be shown. Their page has no origin, so the session is out of
 * reach; it has no network; and its one way out is a message port.
 */

/** The page of such a frame, for `<iframe sandbox="allow-scripts" :srcdoc="…">`. */
export function isolatedPage(styles: string): string {
  const nonce = Math.random().toString(36).slice(2)
  return `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8" />
    <meta
      http-equiv="Content-Security-Policy"
      content="default-src 'none'; script-src 'nonce-${nonce}' blob: 'wasm-unsafe-eval'; worker-src blob:;
        style-src 'unsafe-inline'; img-src data: blob:; font-src data: blob:"
    />
    <style>${styles}</style>
    <script nonce="${nonce}">
      addEventListener('message', async function start({ source, data, ports: [port] }) {
        if (source !== parent) return
        removeEventListener('message', start)
        try {
          const program = await import(URL.createObjectURL(new Blob([data], { type: 'text/javascript' })))
          program.default(port)
        } catch (error) {
          port.onmessage = ({ ports: [reply] }) => reply.postMessage({ problem: String(error) })
        }
      })
    </script>
  </head>
  <body></body>
</html>`
}

/** Runs the text of a module in the frame, once its page has loaded. The module's default function gets the port's other end. */
export function runIsolated(frame: HTMLIFrameElement, program: string): MessagePort {
  const { port1, port2 } = new MessageChannel()
  frame.contentWindow!.postMessage(program, '*', [port2])
  return port1
}
