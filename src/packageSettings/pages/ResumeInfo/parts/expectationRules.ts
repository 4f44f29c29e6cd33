import type { JobExpectation } from '@/api/jobExpectation'

/** The lowest pay is above the highest. What is no number is above nothing. */
export const isPayReversed = ({ minPay, maxPay }: Pick<JobExpectation, 'minPay' | 'maxPay'>): boolean =>
  Number.parseInt(minPay, 10) > Number.parseInt(maxPay, 10)

/** What the user can change, as a text that tells whether they have; the order of industries and files means nothing. */
export const expectationMark = ({ position, industries, city, minPay, maxPay, status, files }: JobExpectation): string =>
  JSON.stringify([
    [position, city, minPay, maxPay, status],
    industries.toSorted(),
    files.map(({ id, fileName, fileKey }) => JSON.stringify([id, fileName, fileKey])).toSorted(),
  ])

/** What keeps an expectation from being saved. `saved` is the mark of what the server has. */
export function expectationProblem(expectation: JobExpectation, saved: string): string | undefined {
  const { position, industries, city, minPay, maxPay, status, files } = expectation
  const missing = [
    [position, '请选择期望岗位'],
    [industries.length, '请选择从事行业'],
    [city, '请选择期望城市'],
    [minPay, '请输入期望回报-最低'],
    [maxPay, '请输入期望回报-最高'],
    [status, '请选择求职状态'],
    [files.length, '请上传附件简历'],
  ] as const
  const [, text] = missing.find(([value]) => !value) ?? []
  if (text) return text
  if (expectationMark(expectation) === saved) return '数据未修改，无需保存'
  return isPayReversed(expectation) ? '最低回报不能大于最高回报' : undefined
}
