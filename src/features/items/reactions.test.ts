import { expect, test, vi } from 'vitest'
import { toggleReaction } from './reactions'

test('what the server refuses is taken back alone, whatever was pressed meanwhile', async () => {
  const item = { isLike: false, likeCount: 3, isCollect: true, collectCount: 1 }
  let refuse: (answer: unknown) => void
  const change = vi.fn(async () => undefined as unknown)
  change.mockImplementationOnce(() => new Promise((_, reject) => (refuse = reject)))
  const target = { name: 'item/1', read: async () => undefined, change, reload: () => {} }
  const like = toggleReaction(item, 'like', target)
  const collect = toggleReaction(item, 'collect', target)
  expect(item).toEqual({ isLike: true, likeCount: 4, isCollect: false, collectCount: 0 })
  await collect
  refuse!({ msg: '点赞太频繁' })
  await like
  expect(item).toEqual({ isLike: false, likeCount: 3, isCollect: false, collectCount: 0 })
})

test('presses that all fail leave what stood there before them', async () => {
  const item = { isLike: false, likeCount: 3 }
  const fail = async () => Promise.reject({})
  const target = { name: 'item/2', read: fail, change: fail, reload: () => {} }
  await Promise.all([toggleReaction(item, 'like', target), toggleReaction(item, 'like', target)])
  expect(item).toEqual({ isLike: false, likeCount: 3 })
})
