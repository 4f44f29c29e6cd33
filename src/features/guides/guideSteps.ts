import type { Box } from '@/platform/dom'

/** One thing that a new user is shown. Texts come translated, sizes are in pixels. */
export interface ConversationGuideStep {
  title: string
  /** Selector of the element that it is about. */
  target?: string
  /** Where the card stands beside the element; above it if not said. */
  placement?: 'bottom'
  /** Between the element and the card. */
  cardOffset?: number
  showArrow?: boolean
  showSkip?: boolean
  skipText?: string
  nextText?: string

  /** False darkens the element too. */
  highlight?: boolean
  /** Room around the element that stays bright; `highlightSize` takes a square of that side in its middle instead. */
  highlightPadding?: number
  highlightSize?: number
  highlightRadius?: number
  highlightBorderWidth?: number
  highlightBorderColor?: string

  /** Shown, not chosen from: the guide ends with `selectedValue`, else with the first. */
  options?: { label: string; value: string }[]
  selectedValue?: string
  /** Where a swipe leads, each with an icon, below the picture of a finger. */
  navigationItems?: { label: string; icon: string }[]
  fingerUrl?: string
  /** Shows how the app asks for a verified name, in place of an element. */
  type?: 'realNameAuth'
  authTitle?: string
  authDescription?: string
  authButtonText?: string
}

type Size = Pick<Box, 'width' | 'height'>

export const grown = ({ left, top, width, height }: Box, by: number): Box => ({
  left: left - by,
  top: top - by,
  width: width + 2 * by,
  height: height + 2 * by,
})

/** A square around the middle of the box. */
export const squareAt = ({ left, top, width, height }: Box, size: number): Box => ({
  left: left + (width - size) / 2,
  top: top + (height - size) / 2,
  width: size,
  height: size,
})

/** What a step points at; undefined while its element has not been seen. */
export function spotOf(step: ConversationGuideStep, element: Box | undefined, screen: Size): Box | undefined {
  if (step.type === 'realNameAuth') {
    const width = Math.min(390, screen.width - 40)
    const top = Math.max(96, Math.round(screen.height * 0.2))
    return { left: (screen.width - width) / 2, top, width, height: Math.min(260, Math.round(screen.height * 0.35)) }
  }
  if (!element) return undefined
  const spot = step.highlightSize ? squareAt(element, step.highlightSize) : grown(element, step.highlightPadding ?? 4)
  const width = Math.min(spot.width, screen.width)
  return { ...spot, width, left: Math.max(0, Math.min(spot.left, screen.width - width)), top: Math.max(0, spot.top) }
}

/** The card keeps this distance from both sides. */
export const CARD_MARGIN = 42

const CARD_HEIGHT = 180

/** Where the card stands, on the other side of the spot if there is no room on its own; its arrow from its left edge. */
export function cardPlaceOf({ placement, cardOffset = 20 }: ConversationGuideStep, spot: Box, screen: Size) {
  const below = spot.top + spot.height + cardOffset
  const above = screen.height - spot.top + cardOffset
  const fitsBelow = below + CARD_HEIGHT <= screen.height
  const fitsAbove = above + CARD_HEIGHT <= screen.height
  const isBelow = placement === 'bottom' ? fitsBelow || !fitsAbove : fitsBelow && !fitsAbove
  const arrow = spot.left + spot.width / 2 - CARD_MARGIN
  return {
    top: isBelow ? Math.min(screen.height - CARD_HEIGHT, below) : undefined,
    bottom: isBelow ? undefined : Math.max(16, above),
    arrowLeft: Math.max(24, Math.min(screen.width - 2 * CARD_MARGIN - 24, arrow)),
  }
}
