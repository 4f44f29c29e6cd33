import { execFileSync } from 'node:child_process'
import { defineConfig } from '@playwright/test'

const find = (...commands: string[]) =>
  execFileSync('sh', ['-c', commands.map(command => `command -v ${command}`).join(' || ')], { encoding: 'utf8' }).trim()

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome']
/** The whole browser; flows that need a microphone name it. */
export const browserPath = find(...BROWSERS)

/** Another running copy of the app to test, for example the development server. */
const running = process.env.APP_URL

/** Where the built app is served for the flows. Runs beside each other need a port each. */
const port = process.env.FLOWS_PORT ?? '4173'
const address = `http://127.0.0.1:${port}`

export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  // A flow mostly waits.
  workers: '100%',
  forbidOnly: !!process.env.CI,
  // A loaded machine now and then keeps a flow waiting too long.
  retries: process.env.CI ? 2 : 0,
  timeout: 60_000,
  expect: { timeout: 10_000 },
  reporter: [['list']],
  use: {
    baseURL: running ?? address,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    permissions: ['clipboard-write'],
    userAgent:
      'Mozilla/5.0 (Linux; Android 15; Pixel 9) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0 Mobile Safari/537.36',
    launchOptions: {
      // Without windows of its own it takes half the time.
      executablePath: find('chromium-headless-shell', ...BROWSERS),
      args: ['--disable-background-networking', '--disable-component-update', '--disable-quic'],
    },
    screenshot: 'only-on-failure',
  },
  webServer: running
    ? undefined
    : {
        command: `npx vite preview --port ${port} --host 127.0.0.1 --strictPort --bypass-lock`,
        url: address,
        reuseExistingServer: !process.env.CI,
      },
})
