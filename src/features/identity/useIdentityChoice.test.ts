import { expect, test } from 'vitest'
import type { IdentityDictNode } from '@/api/identity'
import { useIdentityChoice } from './useIdentityChoice'

const node = (id: string, nodeName: string, children: IdentityDictNode[] = [], isGroup = false): IdentityDictNode => ({
  id,
  nodeName,
  isGroup,
  children,
})

const senior = node('21', '正高级')
const ranks = node('20', '职称', [senior], true)
const emptyGroup = node('22', '行政级别', [], true)
const official = node('2', '公务员', [ranks, emptyGroup])
const student = node('31', '学生')
const learner = node('3', '学生、自由职业者', [student])
// Nothing may rest on the id of this one.
const other = node('9', '其他')

type Choosing = ReturnType<typeof useIdentityChoice>

test.each<[string, (choosing: Choosing) => void, string | undefined]>([
  ['a role alone', c => c.toggleRole(learner), undefined],
  ['a title', c => (c.toggleRole(learner), c.toggle(learner, student)), '31 学生'],
  ['a title taken back', c => (c.toggleRole(learner), c.toggle(learner, student), c.toggle(learner, student)), undefined],
  ['a title in a folded role', c => (c.toggleRole(learner), c.toggle(learner, student), c.toggleRole(learner)), '31 学生'],
  ['a group alone', c => (c.toggleRole(official), c.toggle(official, ranks)), undefined],
  ['a group without titles', c => (c.toggleRole(official), c.toggle(official, emptyGroup)), undefined],
  ['a title in a group', c => (c.toggleRole(official), c.toggle(official, ranks), c.toggle(ranks, senior)), '21 正高级'],
  [
    'a role that another took the place of',
    c => (
      c.toggleRole(official),
      c.toggle(official, ranks),
      c.toggle(ranks, senior),
      c.toggleRole(learner),
      c.toggleRole(official),
      c.toggle(official, ranks)
    ),
    undefined,
  ],
  ['blanks', c => (c.toggleRole(other), c.write('  ')), undefined],
  ['an own text', c => (c.toggleRole(other), c.write(' 策展人 ')), '9 策展人'],
])('%s', (_, choose, expected) => {
  const choosing = useIdentityChoice()
  choose(choosing)
  const { id, title } = choosing.choice.value ?? {}
  expect(id && `${id} ${title}`).toBe(expected)
})
