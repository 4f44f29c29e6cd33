import { isLoggedIn } from '@/core/session'
import type { ConversationPage } from '@/features/conversation/types'
import { takeMode } from '@/features/publishing/modes'
import { onPageShow } from '@/platform/pages'
import { tellOfTeam } from './pushes'

/** Whenever the page is shown: takes the mode that the user was sent here for, then tells the agent of their new team. */
export const useReturns = (talk: ConversationPage): void =>
  onPageShow(() => {
    if (!isLoggedIn()) return
    takeMode(talk)
    tellOfTeam(talk)
  })
