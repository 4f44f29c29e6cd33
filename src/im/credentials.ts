import { getImvoByUserId } from '@/api/im'
import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { forThisAccount } from '@/core/asker'
import { session } from '@/core/session'
import { shareRun } from '@/core/shareRun'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { imService } from './service'

/** What the chat service asks of whoever signs in. */
export interface ImCredentials {
  sdkAppID: number
  userID: string
  userSig: string
  nickName: string
}

const REFRESH_MS = 1_800_000
/** Whoever wants to chat waits for them. */
const PATIENCE_MS = 15_000

/** Undefined when a part is missing without which nobody can sign in. */
function read({ appId, userID, userSig, nickName }: Fields): ImCredentials | undefined {
  const sdkAppID = Number.parseInt(textOf(appId), 10)
  const credentials = { sdkAppID, userID: textOf(userID), userSig: textOf(userSig), nickName: textOf(nickName, '用户') }
  return sdkAppID > 0 && credentials.userID && credentials.userSig ? credentials : undefined
}

/** Stored by the sign-in to the app, or by the last refresh. */
export const readImCredentials = (): ImCredentials | undefined => read(fieldsOf(storage.get('im')))

/** The server names the person in many fields; short numbers among them are ids of its own records. */
function imUserIdOf(data: Fields, clientId: string): string {
  const { userID, userId, imUserId, imAccount, identifier, account, phone, mobile } = data
  const candidates = [userID, userId, imUserId, imAccount, identifier, account, phone, mobile, clientId]
    .map(value => textOf(value))
    .filter(Boolean)
  return candidates.find(id => !/^\d{1,5}$/.test(id)) ?? candidates[0] ?? ''
}

/** Fetches new credentials and keeps them, if the user is still the same by then. Undefined when that fails. */
export const refreshImCredentials = (): Promise<ImCredentials | undefined> =>
  shareRun(`chat credentials ${session.token}`, fetchCredentials)

async function fetchCredentials(): Promise<ImCredentials | undefined> {
  const { clientId } = session
  if (!clientId) return undefined
  const checkAccount = forThisAccount()
  try {
    const data = await Promise.race([getImvoByUserId(clientId), pause(PATIENCE_MS).then(() => ({}))])
    checkAccount()
    const record = { ...data, userID: imUserIdOf(data, clientId) }
    const credentials = read(record)
    if (!credentials) return undefined
    const { sdkAppID: appId, ...rest } = credentials
    storage.set('im', { appId, ...rest })
    // A connection that breaks from now on comes back with the new signature.
    if (imService.currentUserID === credentials.userID) imService.userSig = credentials.userSig
    return credentials
  } catch {
    return undefined
  }
}

let holders = 0
let timer: ReturnType<typeof setInterval> | undefined

/** Keeps the credentials fresh until everybody who began it has called `stopImCredentialRefresh`. */
export function startImCredentialRefresh(): void {
  void refreshImCredentials()
  if (holders++ === 0) timer = setInterval(() => void refreshImCredentials(), REFRESH_MS)
}

export function stopImCredentialRefresh(): void {
  if (holders > 0 && --holders === 0) clearInterval(timer)
}
