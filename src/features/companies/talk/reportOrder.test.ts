import { expect, test } from 'vitest'
import { packageOf } from '@/api/wallet'
import { findReportPrice } from './reportOrder'

test.each([
  [
    [
      { id: 1, name: '征信报告', payPrice: 990 },
      { id: 2, name: '征信报告+解读', payPrice: 1990 },
    ],
    990,
  ],
  [
    [
      { id: 1, name: '含 AI 分析', payPrice: 1990 },
      { id: 2, name: '征信报告', payPrice: 990 },
    ],
    1990,
  ],
  [
    [
      { id: 1, name: '征信报告', hot: true, price: 30 },
      { id: 2, name: '标准版', price: '9.9' },
      { id: 3, name: '完整版' },
    ],
    990,
  ],
  [[{ id: 1, name: '征信报告', amount: 990 }], 990],
  [[{ id: 1, name: '征信报告', payPrice: 0, price: 9.9 }], 0],
  // Nobody agrees to a price that cannot be read.
  [[{ id: 1, name: '征信报告' }], undefined],
  [[{ id: 1, name: '征信报告', payPrice: '面议' }], undefined],
  [[{ id: 'x1', name: '征信报告', payPrice: 990 }], undefined],
])('of %j the one for %s is sold', (rows, price) => expect(findReportPrice(rows.map(packageOf))).toBe(price))
