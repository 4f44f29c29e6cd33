import { BriefcaseBusiness, ClipboardList, Orbit, UserRound } from 'lucide-static'

/** The app's main pages look the same wherever something leads to them. */
export const TAB_ICONS = { business: BriefcaseBusiness, circle: Orbit, work: ClipboardList, own: UserRound }
