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
    readonly VITE_WEB_ORIGIN: string
  }
}
