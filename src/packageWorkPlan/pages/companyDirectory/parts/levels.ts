import type { IndustryFilter, RegionFilter } from '@/api/smsOutreach'

/** Something in a tree of three levels, by the names that lead down to it. Names alone are not unique. */
export type Path = readonly string[]

/** The filters of an industry search: of each branch, what was chosen furthest down. */
export const lowestOf = (paths: readonly Path[]): Path[] =>
  paths.filter(path => !paths.some(other => other.length > path.length && path.every((name, i) => name === other[i])))

const pathOf = (...names: string[]): Path => names.slice(0, names.findLastIndex(Boolean) + 1)

export const regionFilterOf = ([province = '', city = '', county = '']: Path): RegionFilter => ({ province, city, county })
export const pathOfRegion = ({ province, city, county }: RegionFilter): Path => pathOf(province, city, county)

export const industryFilterOf = ([industryCategory = '', industryMajor = '', industryMinor = '']: Path): IndustryFilter => ({
  industryCategory,
  industryMajor,
  industryMinor,
})
export const pathOfIndustry = ({ industryCategory, industryMajor, industryMinor }: IndustryFilter): Path =>
  pathOf(industryCategory, industryMajor, industryMinor)
