import { dataOf, fieldsOf, numberOf, rowsOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

export interface CardJob {
  organization: string
  position: string
}

/** What somebody shows of themselves to the friends that they choose. */
export interface ContactCard {
  /** Whether enough stands on it to be shown; the server decides. */
  configured: boolean
  name: string
  mobile: string
  /** The first one is the main one. */
  jobs: CardJob[]
  /** Whoever becomes a friend from now on sees the card. */
  autoShareNewFriend: boolean
}

/** Older cards hold a single job, beside the name. */
export function readContactCard(source: unknown): ContactCard {
  const card = fieldsOf(source)
  const list = rowsOf(card.jobList)
  return {
    configured: card.configured === true,
    name: textOf(card.cardName),
    mobile: textOf(card.cardMobile),
    autoShareNewFriend: card.autoShareNewFriend === true,
    jobs: (list.length ? list : [card])
      .toSorted((a, b) => numberOf(a.sort) - numberOf(b.sort))
      .map(job => ({ organization: textOf(job.organizationName), position: textOf(job.position) }))
      .filter(({ organization, position }) => organization || position),
  }
}

export async function getOwnContactCard(): Promise<ContactCard> {
  const answer = await httpGet('/client/mine/profile/detail', undefined, { silent: true, accept: true })
  return readContactCard(dataOf(answer).contactCard)
}

export async function saveContactCard({
  name,
  mobile,
  jobs,
  autoShareNewFriend,
}: Omit<ContactCard, 'configured'>): Promise<void> {
  const card = {
    cardName: name,
    cardMobile: mobile,
    autoShareNewFriend,
    jobList: jobs.map(({ organization, position }, i) => ({
      organizationName: organization,
      position,
      primary: i === 0,
      sort: i + 1,
    })),
  }
  await httpPost('/client/mine/profile/contact-card/save', card, { silent: true, accept: { flags: true } })
}
