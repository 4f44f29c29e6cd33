import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

/** Runs a command in sight of the user and ends with it when it fails. */
export function run(command, ...args) {
  const { status, error } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (error) console.error(`${command}: ${error.message}`)
  if (status !== 0) process.exit(status ?? 1)
}

/** Installs the packages when there are none or the lock file has changed since. */
export function installPackages() {
  const mark = 'node_modules/.installed-lock'
  const lock = readFileSync('package-lock.json', 'utf8')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return
  run('npm', 'ci', '--no-audit', '--no-fund')
  writeFileSync(mark, lock)
}

const isThere = command => {
  try {
    execFileSync('sh', ['-c', `command -v ${command}`], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}

/**
 * The user flows run in a real Chromium, with Chinese letters; most of them in its lighter form, where there is one. WebKit, the
 * engine of iPhones, runs one.
 */
export function installBrowsers() {
  const hasChromium = ['chromium', 'chromium-browser', 'google-chrome'].some(isThere)
  const hasFonts = isThere('fc-list') && execFileSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).trim() !== ''
  const canInstall = isThere('apt-get') && process.getuid?.() === 0
  const hasAll = ['chromium-headless-shell', 'WebKitWebDriver', 'xvfb-run'].every(isThere)
  if (hasChromium && hasFonts && (hasAll || !canInstall)) return
  if (canInstall) {
    run('apt-get', 'update', '-qq')
    const browsers = ['chromium', 'chromium-headless-shell', 'webkit2gtk-driver', 'xvfb']
    run('apt-get', 'install', '-y', '-qq', ...browsers, 'fonts-noto-cjk')
  } else if (!hasChromium) {
    console.error(
      'The tests need Chromium. Install it (on Debian: apt-get install chromium fonts-noto-cjk) and put it on the PATH.',
    )
    process.exit(1)
  }
}
