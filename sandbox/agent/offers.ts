import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { balanceOf, book } from '../wallet'
import { perAccount, type Account } from '../world'

/** What the agent has offered to make for beans, by conversation. */
const offersOf = perAccount(() => new Map<string, { name: string; price: number }>())

/** The offer as the phone is told of it. */
export function offer(account: Account, memoryId: string, data: unknown) {
  const { name, price } = fieldsOf(data)
  offersOf(account).set(memoryId, { name: textOf(name), price: numberOf(price) })
  return { ...fieldsOf(data), balance: balanceOf(account) }
}

/** Takes the beans for what was offered; false when there are not enough. Work that nobody put a price on costs nothing. */
export function payOffer(account: Account, memoryId: string): boolean {
  const offers = offersOf(account)
  const offered = offers.get(memoryId)
  if (offered && !book(account, offered.name, -offered.price)) return false
  offers.delete(memoryId)
  return true
}
