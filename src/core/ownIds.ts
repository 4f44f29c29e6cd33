import { storage } from '@/platform/storage'
import { fieldsOf, textOf } from './answer'

/** The user as the chat service and all paths under `/client/im/` know them; empty before the first sign-in to it. */
export const ownImUserId = (): string => textOf(fieldsOf(storage.get('im')).userID)
