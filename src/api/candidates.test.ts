import { expect, test } from 'vitest'
import { employmentStatusFromOption } from './applications'
import { matchPercent, normalizeJobType } from './candidates'

test.each([
  ['part_time', 'part_time'],
  [{ code: 'contract' }, 'contract'],
  ['合同/项目制', 'contract'],
  ['应届生', 'internship'],
  ['技术顾问', 'contract'],
  ['坐班', ''],
  [null, ''],
])('the job type %j is "%s"', (value, code) => expect(normalizeJobType(value)).toBe(code))

test.each([
  [87.5, 88],
  [130, 100],
  ['0.3', 0],
  [0, undefined],
  [-4, undefined],
  ['', undefined],
  ['高', undefined],
])('a score of %j is shown as %s', (value, percent) => expect(matchPercent(value)).toBe(percent))

test.each([
  [{ key: 'openToWork' }, 5, 'open_to_work'],
  [{ key: 'NOT_LOOKING' }, 0, 'not_looking'],
  [{ key: '7', name: '离职 - 积极找工作' }, 5, 'open_to_work'],
  [{ key: '7', name: '其他' }, 2, 'open_to_good_roles'],
  [{ name: '其他' }, 9, ''],
])('the option %j at place %i stands for "%s"', (option, place, code) =>
  expect(employmentStatusFromOption(option, place)).toBe(code),
)
