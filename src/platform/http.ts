import axios, { AxiosError } from 'axios'

export interface HttpRequest {
  url: string
  method?: string
  headers?: Record<string, string>
  /** A record or list travels as JSON, a form or a file as it is. */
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

/** Sends one request without cookies. Every HTTP status is an answer; only a request without one rejects. */
export async function sendHttp(request: HttpRequest): Promise<HttpAnswer> {
  try {
    const answer = await axios.request<unknown>({
      url: request.url,
      method: request.method ?? 'GET',
      headers: request.headers,
      data: request.data,
      timeout: request.timeout ?? 60_000,
      responseType: request.responseType === 'bytes' ? 'arraybuffer' : (request.responseType ?? 'json'),
      signal: request.signal,
      withCredentials: false,
      validateStatus: () => true,
      onUploadProgress: request.onUploadProgress
        ? ({ loaded, total = 0 }) =>
            request.onUploadProgress?.({ percent: total ? Math.round((loaded / total) * 100) : 0, sent: loaded, total })
        : undefined,
    })
    return { statusCode: answer.status, headers: Object.fromEntries(Object.entries(answer.headers)), data: answer.data }
  } catch (error) {
    throw new TransportError(describe(error))
  }
}

function describe(error: unknown): string {
  if (axios.isCancel(error)) return 'request:fail abort'
  const code = error instanceof AxiosError ? error.code : undefined
  if (code === AxiosError.ECONNABORTED || code === AxiosError.ETIMEDOUT) return 'request:fail timeout'
  if (code === AxiosError.ERR_NETWORK) return 'request:fail network error'
  return `request:fail ${error instanceof Error ? error.message : String(error)}`
}
