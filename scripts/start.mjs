/*
 * Installs packages if needed, then starts Vite with the caller's arguments.
 */
import { installPackages, run } from './setup.mjs'

installPackages()
run('npx', 'vite', ...process.argv.slice(2))
