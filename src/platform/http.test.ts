import { expect, test, vi } from 'vitest'
import { sendHttp } from './http'

test('a request that is called off leaves the line', async () => {
  const abort = vi.fn(function (this: XMLHttpRequest) {
    this.onabort?.(new ProgressEvent('abort'))
  })
  class Request {
    upload = {}
    abort = abort
    open() {}
    send() {}
  }
  vi.stubGlobal('XMLHttpRequest', Request)
  const stopping = new AbortController()
  const answer = sendHttp({ url: '/x', signal: stopping.signal }).catch(error => error)
  stopping.abort()
  expect(abort).toHaveBeenCalledOnce()
  expect(await answer).toMatchObject({ errMsg: 'request:fail abort' })
})
