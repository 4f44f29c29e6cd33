import { fieldsOf, firstOf, numberOf, numericId, textOf, type Fields, type NumericId } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { httpGet, httpPost } from '@/core/request'
import type { StoredFileInfo } from './storage'

/** A résumé as a file; null for what the server has not said yet. */
export interface ResumeFileItem {
  id: NumericId | null
  clientAccountId: NumericId
  fileUrl: string
  fileKey: string
  fileName: string
  /** In bytes. */
  fileSize: number
  uploadedTime?: string | null
  createTime: string | null
  updateTime: string | null
  isDeleted: number
  deletedTime: string | null
}

/** What work the user looks for. */
export interface JobExpectation {
  id: NumericId
  clientAccountId: NumericId
  position: string
  industries: string[]
  city: string
  /** The pay that they hope for, as typed. */
  minPay: string
  maxPay: string
  status: string
  files: ResumeFileItem[]
}

/** Older records have other names for the same. */
const FIELDS = {
  position: ['desiredPosition', 'expectedPosition', 'position', 'positionName', 'jobTitle'],
  industries: ['desiredIndustry', 'industry', 'industryName', 'expectedIndustry'],
  city: ['desiredCity', 'city', 'expectedCity', 'locationCity', 'workCity'],
  pay: ['expectedSalary', 'salary', 'expectedReward', 'compensation', 'expectationReturn', 'salaryRange'],
  status: ['jobStatus', 'status', 'employmentStatus', 'jobHuntingStatus'],
}

const PAY = /(\d+)(?:[-~到—–－_.,，](\d+))?/

/** The lowest and the highest pay. Older records hold both in one text. */
function payOf(record: Fields, written: string): [string, string] {
  const [lowest, highest] = [record.salaryA, record.salaryB].map(amount => (numberOf(amount) ? textOf(amount) : ''))
  if (lowest || highest) return [lowest!, highest!]
  const text = written.replaceAll(/\s/g, '')
  const [, from = text, to = from] = PAY.exec(text) ?? []
  return [from, to]
}

const stored = (value: unknown): string | null => textOf(value) || null

const fileOf = (file: Fields, owner: NumericId): ResumeFileItem => ({
  id: numericId(file.id) || 0,
  clientAccountId: numericId(file.clientAccountId) || owner,
  fileUrl: resolveAssetUrl(textOf(file.fileUrl, file.url, file.path)),
  fileKey: textOf(file.fileKey, file.key),
  fileName: textOf(file.fileName, file.name) || '附件简历',
  fileSize: numberOf(firstOf(file.fileSize, file.size)),
  uploadedTime: stored(firstOf(file.uploadedTime, file.addTime, file.updateTime)),
  createTime: stored(file.createTime),
  updateTime: stored(file.updateTime),
  isDeleted: numberOf(file.isDeleted),
  deletedTime: stored(file.deletedTime),
})

export function readJobExpectation(source: unknown): JobExpectation {
  const record = fieldsOf(source)
  const pick = (field: keyof typeof FIELDS) => textOf(...FIELDS[field].map(name => record[name]))
  const [minPay, maxPay] = payOf(record, pick('pay'))
  const clientAccountId = numericId(record.clientAccountId) || 0
  const files = [record.resumeFileList, record.resumeFiles, record.resumes].find(Array.isArray) ?? []
  return {
    id: numericId(record.id) || 0,
    clientAccountId,
    position: pick('position'),
    industries: pick('industries')
      .split(/[、,，]/)
      .map(name => name.trim())
      .filter(Boolean),
    city: pick('city'),
    minPay,
    maxPay,
    status: pick('status'),
    files: files.map(file => fileOf(fieldsOf(file), clientAccountId)),
  }
}

export async function getUserJobExpectation(): Promise<JobExpectation> {
  const answer = await httpGet('/client/my/userJobExpectation/detail', undefined, { silent: true })
  return readJobExpectation(fieldsOf(answer).data ?? answer)
}

/** Whole numbers, the smaller one first; one alone stands for both, and without any there are none. */
export function payRange(minPay: string, maxPay: string): [number, number] | [null, null] {
  const amounts = [minPay, maxPay].map(text => Number.parseInt(text, 10)).filter(Number.isFinite)
  return amounts.length ? [Math.min(...amounts), Math.max(...amounts)] : [null, null]
}

export function updateUserJobExpectation(expectation: JobExpectation): Promise<unknown> {
  const { id, clientAccountId, position, industries, city, minPay, maxPay, status, files } = expectation
  const [salaryA, salaryB] = payRange(minPay, maxPay)
  const record = {
    id: id || null,
    clientAccountId,
    desiredPosition: position,
    desiredIndustry: industries.join('、'),
    desiredCity: city,
    salaryA,
    salaryB,
    jobStatus: status,
    resumeFileList: files,
  }
  return httpPost('/client/my/updateUserJobExpectation', record, { silent: true })
}

/** A file that was just uploaded, to go along with the next save. */
export const newResumeFile = ({ url, key, name, size }: StoredFileInfo, clientAccountId: NumericId): ResumeFileItem => ({
  id: null,
  clientAccountId,
  fileUrl: resolveAssetUrl(url),
  fileKey: key,
  fileName: name,
  fileSize: size,
  createTime: null,
  // The server expects Greenwich time here.
  updateTime: new Date().toISOString().slice(0, 19).replace('T', ' '),
  isDeleted: 0,
  deletedTime: null,
})
