import { useCascaderAreaData } from '@vant/area-data'

export interface RegionNode {
  label: string
  /** Unique among its siblings. */
  value: string
  children?: RegionNode[]
}

type Area = ReturnType<typeof useCascaderAreaData>[number]
const regionOf = ({ text, value, children }: Area): RegionNode => ({ label: text, value, children: children?.map(regionOf) })

/** The provinces, their cities and counties. It is large: import this module where it is first used. */
export const REGION_TREE: readonly RegionNode[] = useCascaderAreaData().map(regionOf)
