import { storage } from '@/platform/storage'
import { fieldsOf, textOf } from './answer'
import { session } from './session'

/** The user as the chat service and all paths under `/client/im/` know them; empty before the first sign-in to it. */
export const ownImUserId = (): string => textOf(fieldsOf(storage.get('im')).userID)

/** The user's own record at the server. Of the chat paths only `getImvoByUserId` asks for it. */
export const ownClientId = (): string => session.clientId
