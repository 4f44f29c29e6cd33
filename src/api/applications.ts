import { fieldsOf, isAnswered, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { localTime } from '@/core/dates'
import { httpDelete, httpGet, httpPost, httpPut } from '@/core/request'
import { storage } from '@/platform/storage'
import { codeText } from './candidates'

/** Recruiting by the AI, as the applicant sees it: the résumés that it may offer to the companies of `candidates.ts`. */

/** Whether somebody has work and wants other, in the order in which the server offers the choice. */
export const EMPLOYMENT_STATUS_LABELS: Readonly<Record<string, string>> = {
  open_to_work: '离职-积极找工作',
  actively_exploring: '在职-主动看机会',
  open_to_good_roles: '在职-考虑好机会',
  not_looking: '在职-暂不考虑换工作',
  freelance_or_founder: '自由职业/创业中',
  student_or_new_grad: '学生/应届毕业生',
}
const EMPLOYMENT_STATUS_ORDER = Object.keys(EMPLOYMENT_STATUS_LABELS)

export interface ResumeFile {
  url: string
  name: string
  /** What the server calls it; a new one goes by the name of its file. */
  title?: string
  /** The ending of its name, without the dot. */
  type: string
  /** In bytes; 0 when unknown. */
  size: number
  createTime: string
}

/** What the user has sent to find work. */
export interface CandidateApplication {
  id: string
  createTime: string
  employmentStatus: string
  resume?: ResumeFile
}

function applicationOf(row: Fields): CandidateApplication {
  const resume = fieldsOf(row.resume)
  const url = textOf(resume.fileUrl)
  return {
    id: textOf(row.id),
    createTime: localTime(row.createTime),
    employmentStatus: codeText(row.employmentStatus),
    resume: url
      ? {
          url,
          name: textOf(resume.fileName, resume.resumeName),
          title: textOf(resume.resumeName),
          type: textOf(resume.fileType),
          size: numberOf(resume.fileSize),
          createTime: localTime(resume.createTime),
        }
      : undefined,
  }
}

const PATH = '/client/candidate/applications'
const OK = { zero: true, absent: true }

/** All of these are silent: whoever calls tells the user how it went. */
export const listApplications = async (): Promise<CandidateApplication[]> =>
  rowsOf(await httpGet(PATH, undefined, { silent: true })).map(applicationOf)

/** The one that the user is known by. */
export const pickResumeApplication = (applications: readonly CandidateApplication[]): CandidateApplication | undefined =>
  applications.find(({ resume }) => resume)

/** Sends a résumé and a status, as a new application or in place of what an old one holds. */
export async function saveApplication(id: string, resume: ResumeFile, employmentStatus: string): Promise<void> {
  const { url: fileUrl, name: fileName, title, type: fileType, size } = resume
  const resumeName = title || fileName.replace(/\.[^.]*$/, '') || /* sent */ '我的简历'
  const body = {
    resume: { resumeName, fileUrl, fileName, fileType, ...(size > 0 && { fileSize: size }) },
    employmentStatus,
  }
  const [send, path] = id ? [httpPut, `${PATH}/${encodeURIComponent(id)}`] : [httpPost, PATH]
  await send(path, body, { silent: true, accept: OK })
}

/** The server takes so many at once. */
const BATCH = 100

/** Stands while a removal has not come to its end: the server may refuse the next one because nothing is left of its first half. */
const BEGUN_KEY = 'resumeRemovalBegun'

/** Deletes everything that the user has sent to find work. The applications go last: whoever still has one can try again. */
export async function clearCandidateData(): Promise<void> {
  const ids = (await listApplications()).map(({ id }) => id).filter(Boolean)
  const hadBegun = storage.get(BEGUN_KEY)
  storage.set(BEGUN_KEY, true)
  await httpPost('/client/resume/remove', {}, { silent: true, accept: OK }).catch((failure: unknown) => {
    if (isAnswered(failure) && hadBegun) return
    if (isAnswered(failure)) storage.remove(BEGUN_KEY)
    throw failure
  })
  for (let from = 0; from < ids.length; from += BATCH) {
    const applicationIds = ids.slice(from, from + BATCH)
    await httpDelete(`${PATH}/batch`, { applicationIds }, { silent: true, accept: OK })
  }
  storage.remove(BEGUN_KEY)
}

/** Something that a seeker can choose, of which `key` is sent. */
export interface ResumeOption {
  key: string
  name: string
  text: string
  icon: string
}

export const getResumePreferenceOptions = async (): Promise<ResumeOption[]> =>
  rowsOf(await httpGet('/client/resume/getresumepreference', undefined, { silent: true })).map((row, i) => ({
    key: textOf(row.key, row.id, i),
    name: textOf(row.name),
    text: textOf(row.description),
    icon: resolveAssetUrl(textOf(row.url)),
  }))

/** `code` is the employment status that the option stands for. */
export interface JobStatusOption extends ResumeOption {
  code: string
}

/** Labels differ in their dashes and blanks. */
const bare = (label: string): string => label.replace(/[\s\-－—_/、,，·]/g, '')

/** Servers name a status by its code, in some spelling, or by its label alone; a nameless one goes by its place. */
export function employmentStatusFromOption({ key, name }: Fields, place: number): string {
  const code = textOf(key)
    .replace(/([a-z\d])([A-Z])/g, '$1_$2')
    .toLowerCase()
  if (code in EMPLOYMENT_STATUS_LABELS) return code
  const label = bare(textOf(name))
  return (
    EMPLOYMENT_STATUS_ORDER.find(one => bare(EMPLOYMENT_STATUS_LABELS[one]!) === label) ?? EMPLOYMENT_STATUS_ORDER[place] ?? ''
  )
}

export const getJobStatusOptions = async (): Promise<JobStatusOption[]> =>
  rowsOf(await httpGet('/client/resume/getjobstatus', undefined, { silent: true })).map((row, i) => ({
    key: textOf(row.key),
    name: textOf(row.name),
    text: textOf(row.subtitle),
    icon: '',
    code: employmentStatusFromOption(row, i),
  }))

/** What the server knows of a seeker beside their applications; each call sends what has changed. */
interface ResumeSettings {
  preferenceItemType?: string
  preferenceLabels?: string
  jobStatusItemType?: string
  jobStatusLabels?: string
  resumePath?: string
}

/** Saves what goes with a résumé: what its owner wishes for, and whether they look for work. */
export const saveResume = (settings: ResumeSettings): Promise<unknown> =>
  httpPost('/client/resume/save', settings, { silent: true })
