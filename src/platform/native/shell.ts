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

interface PlatformError {
  code?: unknown
  errCode?: unknown
  err_code?: unknown
  errMsg?: unknown
  msg?: unknown
  message?: unknown
}

/** The services report a user who says no as an error among others. */
export function isRefusedByUser(error: unknown): boolean {
  const { code, errCode, err_code, errMsg, msg, message } = (error ?? {}) as PlatformError
  const number = String(code ?? errCode ?? err_code)
  return ['-2', '1001'].includes(number) || /cancel|取消|(auth|user)\s*deny/i.test(String(errMsg || msg || message))
}

/** Makes the user's no an answer; every other failure goes on. */
export const orCancelled = (error: unknown): 'cancelled' => {
  if (isRefusedByUser(error)) return 'cancelled'
  throw error
}
