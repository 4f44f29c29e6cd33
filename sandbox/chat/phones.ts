/*
 * Connects a WebSocket to the chat operations with JSON frames in both directions. A `login` frame
 * binds the socket to a member and adds its phone to `member.phones`, which is how events reach
 * it; messages missed since `heard` follow. Later frames go through `perform`, and closing the
 * socket removes the phone again.
 */
import { randomUUID } from 'node:crypto'
import type { WebSocket } from 'ws'
import { fieldsOf, parseJson } from '@/core/answer'
import { ChatError, findMember, type Member, type Phone } from './members'
import { operations } from './operations'
import { latestOrder, messageFor, missedSince } from './talks'

/** The answer to what somebody asks for; a refusal is one too. */
export function perform(member: Member, operation: string, question: unknown, phone?: Phone): object {
  try {
    // The own-property check keeps inherited names such as `toString` from passing as operations.
    if (!Object.hasOwn(operations, operation)) throw new ChatError(6012, `没有操作 ${operation}`)
    // Operations that return nothing answer with an empty object; `??` lets a count of 0 through.
    return { code: 0, data: operations[operation as keyof typeof operations](member, question as never, phone) ?? {} }
  } catch (error) {
    if (error instanceof ChatError) return { code: error.code, message: error.message }
    throw error
  }
}

/** What can happen to a person's phones from outside. */
export const mishaps: Record<string, (member: Member) => void> = {
  drop: ({ phones }) => phones.forEach(phone => phone.drop()),
  kick: ({ phones }) => phones.forEach(phone => phone.hear('KICKED_OUT', { type: 'multipleAccount' })),
  /** What the person signed in with is no longer good. */
  expire: member => void (member.signature = randomUUID()),
}

const REFUSED = { code: 20003, message: 'Invalid sender or receiver identifier' }

/** A phone's line to the chat service. Its first word has to be a sign-in. */
export function answerPhone(socket: WebSocket): void {
  let member: Member | undefined
  let signature: unknown
  const say = (frame: object) => socket.send(JSON.stringify(frame))
  const phone: Phone = {
    // `JSON.stringify` leaves out undefined, so an event without an order carries no `heard`.
    hear: (event, data, order) => say({ event, data, heard: order }),
    drop: () => socket.terminate(),
  }

  socket.on('message', text => {
    const { call, operation, question } = fieldsOf(parseJson(String(text)))
    if (operation === 'login') {
      // A phone that doesn't say how far it has heard starts from the latest order.
      const { userID, userSig, heard = latestOrder() } = fieldsOf(question)
      const found = findMember(userID)
      if (!found || found.signature !== userSig) return say({ answer: call, ...REFUSED })
      ;[member, signature] = [found, userSig]
      found.phones.add(phone)
      say({ answer: call, code: 0, data: { userID }, heard })
      for (const message of missedSince(found, Number(heard)))
        phone.hear('MESSAGE_RECEIVED', [messageFor(found, message)], message.order)
      return
    }
    // Compares the signature used at login with the present one, so after `expire` an open socket
    // is refused until it logs in again.
    const isValid = member && member.signature === signature
    say({ answer: call, ...(isValid ? perform(member!, String(operation), question, phone) : REFUSED) })
  })
  socket.on('close', () => member?.phones.delete(phone))
}
