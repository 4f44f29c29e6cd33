import { mkdirSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { loadEnv, runnerImport } from 'vite'

/** Writes what a phone shell is built from, or says which build settings are missing or malformed. */
const FILE = '.cache/manifest.json'
const root = fileURLToPath(new URL('..', import.meta.url))
const config = { root, configFile: false, logLevel: 'error', resolve: { alias: { '@': `${root}src` } } }

try {
  const { module: settings } = await runnerImport(`${root}shell/settings.ts`, config)
  const { module: manifest } = await runnerImport(`${root}shell/manifest.ts`, config)
  const text = JSON.stringify(
    manifest.appManifest(settings.readSettings(loadEnv('production', root, ['VITE_', 'SHELL_']))),
    null,
    2,
  )
  mkdirSync('.cache', { recursive: true })
  // It holds keys and passwords.
  writeFileSync(FILE, text, { mode: 0o600 })
  console.log(`Wrote ${FILE}`)
} catch (error) {
  console.error(error.message)
  process.exitCode = 1
}
