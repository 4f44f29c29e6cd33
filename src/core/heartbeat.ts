import { currentRoute } from '@/platform/pages'
import { validateSession } from './account'
import { appEvents } from './events'
import { isLoggedIn } from './session'
import { onSessionEnd, onSessionStart } from './sessionLife'

const HEARTBEAT_MS = 300_000

/** Pages on which a session may just be changing hands. */
const QUIET_ROUTES = ['packageAuth/login', 'packageAuth/register', 'inviteCertify', 'certifySuccess']

let timer: ReturnType<typeof setInterval> | undefined

function beat(): void {
  if (isLoggedIn() && !QUIET_ROUTES.some(part => currentRoute().includes(part))) void validateSession()
}

/** Tells the server that the user is here, at once and then every five minutes. */
export function startHeartbeat(): void {
  stopHeartbeat()
  if (!isLoggedIn()) return
  beat()
  timer = setInterval(beat, HEARTBEAT_MS)
}

export function stopHeartbeat(): void {
  clearInterval(timer)
  timer = undefined
}

appEvents.on('sessionDoubted', beat)
onSessionStart(startHeartbeat)
onSessionEnd(stopHeartbeat)
