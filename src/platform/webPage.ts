import { onScopeDispose, type Ref } from 'vue'
import { shellPlugin, type PhoneWebView, type WebViewOptions } from './native/shell'

/** The address of a web page; undefined for a text that is none or would open anything but the web. */
export function webAddressOf(text: string): URL | undefined {
  try {
    const address = new URL(text)
    return /^https?:$/.test(address.protocol) ? address : undefined
  } catch {
    return undefined
  }
}

/** The address of a page that the build names; one with a leading "/" stands on the app's own. */
export const builtInAddress = (setting: string): URL => new URL(setting, location.origin)

/**
 * What a page from outside may do in a frame of the app. One at the app's own address could reach the session, so it gets an
 * origin that is nobody's.
 */
export const frameRights = (address: URL): string =>
  'allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox allow-downloads allow-modals' +
  (address.origin === location.origin ? '' : ' allow-same-origin')

/** Hears a framed page, and answers it, only while it is still a page of the address that was opened. */
export function useFrameMessages(
  frame: Readonly<Ref<HTMLIFrameElement | null>>,
  { origin }: URL,
  hear: (message: unknown) => void,
): (answer: object) => void {
  const onMessage = ({ source, origin: sender, data }: MessageEvent<unknown>) => {
    if (source && source === frame.value?.contentWindow && sender === origin) hear(data)
  }
  addEventListener('message', onMessage)
  onScopeDispose(() => removeEventListener('message', onMessage))
  return answer => frame.value?.contentWindow?.postMessage(answer, origin)
}

/** Undefined in a browser, whose frames many pages refuse to stand in. */
export const openPhoneWebView = (address: URL, options: WebViewOptions): PhoneWebView | undefined =>
  shellPlugin('webView')?.(address.href, options)

/** Gives a message to the page that runs it, as a frame's would get it. */
export const messageScript = (message: object): string =>
  `dispatchEvent(new MessageEvent('message', { data: ${JSON.stringify(message)} }))`

/**
 * Has the page that runs it read one of its "blob:" addresses, which nobody else can. It posts the content as "downloadFileData"
 * or what went wrong as "downloadFileDataError".
 */
export const readBlobScript = (address: string, fileName: string): string => `(async () => {
  const tell = (type, more) => parent.postMessage({ type, fileName: ${JSON.stringify(fileName)}, ...more }, '*')
  try {
    const reader = new FileReader()
    reader.onload = () => tell('downloadFileData', { dataUrl: reader.result })
    reader.onerror = () => tell('downloadFileDataError', { message: '读取文件失败' })
    reader.readAsDataURL(await (await fetch(${JSON.stringify(address)})).blob())
  } catch (error) {
    tell('downloadFileDataError', { message: error.message })
  }
})()`

/** Whether anything answers there. A frame cannot tell: to the app a page that failed looks like any other. */
export const isReachable = (address: URL): Promise<boolean> =>
  fetch(address, { method: 'HEAD', mode: 'no-cors', credentials: 'omit' }).then(
    () => true,
    () => false,
  )
