/**
 * A phone shell puts its plug-ins into `phoneShell`, by name, before the app loads. In a browser there is none, and each
 * service of this folder stands in for what is missing.
 */
const plugins = (): Record<string, unknown> | undefined => (globalThis as { phoneShell?: Record<string, unknown> }).phoneShell

/** A plug-in of the phone shell; undefined where the build lacks it. */
export const shellPlugin = <T>(name: string): T | undefined => plugins()?.[name] as T | undefined

export function appHost(): 'app' | 'miniProgram' | 'web' {
  if (plugins()) return 'app'
  return /miniProgram/i.test(navigator.userAgent) ? 'miniProgram' : 'web'
}
