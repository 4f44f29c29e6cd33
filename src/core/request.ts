import { showToast } from '@/platform/feedback'
import { sendHttp, streamHttp, TransportError, type HttpAnswer, type HttpRequest, type UploadProgress } from '@/platform/http'
import { currentPage, currentRoute, type Page } from '@/platform/pages'
import { answerMessage, fieldsOf, isOk, textOf, type SuccessRule } from './answer'
import { forThisAccount, forThisIdentity } from './asker'
import { apiBaseUrl } from './config'
import { appEvents } from './events'
import { inOrder } from './inOrder'
import { openSignIn, signInFrom } from './navigation'
import { session } from './session'
import { clearSessionState } from './sessionLife'
import { toastError } from './toasts'

/** Long, so that no AI operation is cut off; callers that need a shorter wait race the request against their own timer. */
export const REQUEST_TIMEOUT_MS = 1_800_000

/** What only reads or sets something has its answer by then, or gets none: nothing waits for it for ever. */
const QUICK_TIMEOUT_MS = 120_000

export interface RequestOptions {
  url: string
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** Query of a GET, body of the others: `URLSearchParams` travel as a form, everything else as JSON. */
  data?: object
  headers?: Record<string, string>
  /** In milliseconds, where the usual time does not fit: others may wait for this very answer. */
  timeout?: number
  /**
   * The record that it sets, as "item/5". Of such changes the newest wins, however late an older one reaches the server: see
   * `inOrder`. It may go out twice, so it is not for what adds something or turns it on and off.
   */
  sets?: string
  /** Reads what stands there, under the names in `data`: it goes out again only over an older change, not over what others have set. */
  stored?: () => Promise<object>
  /** Sends the request without the session. */
  skipAuth?: boolean
  /** What tells of success, `true` for a `code` of 200 alone. Any other answer is a refusal too. */
  accept?: true | SuccessRule
  /** No toast for a refusal in the envelope; other HTTP errors still show theirs. With "wholly" only a 401 does. */
  silent?: boolean | 'wholly'
  /** Nobody has asked for it: no failure shows a toast, and an HTTP 401 ends the session, but leaves the user on their page. */
  unasked?: boolean
}

/** The headers that carry the session, read from storage for every request. */
export function buildAuthHeaders(): Record<string, string> {
  const { token, tokenName, refreshToken, recruitmentToken } = session
  if (!token) return {}
  return {
    [tokenName]: token,
    satoken: token,
    Authorization: refreshToken || token,
    ...(recruitmentToken && { zhaopintoken: recruitmentToken }),
  }
}

/** Pages on which nobody is signed in yet; an HTTP 401 there is only an answer. */
const SIGN_IN_ROUTES = [
  'packageAuth/login',
  'packageAuth/bindWechat',
  'packageAuth/register',
  'packageAuth/forget',
  'packageAuth/onboarding',
]

/** Where a session has expired under its reader: they go on reading, and the page's frame leads them to the sign-in. */
let expiredOn: Page | undefined

/** What the user sees of an HTTP status other than 200. `token` is the one that the request carried. */
export function handleHttpError(
  { statusCode, data }: HttpAnswer,
  token: string,
  unasked = false,
  failed: string | false = '请求失败',
): void {
  const message = textOf(fieldsOf(data).message)
  if (statusCode !== 401) return unasked || !failed ? undefined : showToast(message || failed)

  const route = currentRoute()
  if (!unasked) {
    if (SIGN_IN_ROUTES.some(part => route.includes(part))) return
    if (route.includes('pages/pay/index')) return showToast(message || '请求失败，请检查登录状态')
  }
  // A late answer to an older session says nothing about the one signed in since.
  if (token !== session.token) return
  const page = currentPage()
  if (!token && page && page === expiredOn) return
  clearSessionState()
  if (unasked) expiredOn = page
  else signInFrom(page, openSignIn)
}

/** The questions of this moment, by what they ask and for whom. */
const asked = new Map<string, Promise<HttpAnswer>>()
const MOMENT_MS = 20

/** What several parts of a page ask at the same moment goes out once, unless something is changed in between. */
function sendOnce(request: HttpRequest): Promise<HttpAnswer> {
  const { method, url, headers, signal } = request
  if (method !== 'GET') asked.clear()
  if (method !== 'GET' || signal) return sendHttp(request)
  const question = JSON.stringify([url, headers])
  const known = asked.get(question)
  if (known) return known
  const answer = sendHttp(request)
  asked.set(question, answer)
  const forget = () => void (asked.get(question) === answer && asked.delete(question))
  answer.then(forget, forget)
  setTimeout(forget, MOMENT_MS)
  return answer
}

/** A page of the web in place of an answer: something on the way (a firewall, a notice of maintenance) has kept the server out of it. */
const isWebPage = ({ headers, data }: HttpAnswer): boolean =>
  typeof data === 'string' && !!headers['content-type']?.includes('text/html')

async function send(request: HttpRequest, token: string, unasked?: boolean, failed?: string | false): Promise<unknown> {
  const checkAsker = forThisAccount()
  const answer = await sendOnce(request)
  checkAsker()
  if (answer.statusCode === 200) {
    if (isWebPage(answer)) throw new TransportError('request:fail web page')
    return answer.data
  }
  handleHttpError(answer, token, unasked, failed)
  throw answer
}

function prepare({ url, method = 'GET', data = {}, headers, skipAuth, sets, timeout }: RequestOptions): [HttpRequest, string] {
  const query = method === 'GET' ? queryOf(data) : ''
  return [
    {
      url: apiBaseUrl + url + (query && (url.includes('?') ? '&' : '?') + query),
      method,
      timeout: timeout ?? (sets || method === 'GET' ? QUICK_TIMEOUT_MS : REQUEST_TIMEOUT_MS),
      headers: {
        // A form names its type by itself.
        ...(!(data instanceof URLSearchParams) && { 'Content-Type': 'application/json' }),
        ...headers,
        ...(!skipAuth && buildAuthHeaders()),
      },
      data: method === 'GET' ? undefined : data,
    },
    skipAuth ? '' : session.token,
  ]
}

const queryOf = (data: object): string =>
  Object.entries(data)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value ?? ''))}`)
    .join('&')

/** A `code` that reads as a number other than 200 and 0 is a refusal; without one, or with any other text, the answer passes. */
function isRefusal(body: unknown): boolean {
  const { code } = fieldsOf(body)
  if (code === undefined || typeof code === 'object') return false
  const number = Number(code)
  return !Number.isNaN(number) && number !== 200 && number !== 0
}

async function ask({ accept, silent, unasked, ...options }: RequestOptions): Promise<unknown> {
  const body = await send(...prepare(options), unasked, silent === 'wholly' ? false : undefined)
  if (!isRefusal(body) && (!accept || isOk(body, accept === true ? {} : accept))) return body
  // It may be about this record alone.
  if (!unasked && Number(fieldsOf(body).code) === 401) appEvents.emit('sessionDoubted')
  if (!silent && !unasked) showToast(answerMessage({ ...fieldsOf(body), data: undefined }, '请求失败'))
  throw body
}

/**
 * Every REST call. Resolves with the body; rejects with the body of a refusal (after its toast), with the raw answer of
 * another HTTP status, or with a `TransportError` when no answer came.
 */
export function request(options: RequestOptions): Promise<unknown> {
  const { sets, stored, method, url, data = {} } = options
  if (!sets) return ask(options)
  const checkAsker = forThisIdentity()
  async function set() {
    checkAsker()
    return ask(options)
  }
  async function putRight(others: readonly unknown[]) {
    const now = fieldsOf(await stored?.())
    const stands = (said: unknown) =>
      Object.entries(fieldsOf(fieldsOf(said).data)).every(
        ([name, value]) => !(name in now) || textOf(now[name]) === textOf(value),
      )
    if (others.some(stands)) await ask({ ...options, unasked: true })
  }
  const sent = data instanceof URLSearchParams ? Object.fromEntries(data) : data
  return inOrder(sets, set, {
    part: [method, url, ...Object.keys(sent)].join(),
    putRight,
    says: { method, url, data: sent },
  })
}

const sender =
  (method: RequestOptions['method']) =>
  (url: string, data?: object, options?: Omit<RequestOptions, 'url' | 'method' | 'data'>): Promise<unknown> =>
    request({ url, method, data, ...options })

export const httpGet = sender('GET')
export const httpPost = sender('POST')
export const httpPut = sender('PUT')
export const httpDelete = sender('DELETE')

/** A request that can be stopped, for raw answers: no envelope check and no toast for a refusal. Nothing sends one yet. */
export function abortableRequest<T = unknown>(
  options: Omit<RequestOptions, 'silent'> & Pick<HttpRequest, 'responseType'>,
): { promise: Promise<T>; abort: () => void } {
  const controller = new AbortController()
  const [prepared, token] = prepare(options)
  return {
    promise: send({ ...prepared, responseType: options.responseType, signal: controller.signal }, token) as Promise<T>,
    abort: () => controller.abort(),
  }
}

/** The answer's bytes while they come. Silent, and without a word on how the session stands. */
export const streamRequest = (options: RequestOptions, signal: AbortSignal): Promise<ReadableStream<Uint8Array>> =>
  streamHttp({ ...prepare(options)[0], signal })

export interface UploadOptions {
  url: string
  file: Blob
  /** The form field of the file. */
  name?: string
  fileName?: string
  formData?: Record<string, string>
  onProgressUpdate?: (progress: UploadProgress) => void
  timeout?: number
  signal?: AbortSignal
}

/** Sends one file as a form with the session's headers. A body that is no JSON resolves as text. */
export async function uploadWithAuth<T = unknown>(options: UploadOptions): Promise<T> {
  const { url, file, name = 'file', fileName, formData = {}, onProgressUpdate, timeout, signal } = options
  const form = new FormData()
  for (const [field, value] of Object.entries(formData)) form.append(field, value)
  form.append(name, file, fileName)
  try {
    const body = await send(
      {
        url: apiBaseUrl + url,
        method: 'POST',
        headers: buildAuthHeaders(),
        data: form,
        timeout: timeout ?? REQUEST_TIMEOUT_MS,
        signal,
        onUploadProgress: onProgressUpdate,
      },
      session.token,
      false,
      '上传失败',
    )
    if (!isRefusal(body)) return body as T
    showToast(answerMessage(body, '上传失败'))
    throw body
  } catch (error) {
    if (error instanceof TransportError && !signal?.aborted) toastError(error, '上传失败')
    throw error
  }
}
