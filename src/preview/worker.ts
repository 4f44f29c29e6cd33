export const scriptUrl = (code: string): string => URL.createObjectURL(new Blob([code], { type: 'text/javascript' }))

/** A page without origin may start no module as a worker, but a plain script that loads it. */
export function startWorker(code: string): MessagePort {
  const { port1, port2 } = new MessageChannel()
  const start = `onmessage = async ({ ports: [port] }) => (await import('${scriptUrl(code)}')).default(port)`
  new Worker(scriptUrl(start)).postMessage(undefined, [port2])
  return port1
}
