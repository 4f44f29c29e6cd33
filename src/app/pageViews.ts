import type { Component } from 'vue'
import Login from '../packageAuth/login/login.vue'
import Onboarding from '../packageAuth/onboarding/onboarding.vue'
import Loading from '../pages/loading/loading.vue'

/** What a launch may show first comes with the start; every other page comes when it is opened. */
const firstPages: Record<string, Component | undefined> = {
  'pages/loading/loading': Loading,
  'packageAuth/onboarding/onboarding': Onboarding,
  'packageAuth/login/login': Login,
}

/** What dialogs and all later pages need. Asked for as soon as the first page stands, so that no press has to wait. */
export async function loadMore() {
  const [{ laterPages }] = await Promise.all([import('./laterPages'), import('../styles/widgets.css'), import('vant/es/dialog')])
  return laterPages
}

/** Undefined for a page that is not built yet. */
export const loadView = async (route: string): Promise<Component | undefined> =>
  firstPages[route] ?? (await loadMore())[`../${route}.vue`]?.()
