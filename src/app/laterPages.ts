import type { Component } from 'vue'

/** The view of a route stands under the route's own path; a page's own pieces stand in `parts/` beside it. */
export const laterPages = import.meta.glob<Component>(
  [
    '../pages/**/*.vue',
    '../package*/**/*.vue',
    '!../**/parts/**',
    '!../{pages/loading,packageAuth/onboarding,packageAuth/login}/*.vue',
  ],
  { import: 'default' },
) as Record<string, (() => Promise<Component>) | undefined>
