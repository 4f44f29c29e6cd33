import type { Component } from 'vue'
import { loadTexts } from '@/i18n'
import Login from '../packageAuth/login/login.vue'
import Onboarding from '../packageAuth/onboarding/onboarding.vue'
import Loading from '../pages/loading/loading.vue'

/** What a launch may show first comes with the start. */
const firstPages: Record<string, Component | undefined> = {
  'pages/loading/loading': Loading,
  'packageAuth/onboarding/onboarding': Onboarding,
  'packageAuth/login/login': Login,
}

/** Where signed-in users enter. The start knows it, so that it is asked for without a wait for the list of all pages. */
const ENTRY_PAGE = 'packageQuorvaneai/pages/longConversation/longConversation'
const loadEntryPage = () => import('../packageQuorvaneai/pages/longConversation/longConversation.vue')

/** What all later pages need. */
const loadBasis = () => Promise.all([import('../styles/widgets.css'), loadTexts()])

/** Asked for as soon as the first page stands, so that no press has to wait. */
export async function loadMore() {
  const [{ laterPages }] = await Promise.all([import('./laterPages'), loadBasis()])
  return laterPages
}

export async function loadView(route: string): Promise<Component> {
  if (route !== ENTRY_PAGE) return firstPages[route] ?? (await loadMore())[`../${route}.vue`]!()
  const [entryPage] = await Promise.all([loadEntryPage(), loadBasis()])
  return entryPage.default
}
