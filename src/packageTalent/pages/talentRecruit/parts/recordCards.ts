import type { JobPost, TalentResume } from '@/api/recruitmentRecords'
import { timeOf } from '@/core/answer'
import { localDay } from '@/core/dates'
import { translateText } from '@/i18n'

/** A job or a résumé in the list. */
export interface RecordCardData {
  id: string
  title: string
  nature: number
  salary: string
  facts: string[]
  tags: string[]
  text: string
  owner: { name: string; avatar: string; isCompany: boolean }
  day: string
}

export const jobCard = (job: JobPost): RecordCardData => ({
  ...job,
  salary: translateText(job.salary || '面议'),
  facts: [job.place, job.education, job.industryTags].filter(Boolean),
  tags: [],
  text: '',
  owner: { name: job.companyName, avatar: job.companyAvatar, isCompany: true },
  day: localDay(job.createTime),
})

/** In whole years; undefined for a text that is no date. */
export function ageOf(birthday: string, today = new Date()): number | undefined {
  const born = new Date(timeOf(birthday))
  if (!birthday || !born.getTime()) return undefined
  const isAhead = today.getMonth() < born.getMonth() || (today.getMonth() === born.getMonth() && today.getDate() < born.getDate())
  return today.getFullYear() - born.getFullYear() - (isAhead ? 1 : 0)
}

export function resumeCard(resume: TalentResume): RecordCardData {
  const age = ageOf(resume.birthday)
  return {
    ...resume,
    salary: translateText(resume.salary),
    facts: [age === undefined ? '' : translateText('{age}岁', { age }), resume.education, resume.experience].filter(Boolean),
    tags: resume.skills,
    text: resume.description,
    owner: { name: resume.name, avatar: resume.avatar, isCompany: false },
    day: '',
  }
}
