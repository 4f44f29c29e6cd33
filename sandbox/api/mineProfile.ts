/*
 * Serves and edits what an account shows of itself, both as a person and as an employee of the
 * company it acts for. The person's single fields are saved through take, which reads, checks and
 * stores one value. Employee details live in a separate record for each company identity, so
 * switching identity switches the record. Names and pictures are written to the account and to its
 * PERSON identity together.
 */
import { Hono } from 'hono'
import { numberOf, textOf } from '@/core/answer'
import { ok, refuse, type Call, type Env, type Family } from '../server'
import { demoAccount, perAccount, type Account } from '../world'
import { contactCardOf } from './contactCards'
import { identitiesOf, identityItemsOf } from './identity'
import { invitationUrlOf } from './invitations'

/** What people tell of themselves; the age stands under the name of the year. */
const personOf = perAccount(account =>
  account === demoAccount ? { gender: '女', birthYear: 36 as number | null } : { gender: '', birthYear: null },
)

/**
 * Here 0 means selected, and undefined means that the account has chosen no identity yet.
 */
const identityOf = (account: Account) => identitiesOf(account).find(({ currentSelected }) => currentSelected === 0)
/**
 * The assertion relies on the account having a PERSON identity; without one, saving a picture or a
 * nickname would throw.
 */
const asPerson = (account: Account) => identitiesOf(account).find(({ identityType }) => identityType === 'PERSON')!

const newEmployee = (account: Account) => ({
  employeeAvatar: '',
  employeeNickname: account.name,
  employeeGender: '',
  position: '',
  phone: account.phone,
  email: '',
  intro: '',
})
/**
 * Keyed by identityId, so details saved for one company don't show in another.
 */
const employeesOf = perAccount(() => new Map<unknown, ReturnType<typeof newEmployee>>())

/** How the account appears in the company that it acts for. */
export function employeeOf(account: Account) {
  const [employees, company] = [employeesOf(account), identityOf(account)?.identityId]
  const employee = employees.get(company) ?? newEmployee(account)
  // The record is stored even on a first read, so that a later save changes the same object. Its
  // name and phone are those of that moment; a nickname changed afterwards doesn't reach it.
  employees.set(company, employee)
  return employee
}
const isGender = (value: unknown) => value === '男' || value === '女'

/**
 * Each route supplies its own check and its own way to store; never as the parameter type lets
 * each declare the value type it needs.
 */
const take = async (c: Call, isRight: (value: never) => unknown, keep: (value: never) => unknown) => {
  // Takes the body's first value whatever its field is called, so a request should carry one
  // field. An empty object gives undefined, which the check has to cope with.
  const [value] = Object.values(await c.req.json<Record<string, never>>())
  // Nothing is stored before the check has passed, so a refused value leaves the old one.
  if (!isRight(value!)) return c.json(refuse('内容格式不正确'))
  keep(value!)
  return c.json(ok())
}

export default {
  signedIn: new Hono<Env>()
    .get('/client/mine/summary', c => {
      const { account } = c.var
      const identity = identityOf(account)
      return c.json(
        ok({
          name: account.name,
          avatarUrl: identity?.avatar || account.avatar,
          identityName: identity?.identityName,
          identityType: identity?.identityType,
          organizationName: identity?.identityType === 'COMPANY' ? identity.mainTitle || identity.identityName : '',
          invitationCode: account.invitationCode,
          invitationUrl: invitationUrlOf(account),
          personIdentityTag: account === demoAccount ? { tagName: '新材料' } : null,
          memberLevel: identity?.memberName ?? '',
          username: account.phone,
          needSelectIdentity: !identity,
        }),
      )
    })
    .get('/client/mine/profile/detail', c => {
      const { account } = c.var
      return c.json(
        ok({
          ...personOf(account),
          nickName: account.name,
          currentIdentity: identityItemsOf(account).find(({ displayFlag }) => displayFlag === 0) ?? null,
          contactCard: contactCardOf(account),
        }),
      )
    })
    .post('/client/mine/profile/avatar/save', c =>
      take(c, textOf, (avatar: string) => {
        // The summary prefers the selected identity's picture, so changing the account alone
        // wouldn't show while the PERSON identity is in use.
        c.var.account.avatar = asPerson(c.var.account).avatar = avatar
      }),
    )
    .post('/client/mine/profile/nickname/save', c =>
      take(
        c,
        (name: string) => textOf(name) && name.length <= 20,
        (name: string) => {
          c.var.account.name = name
          // The PERSON identity carries the name in two fields, and both follow the account's so
          // that they don't drift apart.
          Object.assign(asPerson(c.var.account), { identityName: name, mainTitle: name })
        },
      ),
    )
    .post('/client/mine/profile/gender/save', c =>
      take(c, isGender, (gender: string) => (personOf(c.var.account).gender = gender)),
    )
    .post('/client/mine/profile/birthYear/save', c =>
      take(
        c,
        (age: number) => Number.isInteger(age) && age > 0 && age <= 120,
        (age: number) => (personOf(c.var.account).birthYear = numberOf(age)),
      ),
    )
    .get('/client/enterprise/employee/profile/detail', c =>
      c.json(identityOf(c.var.account)?.identityType === 'COMPANY' ? ok(employeeOf(c.var.account)) : refuse('当前不是企业身份')),
    )
    .post('/client/enterprise/employee/profile/save', async c => {
      // Checked before employeeOf is called, which would otherwise create a record for an identity
      // that isn't a company.
      if (identityOf(c.var.account)?.identityType !== 'COMPANY') return c.json(refuse('当前不是企业身份'))
      const body = await c.req.json<Record<string, string>>()
      const employee = employeeOf(c.var.account)
      // Fields that the employee record lacks are dropped: a body with position and salary changes
      // just the position, and one with salary alone is refused.
      const changes = Object.entries(body).filter(([field]) => field in employee)
      if (!changes.length) return c.json(refuse('没有要保存的内容'))
      // Merges into the stored record, so fields that the body leaves out keep their values.
      Object.assign(employee, Object.fromEntries(changes))
      return c.json(ok())
    }),
} satisfies Family
