/*
 * Lets people with `answers` speak for themselves while no phone is signed in as them. It hooks
 * into `onSent` and `onRequest`: a message gets a delayed reply through `deliver`, a friend
 * request a delayed acceptance.
 */
import { answerRequest, onRequest } from './friends'
import { groups, findMember, type Member, type Message } from './members'
import { deliver, onSent } from './talks'

const THINKING_MS = 1500

/** What anybody answers to these words. */
const MATCHES: [words: RegExp, answer: string][] = [
  [/^(?:你好|您好|在吗|hi|hello)/i, '您好，在的。'],
  [/谢谢|辛苦|感谢/, '客气了，有事随时说。'],
  [/再谈|便宜|优惠/, '量大的话可以再让一点，您先说说年用量。'],
  [/报价|多少钱|什么价|价格/, '报价单我十分钟后发您。'],
  [/再见|拜拜|先这样/, '好的，回头聊。'],
]

const answered = new WeakMap<Member, number>()

function answerOf(person: Member, { payload }: Message): string {
  const text = String(payload.text ?? '')
  // The first match wins, so “你好，多少钱” gets the greeting's answer and not the price's.
  const match = MATCHES.find(([words]) => words.test(text))
  if (match) return match[1]
  // One counter per person, shared by their conversations: with three answers the places run 0, 1,
  // 2, 0.
  const count = answered.get(person) ?? 0
  answered.set(person, count + 1)
  return person.answers![count % person.answers!.length]!
}

/** Nobody is signed in as this person, so they speak by themselves. */
const isPlayed = (member?: Member): boolean => !!member?.answers && !member.phones.size

function listenerOf(message: Message, from: Member): Member | undefined {
  if (message.conversationType !== 'GROUP') return findMember(message.to)
  return [...(groups.get(message.to)?.members.keys() ?? [])].find(member => member !== from && isPlayed(member))
}

// People who are made up answer those who are not.
onSent.add((message, from) => {
  const person = listenerOf(message, from)
  // Refusing played senders keeps two such people from answering each other without end.
  if (!person || person === from || !isPlayed(person) || isPlayed(from)) return
  setTimeout(() => {
    if (from.blocked.has(person)) return
    const to = message.conversationType === 'GROUP' ? message.to : from.id
    const payload = { text: answerOf(person, message) }
    deliver(person, { to, conversationType: message.conversationType, type: 'TIMTextElem', payload })
  }, THINKING_MS)
})

onRequest.add(request => {
  // The status is looked at again after 3000 ms, since the request may have been answered
  // meanwhile.
  if (isPlayed(request.to)) setTimeout(() => request.status === 'Pending' && answerRequest(request, 'Accepted'), 2 * THINKING_MS)
})
