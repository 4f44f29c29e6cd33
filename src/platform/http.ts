export interface HttpRequest {
  url: string
  method?: string
  headers?: Record<string, string>
  /** A record or list travels as JSON; a text, a form or a file as it is. */
  data?: unknown
  timeout?: number
  /** "bytes" answers an ArrayBuffer, "blob" a Blob for large files; else JSON where the body is JSON, and text where it is not. */
  responseType?: 'json' | 'bytes' | 'blob'
  signal?: AbortSignal
  onUploadProgress?: (progress: UploadProgress) => void
}

export interface UploadProgress {
  percent: number
  sent: number
  total: number
}

export interface HttpAnswer {
  statusCode: number
  headers: Record<string, string>
  data: unknown
}

/** No answer came: no network, time-out, connection failure or abort. `errMsg` tells which; a `message` would reach the user. */
export class TransportError extends Error {
  constructor(readonly errMsg: string) {
    super()
    this.name = 'TransportError'
  }
}

const BODY_TYPES = [FormData, Blob, ArrayBuffer, URLSearchParams]

const bodyOf = (data: unknown): XMLHttpRequestBodyInit | null =>
  data === undefined || data === null
    ? null
    : typeof data === 'string' || BODY_TYPES.some(type => data instanceof type)
      ? (data as XMLHttpRequestBodyInit)
      : JSON.stringify(data)

const headersOf = (request: XMLHttpRequest): Record<string, string> =>
  Object.fromEntries(
    Array.from(request.getAllResponseHeaders().matchAll(/^(.+?):\s*(.*?)\r?$/gm), ([, name, value]) => [name, value]),
  )

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Sends one request without cookies. Every HTTP status is an answer; only a request without one rejects. */
export function sendHttp({
  url,
  method = 'GET',
  headers = {},
  data,
  responseType,
  signal,
  ...request
}: HttpRequest): Promise<HttpAnswer> {
  return new Promise((resolve, reject) => {
    const fail = (reason: string) => reject(new TransportError(`request:fail ${reason}`))
    if (signal?.aborted) return fail('abort')

    const xhr = new XMLHttpRequest()
    xhr.open(method, url)
    xhr.timeout = request.timeout ?? 60_000
    xhr.responseType = responseType === 'bytes' ? 'arraybuffer' : responseType === 'blob' ? 'blob' : 'text'
    for (const [name, value] of Object.entries(headers)) xhr.setRequestHeader(name, value)

    xhr.onload = () =>
      resolve({
        statusCode: xhr.status,
        headers: headersOf(xhr),
        data: xhr.responseType === 'text' ? parse(xhr.responseText) : xhr.response,
      })
    xhr.onerror = () => fail('network error')
    xhr.ontimeout = () => fail('timeout')
    xhr.onabort = () => fail('abort')
    signal?.addEventListener('abort', () => xhr.abort(), { once: true })
    const { onUploadProgress } = request
    if (onUploadProgress)
      xhr.upload.onprogress = ({ loaded, total }) =>
        onUploadProgress({ percent: total ? Math.round((loaded / total) * 100) : 0, sent: loaded, total })
    xhr.send(bodyOf(data))
  })
}

/** The body of an answer while it comes. Rejects when the server refuses, which it may do in words of an answer that is fine. */
export async function streamHttp({ url, method, headers, data, signal }: HttpRequest): Promise<ReadableStream<Uint8Array>> {
  const answer = await fetch(url, { method, headers, body: JSON.stringify(data), signal, credentials: 'omit' })
  const isRefusal = !answer.ok || answer.headers.get('Content-Type')?.includes('json')
  if (isRefusal || !answer.body) throw new TransportError(`request:fail ${answer.status}`)
  return answer.body
}
