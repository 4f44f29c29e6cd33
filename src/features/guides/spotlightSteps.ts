import type { CSSProperties } from 'vue'
import type { Box } from '@/platform/dom'
import { grown, squareAt } from './guideSteps'

/** One card of the tour through a page's functions. Texts come translated. */
export interface SpotlightGuideStep {
  title?: string
  description?: string
  subDescription?: string
  buttonText?: string
  /** In place of a picture, from the fourth card on. */
  iconText?: string
  /** Selector of the element that it is about; without one the card stands alone. */
  highlightSelector?: string
  /** Cleared as it is, with its edges; else a circle in its middle. */
  highlightShape?: 'rectangle'
  highlightOffset?: { x?: number; y?: number }
  /** It is about the page's strip of tabs, whatever the selector says. */
  showTabsHighlight?: boolean
  /** No card: a tap anywhere goes on. */
  hideCard?: boolean
  /** Beside the end of the line that leads away from the element. */
  connectText?: { line1: string; line2: string }
  /** A word and a button at the bottom of the screen; the button belongs to the page. */
  bottomSection?: { text: string; buttonText: string }
}

type Size = Pick<Box, 'width' | 'height'>
type Point = readonly [x: number, y: number]

interface Spotlight {
  hole: Box
  radius: number
  /** A line from the element to its caption. */
  line: Point[]
  caption: CSSProperties
}

const SHORTEST_LINE = 30

/** Where an element is taken to be that the page does not have. */
export const fallbackPlace = ({ showTabsHighlight }: SpotlightGuideStep, { width }: Pick<Size, 'width'>): Box =>
  showTabsHighlight ? { left: 16, top: 12, width: width * 0.4, height: 40 } : { left: width - 60, top: 60, width: 40, height: 40 }

/** The line leads to the right edge and then down; where the tabs reach the edge, only down. */
function tabsSpotlight(element: Box, { width }: Size): Spotlight {
  const hole = grown(element, 4)
  const end = width - Math.max(30, width * 0.08)
  const right = hole.left + hole.width
  const [start, top]: Point = right < end ? [right, hole.top + hole.height / 2] : [end, hole.top + hole.height]
  return {
    hole,
    radius: 8,
    line: [
      [start, top],
      [end, top],
      [end, top + SHORTEST_LINE],
    ],
    caption: { top: `${top + SHORTEST_LINE + 16}px`, right: '16px', textAlign: 'right' },
  }
}

export function spotlightOf(step: SpotlightGuideStep, element: Box, screen: Size): Spotlight {
  if (step.showTabsHighlight) return tabsSpotlight(element, screen)
  const isRectangle = step.highlightShape === 'rectangle'
  const diameter = screen.width > 400 ? 50 : Math.max(40, screen.width * 0.1)
  const { x = 0, y = 0 } = step.highlightOffset ?? {}
  const place = isRectangle ? grown(element, 8) : squareAt(element, diameter)
  const hole = { ...place, left: place.left + x, top: place.top + y }

  const middle = hole.left + hole.width / 2
  const cardHeight = screen.height > 700 ? 200 : Math.max(150, screen.height * 0.25)
  const isAboveCard = hole.top + hole.height / 2 < screen.height / 2
  const down = isAboveCard ? 1 : -1
  const start = isAboveCard ? hole.top + hole.height + 10 : hole.top - 10
  const isLeft = middle < screen.width / 2
  const length = Math.max(SHORTEST_LINE, down * (screen.height / 2 - start) - cardHeight / 2 - 5)
  return {
    hole,
    radius: isRectangle ? 8 : diameter / 2,
    line: [
      [middle, start],
      [middle, start + down * length],
    ],
    caption: {
      top: `${start + (down * length) / 2 - 24}px`,
      ...(isLeft ? { left: `${middle + 12}px` } : { right: `${screen.width - middle + 12}px`, textAlign: 'right' }),
    },
  }
}
