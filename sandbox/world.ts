import { randomUUID } from 'node:crypto'

export const HOUR = 3_600_000
export const DAY = 24 * HOUR

/** How the server writes a moment. */
export const timeText = (moment = Date.now()): string => new Date(moment).toLocaleString('sv-SE')

/** A person who uses the app. Each family of paths keeps what it knows of them in a `perAccount` of its own. */
export interface Account {
  id: number
  phone: string
  password: string
  name: string
  avatar: string
  /** Whom they work for; empty for many. */
  company: string
  invitationCode: string
  /** Nobody has signed in to it yet. */
  fresh: boolean
}

export const accounts: Account[] = []
const tokens = new Map<string, Account>()

export function createAccount(phone: string, given: Partial<Account> = {}): Account {
  const id = 10001 + accounts.length
  const account: Account = {
    id,
    phone,
    password: '',
    name: `用户${phone.slice(-4)}`,
    avatar: '',
    company: '',
    invitationCode: `VQ${id}`,
    fresh: true,
    ...given,
  }
  accounts.push(account)
  return account
}

export const accountOfPhone = (phone: string): Account | undefined => accounts.find(account => account.phone === phone)
export const accountOfToken = (token: string): Account | undefined => tokens.get(token)

export function openSession(account: Account): string {
  const token = randomUUID()
  tokens.set(token, account)
  return token
}

/** Nobody signs in to it any more, and its phone may begin anew. */
export function closeAccount(account: Account): void {
  for (const [token, owner] of tokens) if (owner === account) tokens.delete(token)
  Object.assign(account, { phone: `closed-${account.id}`, fresh: true })
}

/** State that belongs to one account, made when it is first asked for. */
export function perAccount<T>(create: (account: Account) => T): (account: Account) => T {
  const states = new WeakMap<Account, T>()
  return account => {
    if (!states.has(account)) states.set(account, create(account))
    return states.get(account)!
  }
}

/** The ready account that the README names. */
export const demoAccount = createAccount('13800006688', {
  password: 'velmo2026',
  name: '林知夏',
  avatar: '/static/people/linzhixia.webp',
  company: '北程科技（杭州）有限公司',
  fresh: false,
})

/**
 * Begins with the demo account's tasks, jobs, applications, files and companies: so does everybody whose number begins with 136, for flows
 * that change what they find.
 */
export const isLikeDemo = (account: Account): boolean => account === demoAccount || account.phone.startsWith('136')

/** Where phones reach this server and its API; known from the first request or socket on. */
export const site = { origin: '', api: '' }

/** The same data with whole addresses in place of the paths of pictures and videos. */
export const withAddresses = <T>(data: T): T =>
  JSON.parse(JSON.stringify(data).replaceAll(/(?<=["',])(?=\/static\/)/g, site.origin)) as T
