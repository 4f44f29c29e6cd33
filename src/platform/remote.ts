type Calls = Record<string, (...args: never[]) => unknown>

/** The functions of the other side, each answering with a promise. */
export type Remote<T> = {
  [K in keyof T]: T[K] extends (...args: infer Args) => infer Answer ? (...args: Args) => Promise<Awaited<Answer>> : never
}

/** Lets the other side of a message port call these functions. */
export function serve(port: MessagePort, calls: object): void {
  port.onmessage = async ({ data: { name, args }, ports: [reply] }: MessageEvent<{ name: string; args: never[] }>) => {
    try {
      if (!Object.hasOwn(calls, name)) throw new Error(`Nothing answers to ${name}`)
      reply!.postMessage({ answer: await (calls as Calls)[name]!(...args) })
    } catch (error) {
      reply!.postMessage({ problem: error instanceof Error ? error.message : String(error) })
    }
  }
}

/** Calls functions on the other side of a message port; what they throw arrives with its message. */
export const remote = <T extends object>(port: MessagePort | Worker): Remote<T> =>
  new Proxy({} as Remote<T>, {
    get:
      (_, name) =>
      (...args: unknown[]) =>
        new Promise((resolve, reject) => {
          const { port1, port2 } = new MessageChannel()
          // A worker that has broken down answers no more.
          const giveUp = () => reject(new Error('No answer'))
          port.addEventListener('error', giveUp, { once: true })
          port1.onmessage = ({ data }: MessageEvent<{ answer?: unknown; problem?: string }>) => {
            port1.close()
            port.removeEventListener('error', giveUp)
            if (data.problem === undefined) resolve(data.answer)
            else reject(new Error(data.problem))
          }
          port.postMessage({ name, args }, [port2])
        }),
  })
