import { expect, test } from 'vitest'
import { newPasswordErrors, newPasswordProblem, type NewPasswordForm } from './newPassword'

test.each<[NewPasswordForm, string, string, errors: [string, string], problem: string]>([
  ['registration', '', '', ['', ''], '请输入密码'],
  ['registration', 'abcdef', 'ab1', ['密码必须包含数字', '密码长度不能少于6位'], '密码格式不正确，请输入6-16位，包含字母和数字'],
  ['registration', 'abc 123', '', ['密码不能包含空格', ''], '密码不能包含空格'],
  ['registration', 'abc123', 'abc124', ['', '您两次的密码输入不一致，请重新输入'], '您两次的密码输入不一致，请重新输入'],
  ['registration', 'abc123', 'abcdef', ['', '您两次的密码输入不一致，请重新输入'], '您两次的密码输入不一致，请重新输入'],
  ['change', 'abc123', 'abcdef', ['', '密码必须包含数字'], '两次输入的密码不一致'],
  ['change', '', 'abc123', ['', ''], '请输入新密码'],
  ['change', 'abc123', 'abc123', ['', ''], ''],
  ['optional', '', '', ['', ''], ''],
  ['optional', '', 'abc123', ['', '您两次的密码输入不一致，请重新输入'], '请输入密码'],
  ['optional', ' abc123 ', 'abc123', ['', ''], ''],
  // The blank around it does not make it long enough.
  ['optional', 'abc12 ', 'abc12', ['密码长度不能少于6位', '密码长度不能少于6位'], '密码格式不正确，请输入6-16位，包含字母和数字'],
])('%s: %j and %j', (form, password, repetition, errors, problem) => {
  expect(newPasswordErrors(form, password, repetition)).toEqual(errors)
  expect(newPasswordProblem(form, password, repetition)).toBe(problem)
})
