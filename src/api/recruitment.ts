import { answerMessage, dataOf, fieldsOf, foundRecord, isRecord, rowsOf, textOf, type Fields } from '@/core/answer'
import { httpDelete, httpGet, httpPost } from '@/core/request'
import { jobPostOf, resumeOf, type JobPost, type TalentResume } from './recruitmentRecords'

/** The open board for recruiting: job posts and résumés that everybody can look through. In `candidates.ts` the AI looks for them. */

const PATH = '/client/zhaopin'

/** Places of natures, and codes of industries; an empty list leaves none out. */
interface RecordFilter {
  natures: readonly number[]
  industries: readonly string[]
}
interface Page {
  pageNum: number
  pageSize: number
}
const sent = ({ natures, industries }: RecordFilter) => ({ natures: natures.join(), industryTagCodes: industries.join() })

export const listJobs = async ({ pageNum, pageSize }: Page, filter: RecordFilter): Promise<JobPost[]> =>
  rowsOf(await httpPost(`${PATH}/job/getJobList`, { current: pageNum, pageSize, jobName: '', ...sent(filter) })).map(jobPostOf)
export const listResumes = async (page: Page, filter: RecordFilter): Promise<TalentResume[]> =>
  rowsOf(await httpPost(`${PATH}/resume/getResumeList`, { ...page, ...sent(filter) })).map(resumeOf)

/** The jobs that the account with this id offers. */
export const listCompanyJobs = async (id: string, { pageNum, pageSize }: Page): Promise<JobPost[]> =>
  rowsOf(await httpPost(`${PATH}/company/getCompanyJob`, { current: pageNum, pageSize, id })).map(jobPostOf)

/** The server's record of a job, to be changed. */
export const getJobFields = async (id: string): Promise<Fields> =>
  foundRecord(await httpGet(`${PATH}/job/getJobInfo/${encodeURIComponent(id)}`), 'job', 'post', 'detail', 'record')
export const getJobInfo = async (id: string): Promise<JobPost> => jobPostOf(await getJobFields(id))

export const getResumeInfo = async (id: string): Promise<TalentResume> =>
  resumeOf(foundRecord(await httpGet(`${PATH}/resume/getResumeInfo/${encodeURIComponent(id)}`), 'resume', 'record', 'detail'))

/** Lets refusals pass that only say that there is no record. */
function noneYet(failure: unknown) {
  if (!/不存在|未找到/.test(answerMessage(failure))) throw failure
}

/** The user's own, as the server keeps it; empty before they have written one. Silent. */
export async function getMyResumeFields(): Promise<Fields> {
  const { data } = fieldsOf(
    await httpGet(`${PATH}/resume/getUserResume`, undefined, { silent: true, accept: { zero: true } }).catch(noneYet),
  )
  return Array.isArray(data) ? fieldsOf(data[0]) : fieldsOf(rowsOf(fieldsOf(data).list)[0] ?? data)
}

export async function getMyResume(): Promise<TalentResume | undefined> {
  const resume = resumeOf(await getMyResumeFields())
  return resume.id || resume.title || resume.skills.length || resume.place || resume.industry ? resume : undefined
}

/** Adding and changing are silent: whoever calls tells the user how it went. */
export const addJob = (job: Fields): Promise<unknown> => httpPost(`${PATH}/job/addJob`, job, { silent: true })
export const updateJob = (job: Fields): Promise<unknown> => httpPost(`${PATH}/job/updateJobInfo`, job, { silent: true })
export const deleteJob = (id: string): Promise<unknown> =>
  httpDelete(`${PATH}/job/deleteJob/${encodeURIComponent(id)}`, undefined, { silent: true })
export const updateResumeInfo = (resume: Fields): Promise<unknown> =>
  httpPost(`${PATH}/resume/updateResumeInfo`, resume, { silent: true })

/** A job of the server's catalogue; `path` tells where it stands there. */
export interface Position {
  id: string
  name: string
  path: string
}

export const searchPositions = async (keyWord: string): Promise<Position[]> =>
  rowsOf(await httpPost(`${PATH}/position/getPositionListKeyWord`, { current: 1, pageSize: 999, keyWord }, { silent: true })).map(
    row => ({
      id: textOf(row.id),
      name: textOf(row.name),
      path: textOf(
        row.pnameall,
        row.pathFullName,
        row.fullPath,
        row.categoryPath,
        row.pathName,
        row.path,
        row.parentPath,
        row.positionPath,
        row.categoryName,
      ),
    }),
  )

/** Jobs and résumés name an industry and its code. */
export interface Industry {
  name: string
  code: string
}

export interface IndustryGroup {
  id: string
  name: string
  industries: Industry[]
}

/** The industries by their groups; one that belongs to none is left out. */
export async function getIndustryGroups(): Promise<IndustryGroup[]> {
  const rows = rowsOf(await httpPost(`${PATH}/industry/getIndustryList`, { pageNum: '1', pageSize: '1000', keyWord: '' }))
  const groups = new Map<string, IndustryGroup>()
  for (const { name, code, pId, pid, pname } of rows) {
    const groupId = textOf(pId, pid)
    if (!groupId) continue
    const group = groups.get(groupId) ?? { id: groupId, name: textOf(pname), industries: [] }
    groups.set(groupId, group)
    group.industries.push({ name: textOf(name), code: textOf(code) })
  }
  return [...groups.values()].sort((a, b) => a.id.localeCompare(b.id, 'zh-CN', { numeric: true }))
}

/** What the user has proved of themselves to the recruiting service. */
interface RecruitEntryStatus {
  realNameVerified: boolean
  enterpriseVerified: boolean
}

const isSet = (flag: unknown): boolean => ['true', '1', 'yes', '已认证'].includes(textOf(flag).toLowerCase())

export async function getRecruitEntryStatus(): Promise<RecruitEntryStatus> {
  const data = dataOf(await httpGet(`${PATH}/user/getRecruitEntryStatus`))
  const { realNameVerified, enterpriseVerified } = isRecord(data.data) ? data.data : data
  return { realNameVerified: isSet(realNameVerified), enterpriseVerified: isSet(enterpriseVerified) }
}

/** Silent, as the next. */
export const submitRecruitRealNameAuth = (record: Fields): Promise<unknown> =>
  httpPost(`${PATH}/user/submitRealNameAuth`, record, { silent: true, accept: { zero: true } })

/** A paper that proves what the user is in their company. */
interface EnterpriseAuthFile {
  url: string
  fileType: string
  key: string
  name: string
  size: number
  /** Local time, such as "2026-03-05 09:30:00". */
  addTime: string
}

export const submitRecruitEnterpriseAuth = (proof: {
  identityName: string
  position: string
  organizationName: string
  files: EnterpriseAuthFile[]
}): Promise<unknown> => httpPost(`${PATH}/user/submitEnterpriseAuth`, proof, { silent: true })

/** Makes the account a recruiter ("BOSS") or one who looks for work; `id` is that of the client record. */
export const switchRole = (id: string, role: 'BOSS' | 'DEFAULT'): Promise<unknown> =>
  httpPost(`${PATH}/user/switchRole`, { id, role }, { sets: 'recruitRole' })
