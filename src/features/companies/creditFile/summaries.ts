import { Award, Building2, FileCheck, Flag, Gem, Package, Sparkles, User } from 'lucide-static'
import { splitTexts, textOf, type Fields } from '@/core/answer'
import { translateText } from '@/i18n'
import { backgroundTags, KNOWN_INVESTOR } from './fields'

/** What a list tells of a record. Texts are in Simplified Chinese, to be looked up; blank ones are left out. */
export interface RecordSummary {
  icon: string
  /** How much the icon stands out. */
  accent?: 'brand' | 'strong'
  /** Stands beside the name. */
  figure?: string
  /** Stands below the name. */
  subtitle?: string
  lines?: readonly (readonly [label: string, value: unknown])[]
  tags?: readonly string[]
  /** What the record lacks, for whoever is asked to confirm it. */
  missing?: string
  /** The reviewers look at it even before the server says so. */
  isReviewed?: true
}

export const qualificationSummary = (record: Fields): RecordSummary => ({
  icon: Award,
  lines: [
    ['证书编号', record.serialNumber],
    ['发证机构', record.issuingAuthority],
    ['用户备注', record.userRemark],
    ['审核备注', record.reviewRemark],
  ],
  ...(splitTexts(record.certificateUrls).length ? { tags: ['证书扫描件已上传'] } : { missing: '未上传扫描件' }),
  isReviewed: true,
})

export function shareholderSummary(record: Fields): RecordSummary {
  const type = textOf(record.type)
  const tags = backgroundTags(record)
  const ratio = textOf(record.proportion, record.ratio)
  const isInvestor = tags.join() === KNOWN_INVESTOR
  const isPerson = type === '自然人'
  return {
    icon: isInvestor ? Gem : isPerson ? User : Building2,
    accent: isInvestor ? 'strong' : isPerson ? 'brand' : undefined,
    figure: ratio && `${ratio}%`,
    subtitle: type,
    lines: [['审核备注', record.reviewRemark]],
    tags,
  }
}

export const executiveSummary = (record: Fields): RecordSummary => ({
  icon: User,
  accent: textOf(record.qualification) ? 'brand' : undefined,
  subtitle: textOf(record.position),
  lines: [
    ['简介', record.introduction],
    ['审核备注', record.reviewRemark],
  ],
  tags: [textOf(record.qualification)],
})

/** "工业自动化 · 焊接设备" is about industrial automation. */
export const industryOf = (positioning: string): string =>
  positioning
    .split(/[·•｜|/、>-]/)
    .map(part => part.trim())
    .find(Boolean) ?? positioning

export const productSummary = (record: Fields): RecordSummary => ({
  icon: Package,
  lines: [
    ['目标客户', record.customerBase],
    ['核心优势', record.competitiveAdvantage],
    ['审核备注', record.reviewRemark],
  ],
  tags: [textOf(record.userRemark), industryOf(textOf(record.industryPositioning))],
})

export function deedSummary({ details, times, reportLink, materialUrls }: Fields): RecordSummary {
  const story = textOf(details)
  const isProven = textOf(reportLink) || splitTexts(materialUrls).length
  return {
    icon: story.includes('AI') ? Sparkles : isProven ? FileCheck : Flag,
    accent: story.includes('AI') ? 'brand' : undefined,
    subtitle: textOf(times) || '—',
    lines: [['', story || translateText(isProven ? '企业自报 · 有佐证' : '企业自报 · 无佐证')]],
  }
}
