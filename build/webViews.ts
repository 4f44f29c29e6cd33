/** The oldest web views that can show the app. Its style sheet needs them; the code may use what they know, ES2023 that is. */
export const OLDEST_WEB_VIEWS = { chromium: 111, ios: '16.4' }

export const BUILD_TARGET = [`chrome${OLDEST_WEB_VIEWS.chromium}`, `ios${OLDEST_WEB_VIEWS.ios}`]
