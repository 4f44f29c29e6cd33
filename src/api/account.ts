import { dataOf, fieldsOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'
import { session } from '@/core/session'
import { saveLoginTokens } from '@/core/sessionLife'
import type { AppleInfo } from '@/platform/native/shell'

const AUTH = '/client/account/auth'

/** Identifies the phone to the advertising platform that brought the user. */
export type AdDevice = Record<string, string>

interface PhoneAndCode {
  phone: string
  code: string
}

export const sendLoginCode = (body: { phone: string }, silent = false): Promise<unknown> =>
  httpPost(`${AUTH}/sendLoginCode`, body, { silent })

export const sendRegisterCode = (phone: string): Promise<unknown> =>
  httpPost(`${AUTH}/sendRegisterCode`, { phone }, { silent: true })

/** Opens the session that an answer brings, unless the user no longer waits for it. */
const openSession =
  (stopped?: AbortSignal) =>
  (answer: unknown): unknown =>
    stopped?.aborted ? answer : saveLoginTokens(answer)

/** Keeps the tokens that an answer renews, unless that session has ended since: the phone may be somebody else's by now. */
function renewSession(answer: Promise<unknown>): Promise<unknown> {
  const { token } = session
  return answer.then(renewed => (session.token === token ? saveLoginTokens(renewed) : renewed))
}

// The sign-in requests are silent: each page tells by itself why it did not work.

/** Creates an account for a phone that has none. */
export const loginWithCode = (
  body: PhoneAndCode & { username: string; password?: string; invitationCode?: string; oceanengineDevice?: AdDevice },
  stopped?: AbortSignal,
): Promise<unknown> => httpPost(`${AUTH}/login`, body, { silent: true }).then(openSession(stopped))

export const loginWithPassword = (
  body: { phone: string; password: string; oceanengineDevice?: AdDevice },
  stopped?: AbortSignal,
): Promise<unknown> => httpPost(`${AUTH}/password/login`, body, { silent: true }).then(openSession(stopped))

export const loginWithWechat = (
  body: { code: string; state: 'default'; oceanengineDevice?: AdDevice },
  stopped?: AbortSignal,
): Promise<unknown> => httpPost(`${AUTH}/wechat/app/login`, body, { silent: true }).then(openSession(stopped))

export const loginWithApple = (appleInfo: AppleInfo, stopped?: AbortSignal): Promise<unknown> =>
  httpPost(`${AUTH}/apple/app/login`, appleInfo, { silent: true }).then(openSession(stopped))

/** The same call as `loginWithCode`, with what only a new account has. It stores nothing; `completeSignIn` does. */
export const registerWithCode = ({
  phone,
  code,
  password,
  invitationCode,
  channelH5Code,
}: PhoneAndCode & { password?: string; invitationCode?: string; channelH5Code?: string }): Promise<unknown> =>
  httpPost(
    `${AUTH}/login`,
    {
      username: phone,
      phone,
      code,
      password: password || undefined,
      invitationCode: invitationCode?.trim() || undefined,
      channelH5Code: channelH5Code?.trim() || undefined,
    },
    { silent: true },
  )

export const sendForgetCode = (phone: string): Promise<unknown> =>
  httpPost('/client/login/sendForgetCode', new URLSearchParams({ phone }))

export const resetPassword = (phone: string, code: string, newPassword: string): Promise<unknown> =>
  httpPost('/client/login/forgetPassword', new URLSearchParams({ phone, code, newPassword }))

/** Tells the one who invited a new user; `userId` is theirs. */
export const pushInviteSuccess = (userId: string): Promise<unknown> =>
  httpPost('/heartbeat/messages/invite-success-push', { userId, dryRun: false })

/** The AI has made something for the user. Resolves with whether they are to be asked to invite friends. */
export async function pushGenerationSuccess(userId: string, generationType: string): Promise<boolean> {
  const notice = { userId, noticeType: 'generation_success', generationType }
  const answer = await httpPost('/heartbeat/messages/invite-success-push', notice, { silent: true, accept: { absent: true } })
  const data = dataOf(answer)
  return (data.skipped ?? fieldsOf(data.data).skipped) === false
}

/** Sends the phone with this id the account's push messages from now on; without an id, none. `headers` carry a session that has ended. */
export const savePushClientId = (
  userId: string,
  cid: string,
  deviceBrand: string,
  headers?: Record<string, string>,
): Promise<unknown> => {
  const query = Object.entries({ userId, cid, deviceBrand }).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
  return httpPost(`/client/login/saveCid?${query.join('&')}`, {}, { unasked: true, headers, skipAuth: !!headers })
}

/** The account's own phone, as the server has it; empty when it has none. */
export async function getMyUsername(): Promise<string> {
  const answer = await httpGet('/client/my/getMyUsername')
  const source = fieldsOf(answer).data ?? answer
  const { phone, mobile, username } = fieldsOf(source)
  return textOf(phone, mobile, username, source)
}

/** Sends a code to the number that is to become the account's. */
export const sendChangePhoneCode = (phone: string): Promise<unknown> =>
  httpPost('/client/login/sendChangePhoneCode', new URLSearchParams({ phone }), { silent: true })

export const updateUsername = (change: { username: string; oldusername: string; code: string }): Promise<unknown> =>
  httpPost('/client/my/updateUsername', change, { silent: true, accept: { flags: true } })

interface PhoneBinding extends PhoneAndCode {
  /** The server's word that an outside account may be bound. */
  bindToken: string
  invitationCode: string
  channelH5Code: string
  isPrivateEmail: false
}

const sendBindPhoneCode = (provider: string) => (body: { bindToken: string; phone: string }) =>
  httpPost(`${AUTH}/${provider}/sendBindPhoneCode`, body, { skipAuth: true, silent: true })
const bindPhone = (provider: string) => (body: PhoneBinding, stopped?: AbortSignal) =>
  httpPost(`${AUTH}/${provider}/bind-phone`, body, { skipAuth: true, silent: true }).then(openSession(stopped))
const sendUnbindCode = (provider: string) => () => httpPost(`${AUTH}/${provider}/sendUnbindCode`, {}, { silent: true })
const unbind = (provider: string) => (body: { code: string }) =>
  renewSession(httpPost(`${AUTH}/${provider}/unbind`, body, { silent: true }))

export const sendWechatBindPhoneCode = sendBindPhoneCode('wechat')
export const bindWechatPhone = bindPhone('wechat')
export const sendWechatUnbindCode = sendUnbindCode('wechat')
export const unbindWechat = unbind('wechat')

export const sendAppleBindPhoneCode = sendBindPhoneCode('apple')
export const bindApplePhone = bindPhone('apple')
export const sendAppleUnbindCode = sendUnbindCode('apple')
export const unbindApple = unbind('apple')

/** Ends the account of the signed-in user with all its data, for good. */
export const deleteAccount = (): Promise<unknown> => httpGet('/client/login/deleteuser', undefined, { accept: { flags: true } })

/** Another app that can vouch for the user. */
export type OutsideProvider = 'wechat' | 'apple'

/** Whether the signed-in user can sign in with the other app, too. Rejects when the server does not say. */
export async function getBindingStatus(provider: OutsideProvider): Promise<boolean> {
  const answer = await httpGet(`${AUTH}/${provider}/binding-status`, undefined, { silent: true })
  const bound = textOf(dataOf(answer).bound)
  if (!['true', '1', 'false', '0'].includes(bound)) throw answer
  return bound === 'true' || bound === '1'
}

/** `credential` is what the other app says of the user. */
export const bindCurrentAccount = (provider: OutsideProvider, credential: AppleInfo | { code: string; state: 'default' }) =>
  renewSession(httpPost(`${AUTH}/${provider}/bind-current-account`, credential, { silent: true }))
