import { expect, test } from 'vitest'
import { readProgress, readSplit } from './workPlans'

test.each([
  ['85%', 85],
  [' 12.5 % ', 12.5],
  [130, 100],
  [-5, 0],
  [0, 0],
  ['', undefined],
  [null, undefined],
  ['soon', undefined],
])('the progress %j is %j', (value, progress) => expect(readProgress(value)).toBe(progress))

test.each([
  [
    { taskName: '立项', content: '写申请' },
    { title: '立项', content: '写申请' },
  ],
  [{ content: ' 写\n  申请 ' }, { title: '写 申请' }],
  [
    { content: ' ', name: '何静' },
    { title: '何静', content: '何静', recommendedId: '7' },
  ],
  [
    { memberId: 8, name: '何静' },
    { memberId: '8', recommendedId: '8' },
  ],
  [
    { memberId: 8, aiMemberId: 9 },
    { memberId: '8', recommendedId: '9' },
  ],
  [{}, { title: '', recommendedId: '', timeConsuming: undefined }],
])('the task %j is read as %j', (task, read) => {
  const { tasks } = readSplit({ members: [{ id: 7, name: '何静' }], taskDtos: [task] })
  expect(tasks[0]).toMatchObject(read)
})
