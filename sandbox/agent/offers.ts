import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { balanceOf, book } from '../wallet'
import { perAccount, type Account } from '../world'

/** What the agent has offered for beans, by conversation and kind. */
const offersOf = perAccount(() => new Map<string, { name: string; price: number }>())

/** The offer as the phone is told of it. */
export function offer(account: Account, memoryId: string, data: unknown) {
  const { name, price, bizType } = fieldsOf(data)
  offersOf(account).set(`${memoryId} ${textOf(bizType)}`, { name: textOf(name), price: numberOf(price) })
  return { ...fieldsOf(data), balance: balanceOf(account) }
}

/** Takes the beans for what was offered; false when there are not enough. Work that nobody put a price on costs nothing. */
export function payOffer(account: Account, memoryId: string, bizType: unknown): boolean {
  const offers = offersOf(account)
  const key = `${memoryId} ${textOf(bizType)}`
  const offered = offers.get(key)
  if (offered && !book(account, offered.name, -offered.price)) return false
  offers.delete(key)
  return true
}
