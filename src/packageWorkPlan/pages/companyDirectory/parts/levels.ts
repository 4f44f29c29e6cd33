import type { IndustryFilter, RegionFilter } from '@/api/smsOutreach'
import type { IndustryNode } from '@/core/industryTree'

/** Names of a tree's first, second and third level, each in the order in which they were chosen. */
export type Levels = [string[], string[], string[]]

export const regionFiltersOf = ([provinces, cities, counties]: Levels): RegionFilter[] => [
  ...provinces.map(province => ({ province, city: '', county: '' })),
  ...cities.map(city => ({ province: '', city, county: '' })),
  ...counties.map(county => ({ province: '', city: '', county })),
]

export const levelsOfRegions = (filters: readonly RegionFilter[]): Levels => [
  filters.map(filter => filter.province).filter(Boolean),
  filters.map(filter => filter.city).filter(Boolean),
  filters.map(filter => filter.county).filter(Boolean),
]

/** The section and the division under which a tree has this group; empty where it has none. */
function placeOfGroup(tree: readonly IndustryNode[], group: string): [section: string, division: string] {
  for (const section of tree)
    for (const division of section.children ?? [])
      if (division.children?.some(({ label }) => label === group)) return [section.label, division.label]
  return ['', '']
}

const sectionOf = (tree: readonly IndustryNode[], division: string): string =>
  tree.find(({ children }) => children?.some(({ label }) => label === division))?.label ?? ''

/** Of each branch only what was chosen furthest down. */
export function industryFiltersOf(tree: readonly IndustryNode[], [sections, divisions, groups]: Levels): IndustryFilter[] {
  const lowest = groups.map(group => [...placeOfGroup(tree, group), group] as const)
  const middle = divisions
    .map(division => [sectionOf(tree, division), division, ''] as const)
    .filter(([section, division]) => !lowest.some(place => place[0] === section && place[1] === division))
  const highest = sections
    .filter(section => ![...middle, ...lowest].some(place => place[0] === section))
    .map(section => [section, '', ''] as const)
  return [...highest, ...middle, ...lowest].map(([industryCategory, industryMajor, industryMinor]) => ({
    industryCategory,
    industryMajor,
    industryMinor,
  }))
}

/** What stays chosen once the filters are taken over: of each the lowest name. */
export const levelsOfIndustries = (filters: readonly IndustryFilter[]): Levels => [
  filters.filter(filter => !filter.industryMajor && !filter.industryMinor).map(filter => filter.industryCategory),
  filters.filter(filter => filter.industryMajor && !filter.industryMinor).map(filter => filter.industryMajor),
  filters.filter(filter => filter.industryMinor).map(filter => filter.industryMinor),
]
