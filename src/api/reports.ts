import { httpPost } from '@/core/request'

/** What is reported, as the server counts it. */
export const REPORT_TYPES = {
  circleComment: '1',
  careerComment: '2',
  chatMessage: '3',
  circlePost: '4',
  careerItem: '5',
  helpOffer: '6',
  helpRequest: '7',
} as const

interface ReportRequest {
  /** Left out for chat messages. */
  id?: string
  itemtype: string
  fromAccount?: string
  toAccount?: string
  msg?: string
  /** 1 also puts the author on the user's blacklist. */
  isblacklist: 0 | 1
  time?: string
  /** The reason, and what the user adds to it. Both are empty when somebody is only put on the blacklist. */
  msg1: string
  msg2: string
}

/** Silent: whoever reports something tells the user how it went. */
export const reportContent = (report: ReportRequest) =>
  httpPost('/client/noble/circle/comment/report', report, { silent: true, accept: { zero: true, absent: true } })
