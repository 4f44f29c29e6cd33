const MISMATCH = '您两次的密码输入不一致，请重新输入'

/** The forms in which a password is chosen and repeated. */
export const NEW_PASSWORD_FORMS = {
  registration: {
    hint: '请输入密码',
    repetitionHint: '再次输入密码',
    missing: '请输入密码',
    repetitionMissing: '请再次输入密码',
    mismatch: MISMATCH,
    /** How many of the rules the line under the repetition tests again. */
    repeatedRules: 2,
    optional: false,
  },
  /** Both may stay empty; blanks around them do not count. */
  optional: {
    hint: '请输入密码（选填）',
    repetitionHint: '再次输入密码（选填）',
    missing: '请输入密码',
    repetitionMissing: '请再次输入密码',
    mismatch: MISMATCH,
    repeatedRules: 2,
    optional: true,
  },
  change: {
    hint: '请输入新密码',
    repetitionHint: '请再次输入新密码',
    missing: '请输入新密码',
    repetitionMissing: '请再次输入新密码',
    mismatch: '两次输入的密码不一致',
    repeatedRules: 5,
    optional: false,
  },
}
export type NewPasswordForm = keyof typeof NEW_PASSWORD_FORMS

const HAS_BLANK = '密码不能包含空格'

const RULES: readonly [isBroken: (password: string) => boolean, problem: string][] = [
  [password => /\s/.test(password), HAS_BLANK],
  [password => password.length < 6, '密码长度不能少于6位'],
  [password => password.length > 16, '密码长度不能超过16位'],
  [password => !/[a-z]/i.test(password), '密码必须包含字母'],
  [password => !/\d/.test(password), '密码必须包含数字'],
]

const brokenRule = (password: string, rules = RULES.length): string =>
  (password && RULES.slice(0, rules).find(([isBroken]) => isBroken(password))?.[1]) || ''

/** The lines under the two fields, worked out when one of them is left. */
export function newPasswordErrors(form: NewPasswordForm, password: string, repetition: string): [string, string] {
  const { optional, repeatedRules, mismatch } = NEW_PASSWORD_FORMS[form]
  if (optional) [password, repetition] = [password.trim(), repetition.trim()]
  const differs = repetition && repetition !== password && (password || repeatedRules < RULES.length)
  return [brokenRule(password), brokenRule(repetition, repeatedRules) || (differs ? mismatch : '')]
}

/** What keeps the two from being sent; empty when nothing does. */
export function newPasswordProblem(form: NewPasswordForm, password: string, repetition: string): string {
  const { optional, missing, repetitionMissing, mismatch } = NEW_PASSWORD_FORMS[form]
  if (optional) [password, repetition] = [password.trim(), repetition.trim()]
  if (optional && !password && !repetition) return ''
  if (!password.trim()) return missing
  if (/\s/.test(password)) return HAS_BLANK
  if (brokenRule(password)) return '密码格式不正确，请输入6-16位，包含字母和数字'
  if (!repetition.trim()) return repetitionMissing
  if (/\s/.test(repetition)) return HAS_BLANK
  return password === repetition ? '' : mismatch
}
