import { expect, test } from 'vitest'
import { groupTags } from './socialTags'

test('tags stand under each kind that knows them by id or name, the others at the end', () => {
  const tag = (name: string, id = '') => ({ id, name })
  const kinds = [
    { name: '行业', tags: [tag('型材', '1'), tag('出口')] },
    { name: '业务', tags: [tag('出口')] },
    { name: '兴趣', tags: [tag('茶')] },
  ]
  expect(groupTags([tag('铝型材', '1'), tag('出口'), tag('钓鱼')], kinds)).toEqual([
    { name: '行业', tags: ['铝型材', '出口'] },
    { name: '业务', tags: ['出口'] },
    { name: '其他标签', tags: ['钓鱼'] },
  ])
})
