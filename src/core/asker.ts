import { TransportError } from '@/platform/http'
import { currentIdentity, isSameIdentity } from './identity'
import { session } from './session'

/** What was asked for, or begun, belongs to somebody who is no longer signed in here. Nobody is told of it. */
export class AskerGone extends TransportError {
  constructor() {
    super('request:fail asker gone')
  }
}

/** Remembers who is signed in. The answer throws once they no longer are; what a visitor has begun goes on. */
export function forThisAccount(): () => void {
  const { accountId } = session
  return () => {
    if (accountId && accountId !== session.accountId) throw new AskerGone()
  }
}

/** The same for what the server takes for whomever the account acts as. */
export function forThisIdentity(): () => void {
  const checkAccount = forThisAccount()
  const own = currentIdentity()
  return () => {
    checkAccount()
    if (own.identityId && !isSameIdentity(own, currentIdentity())) throw new AskerGone()
  }
}
