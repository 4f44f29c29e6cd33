import { version } from '../../package.json'

/** Addresses and ids that differ from build to build; `.env` holds their defaults and says what they are. */
const settings = import.meta.env

export const APP_NAME = 'VelmoQuorvane'
export const APP_VERSION: string = version

export const apiBaseUrl: string = settings.VITE_API_BASE_URL
export const wsBaseUrl: string = settings.VITE_WS_BASE_URL
export const speechSocketUrl: string = settings.VITE_SPEECH_SOCKET_URL
/** Where share and invitation links lead. */
export const webOrigin: string = settings.VITE_WEB_ORIGIN
