import { Hono } from 'hono'
import { streamSSE } from 'hono/streaming'
import { ok, refuse, type Env, type Family } from '../server'
import { accountOfPhone, type Account } from '../world'

export interface PushMessage {
  title: string
  text: string
  /** What a tap leads to, in any of the forms that the push service hands it over. */
  [field: string]: unknown
}

type Deliver = (message: PushMessage) => void

/** Who signed in last on each phone. */
const owners = new Map<string, Account>()
const connected = new Map<string, Deliver>()
const waiting = new Map<string, PushMessage[]>()

/** Reaches the phone now, or when it next listens. */
function deliver(device: string, message: PushMessage): void {
  const send = connected.get(device)
  if (send) send(message)
  else waiting.set(device, [...(waiting.get(device) ?? []), message])
}

/** False while no phone of the account is known. */
export function sendPush(account: Account, message: PushMessage): boolean {
  const devices = [...owners].filter(([, owner]) => owner === account).map(([device]) => device)
  for (const device of devices) deliver(device, message)
  return devices.length > 0
}

export default {
  open: new Hono()
    .get('/push/:device', c =>
      streamSSE(c, async stream => {
        const device = c.req.param('device')
        const send: Deliver = message => void stream.writeSSE({ data: JSON.stringify(message) })
        connected.set(device, send)
        waiting.get(device)?.forEach(send)
        waiting.delete(device)
        await new Promise<void>(resolve => stream.onAbort(resolve))
        if (connected.get(device) === send) connected.delete(device)
      }),
    )
    /** Sends a notification as the company's staff would, to a phone number's account or to a bare device. */
    .post('/control/push', async c => {
      const { phone = '', device, ...message } = await c.req.json<PushMessage & { phone?: string; device?: string }>()
      const account = accountOfPhone(phone)
      if (device) deliver(device, message)
      return c.json(device || (account && sendPush(account, message)) ? ok() : refuse('没有可推送的设备'))
    }),
  signedIn: new Hono<Env>().post('/client/login/saveCid', c => {
    const { userId, cid } = c.req.query()
    const { account } = c.var
    if (Number(userId) !== account.id) return c.json(refuse('推送绑定失败'))
    if (cid) owners.set(cid, account)
    else for (const [device, owner] of owners) if (owner === account) owners.delete(device)
    return c.json(ok())
  }),
} satisfies Family
