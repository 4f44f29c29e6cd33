import { ownImUserId } from '@/core/ownIds'
import { isLoggedIn, session } from '@/core/session'
import { onSessionEnd } from '@/core/sessionLife'
import { shareRun } from '@/core/shareRun'
import { whileLoading } from '@/core/waiting'
import { showToast } from '@/platform/feedback'
import { readImCredentials, refreshImCredentials, type ImCredentials } from './credentials'
import { listFriends } from './friendNames'
import { imService } from './service'

const signOut = (): Promise<unknown> => imService.logout().catch(() => undefined)

onSessionEnd(() => void signOut())

async function enter(credentials?: ImCredentials): Promise<void> {
  if (!credentials) throw new Error('请先登录')
  const { sdkAppID, userID, userSig } = credentials
  if (imService.isAlive() && imService.currentUserID === userID) return
  if (imService.currentUserID && imService.currentUserID !== userID) await signOut()
  if (!imService.tim) await imService.init(sdkAppID)
  await imService.login(userID, userSig)
  // Friends who write are announced by the names that the user has given them.
  listFriends().catch(() => undefined)
}

async function signIn(): Promise<boolean> {
  const { token } = session
  if (!isLoggedIn() || imService.checkKickedOut()) return false
  const stored = readImCredentials()
  await enter(stored).catch(async failure => {
    // The signature may be missing or too old.
    const fresh = await refreshImCredentials()
    if (!fresh || fresh.userSig === stored?.userSig) throw failure
    await enter(fresh)
  })
  if (token === session.token) return imService.isReady
  await signOut()
  return false
}

let latest = Promise.resolve(false)

/**
 * Signs in to the chat service, fetching credentials where they are missing. True when the user is in. The attempt of another user
 * begins when the one before has ended. Whoever has signed in elsewhere since stays out, see `returnToIm`. Never rejects.
 */
export const ensureImLogin = (): Promise<boolean> =>
  shareRun(`chat sign-in ${session.token}`, () => (latest = latest.then(signIn).catch(() => false)))

/** The same for a user who wants to go on here, although that ends their chats on another phone. */
export function returnToIm(): Promise<boolean> {
  imService.forgetKickOut()
  return ensureImLogin()
}

/** For pages that ask only the server: waits while the user's own id is not known, and never for a silent chat service. */
export async function ensureOwnImId(): Promise<void> {
  const attempt = ensureImLogin()
  if (!ownImUserId()) await Promise.race([attempt, refreshImCredentials()])
}

/** After the service has refused the user's signature: fetches a new one and signs in with it. Never rejects. */
export async function renewImLogin(): Promise<boolean> {
  const fresh = await refreshImCredentials()
  if (!fresh) return false
  await imService.renew().catch(() => undefined)
  return ensureImLogin()
}

/** The same for what a page cannot do without the service: the page waits, and says so with `text` when it is not to be had. */
export async function ensureImReady(text: string): Promise<boolean> {
  const isReady = await whileLoading(ensureImLogin, '正在连接')
  if (isReady === false) showToast(text)
  return !!isReady
}
