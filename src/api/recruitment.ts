import { fieldsOf, firstOf, isOk, listOf, numberOf, textOf, type Fields } from '@/core/answer'
import { httpDelete, httpGet, httpPost } from '@/core/request'
import { storage } from '@/platform/storage'
import { rowsOf } from './circle'

/** What the user is to the recruiting service: one who looks for work or one who hires; undefined before they have chosen. */
export function recruitRole(): 'seeker' | 'recruiter' | undefined {
  const info = fieldsOf(storage.get('clientInfo'))
  const role = firstOf(
    fieldsOf(info.data).zhaopinrole,
    fieldsOf(info.clientInfo).zhaopinrole,
    info.zhaopinrole,
    storage.get('zhaopinrole'),
  )
  return ({ 0: 'seeker', 1: 'recruiter' } as const)[numberOf(role, -1)]
}

/** A job that a company offers. */
export interface JobPost {
  id: string
  name: string
  isPartTime: boolean
  industry: string
  salary: string
  companyName: string
  place: string
  createTime: string
}

const PART_TIME = /^1$|兼职|part/i

export const jobPostOf = (row: Fields): JobPost => ({
  id: textOf(row.id, row.postId),
  name: textOf(row.postName, row.name),
  isPartTime: textOf(row.jobNature) === '1' || PART_TIME.test(textOf(row.jobType)),
  industry: textOf(row.industry, row.industryName, row.trade),
  salary: textOf(row.salary),
  companyName: textOf(row.companyName),
  place: [row.address, row.region, row.city]
    .map(place => textOf(place))
    .filter(Boolean)
    .join(' · '),
  createTime: textOf(row.createTime),
})

export const listCompanyJobs = async (id: string, { pageNum, pageSize }: { pageNum: number; pageSize: number }) =>
  rowsOf(await httpPost('/client/zhaopin/company/getCompanyJob', { current: pageNum, pageSize, id })).map(jobPostOf)

/** Silent: whoever deletes tells the user how it went. */
export const deleteJobPost = (id: string) =>
  httpDelete(`/client/zhaopin/job/deleteJob/${encodeURIComponent(id)}`, undefined, undefined, true)

/** What the user offers as an employee. */
export interface TalentResume {
  id: string
  title: string
  isPartTime: boolean
  skills: string[]
  description: string
}

/** An all-digit name is the number of a wanted post. */
function resumeTitle({ postName, jobName, name, postId }: Fields): string {
  const named = textOf(postName, jobName)
  const own = textOf(name)
  return named || (/^\d+$/.test(own) && textOf(postId)) || own || textOf(postId)
}

const resumeOf = (row: Fields): TalentResume => {
  const skills = firstOf(row.skillTag, row.skills, row.skillTags)
  return {
    id: textOf(row.id, row.resumeId),
    title: resumeTitle(row),
    isPartTime: PART_TIME.test(textOf(row.jobNature, row.jobType)),
    skills: (Array.isArray(skills) ? skills : textOf(skills).split(/[,，、]/)).map(skill => textOf(skill)).filter(Boolean),
    description: textOf(row.advantage, row.personalAdvantage, row.selfIntro, row.introduction, row.skill),
  }
}

/** Undefined before the user has written one. */
export async function getMyResume(): Promise<TalentResume | undefined> {
  const answer = await httpGet('/client/zhaopin/resume/getUserResume')
  if (!isOk(answer, { zero: true })) return undefined
  const { data } = fieldsOf(answer)
  const row = Array.isArray(data) ? fieldsOf(data[0]) : fieldsOf(listOf(fieldsOf(data).list)[0] ?? data)
  const resume = resumeOf(row)
  return resume.id || resume.title || resume.skills.length || textOf(row.address, row.industry) ? resume : undefined
}
