import { closeOnBackPress, openPages } from '@/platform/pages'

/** Whoever came by a link has no page to go back to: `lead` brings them on. */
export const onWayOut = (lead: () => unknown): void => closeOnBackPress(lead, () => openPages().length < 2)

export const HELP_CENTER = '/packageSettings/pages/helpCenter/helpCenter'
