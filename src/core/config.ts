import { version } from '../../package.json'

/** Addresses and ids that differ from build to build; `.env` holds their defaults and says what they are. */
const settings = import.meta.env

export const APP_NAME = 'VelmoQuorvane'
export const APP_VERSION: string = version

export const apiBaseUrl: string = settings.VITE_API_BASE_URL
export const wsBaseUrl: string = settings.VITE_WS_BASE_URL
export const speechSocketUrl: string = settings.VITE_SPEECH_SOCKET_URL
/** What the service that reads texts aloud asks of the apps that it serves; empty where it asks nothing. */
export const speechServiceToken: string = settings.VITE_SPEECH_SERVICE_TOKEN
/** Where share and invitation links lead. */
export const webOrigin: string = settings.VITE_WEB_ORIGIN
/** The same for the accounts of developers. */
export const devWebOrigin: string = settings.VITE_DEV_WEB_ORIGIN || webOrigin
/** Where a browser gets the app; empty where the build has none. */
export const appDownloadUrl: string = settings.VITE_APP_DOWNLOAD_URL
/** Online viewers that fetch a document by their query value `src`; empty where the build has none. */
export const officeViewerUrl: string = settings.VITE_OFFICE_VIEWER_URL
export const conversionViewerUrl: string = settings.VITE_CONVERSION_VIEWER_URL
/** Where a web page inside the app sends the user's file when it names no address itself. */
export const webPageUploadUrl: string = settings.VITE_WEB_PAGE_UPLOAD_URL
/** The page that a promotion opens for signing up when it names none. */
export const signupPageUrl: string = settings.VITE_SIGNUP_PAGE_URL
/** The page on which people meet a digital human. */
export const digitalHumanPageUrl: string = settings.VITE_DIGITAL_HUMAN_URL
/** A folder with samples of what the AI makes for gold beans. */
export const aiSampleUrl: string = settings.VITE_AI_SAMPLE_URL
/** How the server marks an order whose payment has arrived; empty where only the phone can tell. */
export const paidOrderStatus: string = settings.VITE_PAID_ORDER_STATUS
/** What stands in front of the whole yuan in the id of an App Store product that the server does not name. */
export const appleTokenProductIdPrefix: string = settings.VITE_APPLE_TOKEN_PRODUCT_ID_PREFIX
/** The telephone number of the customer service. */
export const serviceHotline: string = settings.VITE_SERVICE_HOTLINE
/** Where people reach the operator about their data; empty where the build has none. */
export const privacyEmail: string = settings.VITE_PRIVACY_EMAIL
