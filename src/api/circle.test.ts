import { expect, test, vi } from 'vitest'
import * as request from '@/core/request'
import { circlePostOf, getCircleComments, recordIn } from './circle'
import { getHelpOffer } from './mutualHelp'

const answer = (body: object) => vi.spyOn(request, 'httpGet').mockResolvedValueOnce(body)

test.each([
  ['its pictures, of which the cover need not be one', { thumbnailPath: 'z', imgPaths: 'a, b,,c' }, ['a', 'b', 'c']],
  ['the cover, where it has nothing else', { thumbnailPath: 'z' }, ['z']],
  ['a list written as JSON', { imgPaths: '["a","b"]' }, ['a', 'b']],
  ['nothing of a list that was cut off', { imgPaths: '["a","b' }, []],
  ['no pictures', { imgPaths: '' }, []],
])('a post shows %s', (_, row, images) => expect(circlePostOf(row).images).toEqual(images))

test.each([
  ['in its data', { code: 200, data: { id: 1 } }],
  ['alone in a list', { code: 200, rows: [{ id: 1 }] }],
  ['by itself', { id: 1 }],
])('a record is found %s', (_, body) => expect(recordIn(body)).toEqual({ id: 1 }))

test('an answer without a record is none', () => expect(recordIn({ code: 200, msg: '操作成功', data: null })).toBeUndefined())

test('comments come with their replies, and are counted where the server does not', async () => {
  const reply = { id: 2, nickName: '何静', replyUserName: '陈默', content: '可以' }
  answer({ code: 0, rows: [{ id: 1, interactivenume: '3', isLike: 1, children: [reply] }] })
  const { rows, total } = await getCircleComments('5', { pageNum: 3, pageSize: 10 })
  expect(total).toBe(21)
  expect(rows).toMatchObject([{ id: '1', likeCount: 3, isLike: true, children: [{ answers: '陈默', content: '可以' }] }])
})

test.each([
  ['their name at the chat service', { username: ' u77 ', releaseUserId: 5 }, 'u77'],
  ['their number', { releaseUserId: 77 }, '77'],
  ['nothing, where the record names nobody', { releaseUserId: 0 }, ''],
])('whoever offers help is reached by %s', async (_, row, id) => {
  answer({ code: 200, data: { id: 1, ...row } })
  expect((await getHelpOffer('1'))?.author.id).toBe(id)
})
