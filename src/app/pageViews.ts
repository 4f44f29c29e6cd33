import type { Component } from 'vue'

type View = () => Promise<{ default: Component }>

/** The view of a route stands under the route's own path; a page's own pieces stand in `parts/` beside it. */
const views = import.meta.glob<{ default: Component }>([
  '../pages/**/*.vue',
  '../package*/**/*.vue',
  '!../**/parts/**',
]) as Record<string, View | undefined>

export const viewOf = (route: string): View | undefined => views[`../${route}.vue`]
