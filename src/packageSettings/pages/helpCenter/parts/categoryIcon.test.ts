import { expect, test } from 'vitest'
import { apiBaseUrl } from '@/core/config'
import { categoryIcon } from './categoryIcon'

test.each([
  ['/static/a', { picture: `${apiBaseUrl}/static/a`, mark: '财' }],
  ['HTTPS://a.cn/i', { picture: 'HTTPS://a.cn/i', mark: '财' }],
  ['icons/a.PNG?v=2', { picture: `${apiBaseUrl}/client/storage/fetch/icons/a.PNG?v=2`, mark: '财' }],
  ['豆', { picture: '', mark: '豆' }],
  ['', { picture: '', mark: '财' }],
])('the icon "%s" of 财务', (icon, shown) => expect(categoryIcon({ icon, name: '财务' })).toEqual(shown))

test('a subject without a name has a mark too', () => expect(categoryIcon({ icon: '', name: '' }).mark).toBe('?'))
