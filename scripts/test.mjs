/*
 * Runs the checks in sequence; `run` ends the process at the first that fails.
 */
import { installBrowsers, installPackages, run } from './setup.mjs'

installPackages()
installBrowsers()
run('npx', 'oxlint', '-c', 'oxlint.config.mjs')
run('npx', 'prettier', '--check', '.')
run('npx', 'vue-tsc')
run('npx', 'vitest', 'run')
run('npx', 'vite', 'build')
run('npx', 'playwright', 'test')
