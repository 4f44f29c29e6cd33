import { textOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { localDay, localTime } from '@/core/dates'

/** What jobs are like; the server knows each by its place here. */
export const JOB_NATURES = ['全职', '兼职', '应届/实习'] as const

/** The place of a job's nature. Some records say it in words. */
export function jobNatureOf({ jobNature, jobType }: Fields): number {
  if ([jobNature, jobType].some(value => /^1$|兼职|part/i.test(textOf(value)))) return 1
  return textOf(jobNature) === '2' ? 2 : 0
}

/** Texts that the server keeps as a list or joined. */
export const wordsOf = (value: unknown): string[] =>
  (Array.isArray(value) ? value : textOf(value).split(/[,，、；;|]/)).map(word => textOf(word)).filter(Boolean)

/** The first of them that holds any; a record may bring an empty list beside the one that counts. */
export const firstWords = (...values: unknown[]): string[] => values.map(wordsOf).find(words => words.length) ?? []

/** What people write where they have nothing to say. */
const said = (...values: unknown[]): string => textOf(...values).replace(/^[—－-]$/, '')

/** Industries come joined by commas. */
const industriesOf = (...names: unknown[]): string => wordsOf(said(...names)).join('、')

/** The forms write the first of them; the server may go on sending the others as they were. */
const skillsOf = (row: Fields): string[] =>
  firstWords(row.skillTag, row.skillTags, row.skills, row.skillLabels, row.labels).filter(skill => said(skill))

/** Who stands behind a record, as the chat service knows them; without a `userID` nobody can write to them. */
export interface RecordOwner {
  userID: string
  name: string
  avatar: string
  company?: string
}

const userIdOf = (row: Fields): string => textOf(row.username, row.userName, row.imUserId, row.clientAccountId, row.userID)
const avatarOf = (row: Fields): string => resolveAssetUrl(textOf(row.userAvatar, row.avatar, row.avatarUrl))

/** A job that a company offers. */
export interface JobPost {
  id: string
  title: string
  nature: number
  industry: string
  industryTags: string
  salary: string
  companyName: string
  companyAvatar: string
  place: string
  education: string
  skills: string[]
  createTime: string
  duties: string
  requirements: string
  owner: RecordOwner
}

export const dutiesOf = (row: Fields): string =>
  said(row.skill, row.jobDuty, row.duty, row.postDuty, row.jobDescription, row.responsibility, row.positionDuty)
export const requirementsOf = (row: Fields): string =>
  said(row.jobRequirement, row.requirement, row.responsibilities, row.postRequirement, row.jobRequire, row.qualification)

export const jobPostOf = (row: Fields): JobPost => ({
  id: textOf(row.id, row.postId),
  title: textOf(row.postName, row.name),
  nature: jobNatureOf(row),
  industry: industriesOf(row.industry, row.industryName, row.trade, row.sector),
  industryTags: industriesOf(row.industryTagName),
  salary: said(row.salary),
  companyName: said(row.companyName),
  companyAvatar: resolveAssetUrl(textOf(row.companyAvatar)),
  place: said(row.address, row.workAddress, row.region, row.city),
  education: said(row.minEducation),
  skills: skillsOf(row),
  createTime: localTime(row.createTime, row.updateTime),
  duties: dutiesOf(row),
  requirements: requirementsOf(row),
  owner: {
    userID: userIdOf(row),
    name: textOf(row.companyName, row.postName, row.name),
    avatar: avatarOf(row),
    company: textOf(row.companyName) ? '' : textOf(row.company),
  },
})

/** What somebody offers as an employee. */
export interface TalentResume {
  id: string
  /** The job that they want. */
  title: string
  nature: number
  name: string
  avatar: string
  birthday: string
  education: string
  experience: string
  salary: string
  industry: string
  place: string
  skills: string[]
  description: string
  createTime: string
  files: { url: string; name: string; size: string }[]
  owner: RecordOwner
}

/** The wanted job goes by its name; older records hold a number in its place. */
export const wantedJobOf = ({ postName, jobName, positionName, postId }: Fields): string =>
  said(postName, jobName, positionName) || textOf(postId).replace(/^\d+$/, '')

export const strengthsOf = (row: Fields): string =>
  said(row.skill, row.advantage, row.personalAdvantage, row.merit, row.strengths, row.selfEvaluation, row.personalStrength) ||
  said(row.intro, row.selfIntro, row.introduction)

export const resumeFilesOf = (row: Fields): string[] =>
  said(row.resumePath, row.resumeUrl, row.resumeFileUrl, row.fileUrl, row.pdfUrl, row.attachmentUrl, row.url, row.path)
    .split(/[,，]/)
    .map(url => url.trim())
    .filter(Boolean)

export function resumeOf(row: Fields): TalentResume {
  const files = resumeFilesOf(row)
  // The fields about "the file" can only be meant where there is a single one.
  const [name, size] =
    files.length === 1
      ? [
          said(row.resumeFileName, row.resumeName, row.fileName, row.attachmentName),
          said(row.fileSize, row.size, row.attachmentSize, row.resumeSize, row.resumeFileSize),
        ]
      : ['', '']
  return {
    id: textOf(row.id, row.resumeId),
    title: wantedJobOf(row) || textOf(row.name, row.userName),
    nature: jobNatureOf(row),
    name: textOf(row.name, row.userName),
    avatar: avatarOf(row),
    birthday: localDay(row.birthday),
    education: said(row.education),
    experience: said(row.experience, row.workExperience, row.exp, row.expRequire, row.experienceText),
    salary: said(row.salary),
    industry: industriesOf(row.industry, row.trade, row.sector),
    place: said(row.address, row.workAddress, row.city, row.region, row.location),
    skills: skillsOf(row),
    description: strengthsOf(row),
    createTime: localTime(row.createTime, row.updateTime, row.time),
    files: files.map(url => ({ url, name, size })),
    owner: { userID: userIdOf(row), name: textOf(row.name, row.userName, row.username), avatar: avatarOf(row) },
  }
}
