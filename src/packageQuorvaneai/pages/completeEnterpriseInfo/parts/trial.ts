import type { CreditRecords } from '@/api/credit'
import type { Fields } from '@/core/answer'
import { RECORD_MODULES, type RecordModule, type RecordModuleKey } from '@/features/companies/creditFile/modules'
import type { Conversation, Part } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { ENTERPRISE_INFO_STEPS, type Company } from './steps'

/**
 * The steps for a company that has no credit file yet. Nothing reaches the server or the agent: what the user enters stays in the
 * conversation until there is a file and they want it there.
 */

/** Photos are left out: the server keeps them as they come. */
const STEPS = Object.keys(ENTERPRISE_INFO_STEPS).filter(name => ENTERPRISE_INFO_STEPS[name]!.module)
const OVERVIEW = /* sent */ '信用信息概览'

let count = 0
const numbered = (record: Fields): Fields => ({ ...record, id: `local-${++count}` })

/** A part of the file, to be edited where its records are: with the server, or without a file in this list alone. */
export function moduleOf(key: RecordModuleKey, esId: string, rows: Fields[] = []): RecordModule {
  if (esId) return RECORD_MODULES[key]
  const placeOf = (id: string) => rows.findIndex(row => row.id === id)
  const done = { msg: translateText('已更新') }
  const records: CreditRecords = {
    list: async () => [...rows],
    async create(_, record) {
      rows.push(numbered(record))
      return done
    },
    async update(id, record) {
      rows.splice(placeOf(id), 1, { ...record, id })
      return done
    },
    delete: async id => void rows.splice(placeOf(id), 1),
  }
  return { ...RECORD_MODULES[key], records }
}

/** Asks whether there is anything for the first step. */
export const certificateQuestion = (words: string): Part[] => [
  { kind: 'text', text: translateText(words) },
  { kind: 'creditInquiry' },
]

const placeOf = (asked: string) => STEPS.findIndex(name => asked === name || asked === /* sent */ `完善${name}`)

/** Whether the user, or a card, asks for the file or a step of it. */
export const isAboutFile = (asked: string): boolean => asked === OVERVIEW || placeOf(asked) >= 0

/**
 * Shows the step that a card asks the agent for, or all that was entered. False for anything else. `given`: what the agent knows
 * already.
 */
export function tryStep(asked: string, conversation: Conversation, company: Company, given: Fields[] = []): boolean {
  const { drafts } = company
  if (asked === OVERVIEW) {
    for (const name of STEPS) drafts[ENTERPRISE_INFO_STEPS[name]!.module!] ??= []
    conversation.lastTurn.add({
      parts: [{ kind: 'creditOverview', esId: '', snapshot: collectCreditSnapshot(conversation, company) }],
    })
    return true
  }
  const place = placeOf(asked)
  if (place < 0) return false
  const step = STEPS[place]!
  const { module, edit, offer } = ENTERPRISE_INFO_STEPS[step]!
  conversation.lastTurn.add({
    parts: [
      {
        kind: 'creditStep',
        step,
        words: translateText(offer?.words ?? edit),
        esId: '',
        records: (drafts[module!] ??= given.map(numbered)),
        asksToConfirm: true,
        editing: !offer,
        next: STEPS[place + 1] ?? OVERVIEW,
      },
    ],
  })
  return true
}

/** All that is known of the company. Its parts stay those that the user goes on editing. */
function collectCreditSnapshot({ messages }: Conversation, { name, drafts }: Company) {
  const business = messages.flatMap(({ parts }) => parts).findLast(part => part.kind === 'creditBusiness')
  return { business: business?.info ?? { companyName: name }, records: drafts }
}
