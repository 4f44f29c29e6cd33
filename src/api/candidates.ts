import { dataOf, foundRecord, isRecord, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { localTime } from '@/core/dates'
import { orDone } from '@/core/orDone'
import { httpDelete, httpGet, httpPost } from '@/core/request'

/**
 * Recruiting by the AI, as the company sees it: its jobs, whom the AI finds for them, and the talks with these people.
 * `applications.ts` is the other side of it, `recruitment.ts` the open board.
 */

/** Codes come as a text or as a record that names them. */
export const codeText = (value: unknown): string =>
  isRecord(value) ? textOf(value.code, value.value, value.name) : textOf(value)

export const JOB_STATUS_PUBLISHED = 'published'
export const JOB_STATUS_LABELS: Readonly<Record<string, string>> = {
  draft: '草稿',
  published: '招聘中',
  paused: '已暂停',
  closed: '已关闭',
}
export const JOB_TYPE_FULL_TIME = 'full_time'
export const JOB_TYPE_LABELS: Readonly<Record<string, string>> = {
  full_time: '全职',
  part_time: '兼职',
  internship: '实习',
  contract: '合同/项目制',
}

const JOB_TYPE_WORDS = { internship: /实习|应届/, part_time: /兼职/, full_time: /全职/, contract: /合同|项目|顾问/ }

/** The code of a job type, which some records tell in words; empty when it is none. */
export function normalizeJobType(value: unknown): string {
  const text = codeText(value)
  if (text in JOB_TYPE_LABELS) return text
  return Object.entries(JOB_TYPE_WORDS).find(([, words]) => words.test(text))?.[0] ?? ''
}

/** What a recruiter writes about a job; the server takes it under these names. */
interface CandidateJobText {
  jobName: string
  companyTeamName: string
  workCity: string
  jobType: string
  jobDescription: string
}

/** A job for which the AI looks for people. */
export interface CandidateJob extends CandidateJobText {
  id: string
  status: string
  /** The server's record; the job's own pages show it until they have loaded theirs. */
  fields: Fields
}

export const candidateJobOf = (row: Fields): CandidateJob => ({
  id: textOf(row.id),
  jobName: textOf(row.jobName, row.postName, row.name),
  companyTeamName: textOf(row.companyTeamName, row.companyName),
  workCity: textOf(row.workCity, row.city, row.address),
  jobType: normalizeJobType(row.jobType),
  jobDescription: textOf(row.jobDescription, row.description),
  status: codeText(row.status),
  fields: row,
})

/** All of these are silent: whoever calls tells the user how it went. */
const PATH = '/client/candidate'
const TAKEN = { zero: true, absent: true }
const get = (path: string, query?: object): Promise<unknown> => httpGet(PATH + path, query, { silent: true })
const post = async (path: string, body: object, order?: { sets: string }): Promise<Fields> =>
  dataOf(await httpPost(PATH + path, body, { silent: true, accept: TAKEN, ...order }))
/** Calls a path that takes an empty form. */
const postEmpty = (path: string, order?: { sets: string }): Promise<unknown> => post(path, new URLSearchParams(), order)

const jobPath = (id: string) => `/jobs/${encodeURIComponent(id)}`
export const candidateJobRecord = (id: string) => `candidateJob/${id}`

export const listCandidateJobs = async (): Promise<CandidateJob[]> => rowsOf(await get('/jobs')).map(candidateJobOf)
export const getCandidateJob = async (id: string): Promise<CandidateJob> => candidateJobOf(foundRecord(await get(jobPath(id))))
/** Answers the id of the new draft. */
export const createCandidateJob = async (job: Fields): Promise<string> => textOf((await post('/jobs', job)).id)
export const updateCandidateJob = (id: string, job: Fields): Promise<unknown> => post(jobPath(id), job)
export const publishCandidateJob = (id: string): Promise<unknown> =>
  postEmpty(`${jobPath(id)}/publish`, { sets: candidateJobRecord(id) })
export const pauseCandidateJob = (id: string): Promise<unknown> =>
  postEmpty(`${jobPath(id)}/pause`, { sets: candidateJobRecord(id) })
export const deleteCandidateJob = (id: string): Promise<unknown> =>
  httpDelete(PATH + jobPath(id), {}, { silent: true, accept: TAKEN, sets: candidateJobRecord(id) })

/** Somebody whom the AI has found for a job. */
export interface JobMatchRecord {
  id: string
  name: string
  avatar: string
  position: string
  workYears: number
  /** Up to 100; undefined when the AI gives none. */
  percent: number | undefined
  reason: string
  rank: string
  createTime: string
  /** The talk that came of it; empty before there is one. */
  communicationId: string
}

/** Nothing stands for no score; the smallest one is shown as 0. */
export function matchPercent(value: unknown): number | undefined {
  const score = numberOf(value)
  return score > 0 ? Math.min(100, Math.round(score)) : undefined
}

const matchOf = (row: Fields): JobMatchRecord => ({
  id: textOf(row.id),
  name: textOf(row.candidateName),
  avatar: resolveAssetUrl(textOf(row.candidateAvatar)),
  position: textOf(row.candidateCurrentPosition),
  workYears: numberOf(row.candidateWorkYears),
  percent: matchPercent(row.matchPercent),
  reason: textOf(row.matchReason),
  rank: textOf(row.matchRank),
  createTime: localTime(row.createTime),
  communicationId: textOf(row.communicationId),
})

export const listLatestJobMatches = async (id: string): Promise<JobMatchRecord[]> =>
  rowsOf(await get(`/matches${jobPath(id)}/latest`)).map(matchOf)
/** Resolves when the server has filed whom it has found. That takes long, and its answer may come too late. */
export async function runJobMatch(id: string): Promise<void> {
  const newest = async () => (await listLatestJobMatches(id))[0]?.id
  const before = await newest()
  await orDone(postEmpty(`/matches${jobPath(id)}/execute`), async () => {
    const found = await newest()
    return !!found && found !== before
  })
}

/** A recruiter's talk with somebody whom the AI has found. */
export interface CandidateCommunication {
  id: string
  conversationID: string
  peer: { userID: string; name: string; avatar: string }
  /** The recruiter, as the chat service knows them. */
  currentImUserId: string
  isActive: boolean
}

function communicationOf(row: Fields): CandidateCommunication {
  const userID = textOf(row.peerImUserId)
  return {
    id: textOf(row.id),
    conversationID: textOf(row.conversationId) || `C2C${userID}`,
    peer: { userID, name: textOf(row.peerName), avatar: resolveAssetUrl(textOf(row.peerAvatar)) },
    currentImUserId: textOf(row.currentImUserId),
    isActive: codeText(row.status) === 'active',
  }
}

const talkPath = (id: string) => `/communications/${encodeURIComponent(id)}`
export const listCommunications = async (jobId: string): Promise<CandidateCommunication[]> =>
  rowsOf(await get('/communications', { pageNo: 1, pageSize: 100, jobId })).map(communicationOf)
export const getCommunication = async (id: string): Promise<CandidateCommunication> =>
  communicationOf(dataOf(await get(talkPath(id))))
export const startCommunication = async (matchRecordId: string): Promise<CandidateCommunication> =>
  communicationOf(await post('/communications', { matchRecordId }))
export const closeCommunication = (id: string): Promise<unknown> => postEmpty(`${talkPath(id)}/close`)
