import { shellPlugin } from './shell'

/** Opens what the phone's settings hold about this app; false where there is no way in. */
export async function openAppSettings(): Promise<boolean> {
  const open = shellPlugin('openAppSettings')
  if (!open) return false
  return open().then(
    () => true,
    () => false,
  )
}
