import { useCascaderAreaData } from '@vant/area-data'

export interface RegionNode {
  label: string
  /** Unique among its siblings. */
  value: string
  children?: RegionNode[]
}

type Area = ReturnType<typeof useCascaderAreaData>[number]
const regionOf = ({ text, value, children }: Area, province?: string): RegionNode => ({
  // The server knows the city of a province that is one by this name.
  label: text === province ? '市辖区' : text,
  value,
  children: children?.map(child => regionOf(child, text)),
})

/** The provinces, their cities and counties. It is large: import this module where it is first used. */
export const REGION_TREE: readonly RegionNode[] = useCascaderAreaData().map(province => regionOf(province))
