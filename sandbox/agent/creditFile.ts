import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { creditFileOf } from '../api/credit'
import { companyOfEsId, factsOf } from '../creditDetails'
import type { Account } from '../world'
import type { Script } from './scripts'

type File = NonNullable<ReturnType<typeof creditFileOf>>

/** In this order the agent leads through a company's credit file. */
const STEPS: [name: string, words: RegExp, read: (file: File) => unknown][] = [
  ['资质认证', /资质/, file => file.qualificationcertification],
  ['股东信息', /股东/, file => file.shareholderinfo],
  ['高管团队', /高管/, file => file.executiveteam],
  ['产品/服务信息', /产品/, file => file.productservice],
  ['财务概况', /财务/, file => file.financialoverview ?? {}],
  ['企业形象', /形象|照片/, file => file.image ?? {}],
  ['企业事迹', /事迹/, file => file.deed],
]
const OVERVIEW = '信用信息概览'
/** Sent when the user has changed the file themselves. */
const COMPLETED = '企业征信资料已完善完成'

/** What the agent says on a step, and what the file holds on it. Nothing for other questions. */
export function creditFileStep(account: Account, esId: string, question: string): Script | undefined {
  const file = creditFileOf(account, esId)
  const place = STEPS.findIndex(([, words]) => words.test(question))
  if (place < 0 && ![OVERVIEW, COMPLETED].some(words => question.includes(words))) return undefined
  if (!file) return { words: /./, answer: '没有找到您管理的企业，请先切换到企业身份。', pushes: [] }
  const step = STEPS[place]
  if (step) {
    const [name, , read] = step
    const nextStep = `下一步，${STEPS[place + 1]?.[0] ?? OVERVIEW}`
    const data = { step: name, cardInfo: read(file), operateType: 1, nextStep }
    return { words: /./, answer: '好的。', pushes: [{ type: AGENT_SOCKET_TYPES.CREDIT_FILE_STEP, data }] }
  }
  const company = companyOfEsId(esId)
  const data = {
    enterpriseInfo: { esId },
    industrialBase: company && factsOf(company),
    qualifications: file.qualificationcertification,
    shareholders: file.shareholderinfo,
    executiveTeams: file.executiveteam,
    productServices: file.productservice,
    financialOverview: file.financialoverview,
    enterpriseDeeds: file.deed,
    enterpriseImage: file.image,
  }
  return { words: /./, answer: '各项信息已经齐全。', pushes: [{ type: AGENT_SOCKET_TYPES.CREDIT_FILE_OVERVIEW, data }] }
}
