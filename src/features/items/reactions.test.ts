import { expect, test } from 'vitest'
import { toggleReaction } from './reactions'

test('what the server refuses is taken back alone, whatever was pressed meanwhile', async () => {
  const item = { isLike: false, likeCount: 3, isCollect: true, collectCount: 1 }
  let refuse: (answer: unknown) => void
  const like = toggleReaction(item, 'like', new Promise((_, reject) => (refuse = reject)))
  const collect = toggleReaction(item, 'collect', Promise.resolve())
  expect(item).toEqual({ isLike: true, likeCount: 4, isCollect: false, collectCount: 0 })
  refuse!({ msg: '点赞太频繁' })
  expect([await like, await collect]).toEqual([false, true])
  expect(item).toEqual({ isLike: false, likeCount: 3, isCollect: false, collectCount: 0 })
})
