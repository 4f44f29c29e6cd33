import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import type { WebSocket } from 'ws'
import { saveLoginTokens } from '@/core/sessionLife'
import type { Socket, SocketOptions } from '@/platform/socket'
import { storage } from '@/platform/storage'
import { getAgentCommonSocket } from '@/realtime/channels'
import { streamAgentChat } from '@/realtime/streamAgentChat'
import { demoAccount } from '../world'
import { pause } from '@/platform/pause'
import { randomFrom, setWeather } from './line'
import { push, servePushes } from './pushes'
import { serveTurns, turnsOf } from './turns'

/** A connection that leads straight into the sandbox: its near end is the server's socket. */
class Wire extends EventEmitter {
  readonly OPEN = 1
  readyState = 0

  constructor(private readonly phone: SocketOptions) {
    super()
    setTimeout(() => {
      if (this.readyState !== 0) return
      this.readyState = 1
      const [kind, , sessionId] = phone.url.split('/ws/agent/')[1]!.split('/')
      if (kind === 'chat') serveTurns(this as unknown as WebSocket, demoAccount)
      else servePushes(this as unknown as WebSocket, sessionId!, demoAccount)
      phone.onOpen?.()
    }, 5)
  }

  /** Frames need a millisecond, and get lost when the wire breaks meanwhile. */
  carry(arrive: () => void): boolean {
    if (this.readyState === 1) setTimeout(() => this.readyState === 1 && arrive(), 1)
    return this.readyState === 1
  }

  send = (text: string) => this.carry(() => this.phone.onMessage?.(text))
  close = () => this.end(1000)
  terminate = () => this.end(1006)

  private end(code: number): void {
    if (this.readyState === 3) return
    this.readyState = 3
    this.emit('close')
    setTimeout(() => this.phone.onClose?.(code, ''), 1)
  }
}

function openSocket(phone: SocketOptions): Socket {
  const wire = new Wire(phone)
  return {
    send: data => wire.carry(() => wire.emit('message', data)),
    close: wire.close,
    isOpen: () => wire.readyState === 1,
    bufferedAmount: () => 0,
  }
}

vi.mock('@/platform/socket', async original => ({ ...(await original<object>()), openSocket }))

const COUNT = 1000
const MEMORY_ID = '1'

test('a bad network loses, doubles and mixes up nothing', { timeout: 30_000 }, async () => {
  const errors = vi.fn()
  vi.stubGlobal('reportError', errors)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  saveLoginTokens({ satoken: 'token' })
  storage.set('clientInfo', { clientAccountId: demoAccount.id })
  setWeather(demoAccount, { drop: 0.02, delay: 200, repeat: 0.05, reorder: 0.05, seed: 7 })
  const random = randomFrom(11)

  /** One question, which every fifth user does not wait for: half of those stop it, the others just ask the next. */
  const ask = async (number: number) => {
    const wanted = `${random() < 0.2 ? 'end' : ''}第 ${number} 个回答：${'稳扎稳打，步步为营。'.repeat(random() * 6)}`
    const question = `复述：${wanted}`
    const asked = { question, wanted, received: '', ends: 0, isPatient: random() > 0.2 }
    await new Promise<void>(resolve => {
      const end = () => resolve(void asked.ends++)
      const { connection } = streamAgentChat(
        { userMessage: question, memoryId: MEMORY_ID },
        { onChunkReceived: text => (asked.received += text), onComplete: end, onFail: () => (asked.received = 'failed') },
      )
      if (asked.isPatient) return
      void pause(random() * 1000).then(() => {
        if (!asked.ends && random() < 0.5) connection.cancelActiveTurn()
        resolve()
      })
    })
    return asked
  }

  const pushed: unknown[] = []
  const channel = getAgentCommonSocket(String(demoAccount.id), MEMORY_ID)
  channel.on('message', ({ type, data }) => {
    if (type !== 16) return
    pushed.push(data)
    return random() < 0.2 && pause(random() * 300)
  })
  channel.connect()

  const all: Awaited<ReturnType<typeof ask>>[] = []
  void (async () => {
    while (all.length < COUNT) {
      push(demoAccount, MEMORY_ID, { type: 16, data: all.length })
      all.push(await ask(all.length))
    }
  })()
  for (let idle = 0; idle < 10; idle = vi.getTimerCount() ? 0 : idle + 1) {
    vi.advanceTimersToNextTimer()
    await new Promise(setImmediate)
  }

  expect(errors.mock.calls).toEqual([])
  expect(all).toHaveLength(COUNT)
  const patient = all.filter(({ isPatient }) => isPatient)
  expect(patient.map(({ received, ends }) => [received, ends])).toEqual(patient.map(({ wanted }) => [wanted, 1]))
  expect(all.filter(({ wanted, received }) => !wanted.startsWith(received))).toEqual([])
  const questions = turnsOf(demoAccount).flatMap(({ question }) => question || [])
  expect(questions).toEqual([...new Set(questions)])
  expect(pushed).toEqual(Array.from({ length: COUNT }, (_, number) => number))
})
