import { expect, test } from 'vitest'
import { readKefuFrame } from './customerService'
import { payRange, readJobExpectation } from './jobExpectation'
import { normalizeReviewStatus, normalizeVerifyStatus, parseSocialTextList } from './mineSocialProfile'
import { readTagNodes, tagIdsOf, withDescendants } from './socialTags'

test.each([
  [2, 'verified'],
  ['1', 'reviewing'],
  [7, 'unverified'],
  [null, 'unverified'],
  ['审核中', 'reviewing'],
  ['已认证', 'verified'],
  ['审核未通过', 'unverified'],
  ['UNVERIFIED', 'unverified'],
])('an identity of status %s is %s', (status, state) => expect(normalizeVerifyStatus(status)).toBe(state))

test.each([
  [3, '已驳回', 'rejected'],
  ['Rejected', '', 'rejected'],
  [1, '审核中', 'reviewing'],
  ['', '已通过', 'unverified'],
])('a review of status %s, called "%s", is %s', (status, name, state) => expect(normalizeReviewStatus(status, name)).toBe(state))

test.each([
  [
    [{ content: ' 建厂 ' }, { content: '' }, '获奖'],
    ['0 建厂', '2 获奖'],
  ],
  [JSON.stringify([{ content: '建厂' }, '获奖']), ['0 建厂', '1 获奖']],
  [[JSON.stringify(['建厂', '获奖'])], ['0 建厂', '1 获奖']],
  ['建厂', []],
])('the entries of %j keep the places that the server knows them by', (value, entries) =>
  expect(parseSocialTextList(value).map(({ text, index }) => `${index} ${text}`)).toEqual(entries),
)

test('tags are read from whatever form they come in, in their order, and only those in use can be had', () => {
  const tree = readTagNodes([
    { label: '兴趣', sortNo: 2, options: ['茶', { value: 7 }] },
    {
      id: 1,
      tagName: '行业',
      sortNo: 1,
      childList: [
        { id: '012', name: '铝', selected: '1' },
        { id: 12, name: '铜', status: 0 },
        { id: 13, name: '铁', delFlag: '1' },
        { id: 14, name: '锡', isLeaf: 0 },
        { id: 15, name: ' ' },
        { id: 16, name: '银', selected: true },
      ],
    },
  ])
  const tags = withDescendants(tree).filter(({ isTag }) => isTag)
  expect(tags.map(({ name }) => name)).toEqual(['铝', '银', '茶', '7'])
  expect(tags.filter(({ selected }) => selected).map(({ name }) => name)).toEqual(['铝', '银'])
  expect(tagIdsOf([...tags, ...tags])).toEqual(['012', 16, '茶', 7])
})

test.each([
  [{ salaryRange: '8000 - 12000' }, ['8000', '12000'], [8000, 12000]],
  [{ salaryA: 0, salaryB: 0, salary: '9000元' }, ['9000', '9000'], [9000, 9000]],
  [{ salaryA: 20, salaryB: 30, salary: '9000' }, ['20', '30'], [20, 30]],
  [{ salaryA: 20, salaryB: 0 }, ['20', ''], [20, 20]],
  [{ salary: '面议' }, ['面议', '面议'], [null, null]],
  [{}, ['', ''], [null, null]],
])('the pay of %j', (record, shown, sent) => {
  const { minPay, maxPay } = readJobExpectation(record)
  expect([minPay, maxPay]).toEqual(shown)
  expect(payRange(minPay, maxPay)).toEqual(sent)
})

test('an older job expectation is read by its other names', () => {
  const file = { url: '/f/1', name: '简历.pdf', size: '12', addTime: '2026-01-02 10:00:00' }
  expect(
    readJobExpectation({ id: '3', clientAccountId: 9, jobTitle: '经理', industryName: '铝, 铜，锡、', resumes: [file] }),
  ).toMatchObject({
    id: 3,
    position: '经理',
    industries: ['铝', '铜', '锡'],
    files: [{ id: 0, clientAccountId: 9, fileName: '简历.pdf', fileSize: 12, uploadedTime: '2026-01-02 10:00:00' }],
  })
})

const said = (content: unknown, more = {}) => ({ id: 5, createTime: 1000, senderType: 2, content, ...more })

test.each([
  [{ type: 'kefu_message_type', content: JSON.stringify(said('{"text":"<p>一<br/>二</p>"}')) }, '一\n二', false],
  [{ content: said('价格 <100 吗', { senderType: 1 }) }, '价格 <100 吗', true],
  [{ content: said('', { text: '三' }), senderType: 1 }, '三', true],
  [{ content: {}, body: { text: '四' } }, '四', false],
])('the frame %j says "%s"', (frame, content, isSelf) =>
  expect(readKefuFrame(JSON.stringify(frame))).toMatchObject({ content, isSelf }),
)

test.each(['pong', '{"type":"other","text":"x"}', '{"content":"{"}', '{"content":{"content":"{\\"text\\":\\"\\"}"}}'])(
  'the frame %s says nothing',
  frame => expect(readKefuFrame(frame)).toBeUndefined(),
)
