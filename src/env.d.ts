/*
 * Adds types for what exists only at run time: the `$t` of every component and the variables on
 * `import.meta.env`. The import makes this a module, so `declare module` extends Vue's types and
 * the second block needs `declare global`.
 */
import type { translateText } from '@/i18n'

declare module 'vue' {
  interface ComponentCustomProperties {
    /** The text to show for one written in Simplified Chinese. */
    $t: typeof translateText
  }
}

declare global {
  interface ImportMetaEnv {
    readonly VITE_API_BASE_URL: string
    readonly VITE_WS_BASE_URL: string
    readonly VITE_SPEECH_SOCKET_URL: string
    readonly VITE_SPEECH_SERVICE_TOKEN: string
    /**
     * Those with a question mark may be undefined, and the compiler makes their readers handle it.
     */
    readonly VITE_SOCKET_HEADERS?: string
    readonly VITE_WEB_ORIGIN: string
    readonly VITE_DEV_WEB_ORIGIN: string
    readonly VITE_APP_DOWNLOAD_URL: string
    readonly VITE_PUSH_URL?: string
    readonly VITE_OFFICE_VIEWER_URL: string
    readonly VITE_CONVERSION_VIEWER_URL: string
    readonly VITE_WEB_PAGE_UPLOAD_URL: string
    readonly VITE_SIGNUP_PAGE_URL: string
    readonly VITE_AI_SAMPLE_URL: string
    readonly VITE_PRIVACY_EMAIL: string
    readonly VITE_PAYMENT_URL?: string
    readonly VITE_PAID_ORDER_STATUS: string
    readonly VITE_APPLE_TOKEN_PRODUCT_ID_PREFIX: string
    readonly VITE_SERVICE_HOTLINE: string
  }
}
