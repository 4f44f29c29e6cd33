import { accepted, fieldsOf, isRecord, listOf, numberOf, textOf, type Fields } from '@/core/answer'
import { httpDelete, httpGet, httpPost } from '@/core/request'

/** Codes come as a text or as a record that names them. */
export const codeText = (value: unknown): string =>
  isRecord(value) ? textOf(value.code, value.value, value.name) : textOf(value)

/** A job for which the AI looks for people. */
export interface CandidateJob {
  id: string
  jobName: string
  status: string
  jobType: string
  companyTeamName: string
  workCity: string
  /** As the server sends it; the job's own pages show it until they have loaded theirs. */
  fields: Fields
}

export const JOB_STATUS_PUBLISHED = 'published'
export const JOB_STATUS_LABELS: Readonly<Record<string, string>> = {
  draft: '草稿',
  published: '招聘中',
  paused: '已暂停',
  closed: '已关闭',
}
export const JOB_TYPE_LABELS: Readonly<Record<string, string>> = {
  full_time: '全职',
  part_time: '兼职',
  internship: '实习',
  contract: '合同/项目制',
}
export const EMPLOYMENT_STATUS_LABELS: Readonly<Record<string, string>> = {
  open_to_work: '离职-积极找工作',
  actively_exploring: '在职-主动看机会',
  open_to_good_roles: '在职-考虑好机会',
  not_looking: '在职-暂不考虑换工作',
  freelance_or_founder: '自由职业/创业中',
  student_or_new_grad: '学生/应届毕业生',
}

/** All of these are silent: whoever calls tells the user how it went. */
const ask = async (path: string): Promise<Fields[]> =>
  listOf(await httpGet(`/client/candidate${path}`, undefined, undefined, true))

const FORM = { 'Content-Type': 'application/x-www-form-urlencoded' }
const accept = (answer: unknown): void => void accepted(answer, { zero: true, absent: true })
const tell = async (path: string): Promise<void> => accept(await httpPost(`/client/candidate${path}`, '' as never, FORM, true))

export const listCandidateJobs = async (): Promise<CandidateJob[]> =>
  (await ask('/jobs')).map(row => ({
    id: textOf(row.id),
    jobName: textOf(row.jobName),
    status: codeText(row.status),
    jobType: codeText(row.jobType),
    companyTeamName: textOf(row.companyTeamName),
    workCity: textOf(row.workCity),
    fields: row,
  }))

const jobPath = (id: string) => `/jobs/${encodeURIComponent(id)}`
export const publishCandidateJob = (id: string) => tell(`${jobPath(id)}/publish`)
export const pauseCandidateJob = (id: string) => tell(`${jobPath(id)}/pause`)
export const runJobMatch = (id: string) => tell(`/matches${jobPath(id)}/execute`)
export const deleteCandidateJob = async (id: string): Promise<void> =>
  accept(await httpDelete(`/client/candidate${jobPath(id)}`, {}, undefined, true))

/** What the user has sent to find work. */
export interface CandidateApplication {
  id: string
  createTime: string
  employmentStatus: string
  resume?: { url: string; name: string; type: string; size: number; createTime: string }
}

export const listApplications = async (): Promise<CandidateApplication[]> =>
  (await ask('/applications')).map(row => {
    const resume = fieldsOf(row.resume)
    const url = textOf(resume.fileUrl)
    return {
      id: textOf(row.id),
      createTime: textOf(row.createTime),
      employmentStatus: codeText(row.employmentStatus),
      resume: url
        ? {
            url,
            name: textOf(resume.fileName, resume.resumeName),
            type: textOf(resume.fileType),
            size: numberOf(resume.fileSize),
            createTime: textOf(resume.createTime),
          }
        : undefined,
    }
  })

/** The server takes so many at once. */
const BATCH = 100

/** Deletes everything that the user has sent to find work. Rejects unless all of it is gone. */
export async function clearCandidateData(): Promise<void> {
  const asked = new Set<string>()
  for (let ids = await applicationIds(); ids.length; ids = await applicationIds()) {
    const applicationIds = ids.filter(id => !asked.has(id)).slice(0, BATCH)
    if (!applicationIds.length) throw new Error()
    for (const id of applicationIds) asked.add(id)
    accept(await httpDelete('/client/candidate/applications/batch', { applicationIds }, undefined, true))
  }
  accept(await httpPost('/client/resume/remove', {}, undefined, true))
}
const applicationIds = async () => (await listApplications()).map(({ id }) => id).filter(Boolean)
