import type { Component } from 'vue'
import { loadWidgetStyles } from '@/components/later'
import { loadTexts } from '@/i18n'
import Login from '../packageAuth/login/login.vue'
import Onboarding from '../packageAuth/onboarding/onboarding.vue'
import Loading from '../pages/loading/loading.vue'

/** The first pages of a launch are part of the start file: nothing stands in their place before they are there. */
export const firstPages: Record<string, Component | undefined> = {
  'pages/loading/loading': Loading,
  'packageAuth/onboarding/onboarding': Onboarding,
  'packageAuth/login/login': Login,
}

/** Where signed-in users enter. The start knows it, so that it is asked for without a wait for the list of all pages. */
const ENTRY_PAGE = 'packageQuorvaneai/pages/longConversation/longConversation'
const loadEntryPage = () => import('../packageQuorvaneai/pages/longConversation/longConversation.vue')

/** Asked for as soon as the first page stands, so that no press has to wait. */
export async function loadMore() {
  const [{ laterPages }] = await Promise.all([import('./laterPages'), loadWidgetStyles(), loadTexts()])
  return laterPages
}

export async function loadView(route: string): Promise<Component> {
  if (route !== ENTRY_PAGE) return (await loadMore())[`../${route}.vue`]!()
  // The entry page draws with widgets of the start file, so it need not wait for those of all pages.
  const [entryPage] = await Promise.all([loadEntryPage(), loadTexts()])
  return entryPage.default
}
