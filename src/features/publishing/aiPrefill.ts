import { firstOf, textOf, type Fields } from '@/core/answer'
import { kindNamed } from '@/features/items/kinds'

/** What the publishing forms take over from the AI, each what it knows. */
const FIELDS = [
  'name labels summary content type investmentAmount financingAmount period rateOfReturn introduction policy mainBodyId',
  'revenueType revenueAmount price minimumPrice requirement treatment',
  'course faculty certificateName durationSemester studyTime registrationStartDate registrationEndDate trainingCost',
  'briefRegulations potentialTenants startTime endTime registrationStartTime registrationEndTime',
]
  .join(' ')
  .split(' ')

/** A filled form on its way to its page, which finds it in the query `data`. What the AI has not told is an empty text. */
export type AiPublishPrefill = Fields & { isAiPublish: true; aiMemoryId: string }

/** The AI writes several labels as one text, or as a list. */
const labelsOf = ({ labels }: Fields): string => (Array.isArray(labels) ? labels.join() : textOf(labels).replace(/[，、]/g, ','))

export function prefillOf(suggestion: Fields, aiMemoryId: string): AiPublishPrefill {
  const { summary, introduction } = suggestion
  const told: Fields = { ...suggestion, labels: labelsOf(suggestion), summary: summary || introduction }
  return {
    ...Object.fromEntries(FIELDS.map(name => [name, told[name] || ''])),
    // 0 is this year's estimate.
    revenueType: firstOf(suggestion.revenueType) ?? '',
    isAiPublish: true,
    aiMemoryId,
  }
}

/** Which form the labels speak for; the first that fits. */
const FORMS_BY_WORDS: readonly (readonly [words: RegExp, form: string])[] = [
  [/招标|投标|采购/, 'tendering'],
  [/招商|投资/, 'corporateInvestment'],
  [/融资/, 'financing'],
  [/服务/, 'service'],
  [/供产品/, 'supply'],
  [/合伙/, 'partnership'],
]

/** The form of the chosen kind; without one the labels decide. */
export const formFor = (kind: string, suggestion: Fields): string =>
  kindNamed(kind)?.form ?? FORMS_BY_WORDS.find(([words]) => words.test(labelsOf(suggestion)))?.[1] ?? 'corporateInvestment'
