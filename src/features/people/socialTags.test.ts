import { expect, test } from 'vitest'
import { readTagNodes } from '@/api/socialTags'
import { groupTags } from './socialTags'

test('tags stand under each kind that knows them by id or name, the others at the end', () => {
  const tag = (name: string, id = '') => ({ id, name })
  const kinds = readTagNodes([
    { name: '行业', children: [{ name: '材料', children: [{ id: 1, name: '型材' }, '出口'] }] },
    { name: '业务', children: ['出口'] },
    { name: '兴趣', children: ['茶'] },
  ])
  expect(groupTags([tag('铝型材', '1'), tag('出口'), tag('钓鱼')], kinds)).toEqual([
    { name: '行业', tags: ['铝型材', '出口'] },
    { name: '业务', tags: ['出口'] },
    { name: '其他标签', tags: ['钓鱼'] },
  ])
})
