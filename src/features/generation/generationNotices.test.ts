import { expect, test } from 'vitest'
import { classifyGenerationType } from './generationNotices'

test.each([
  [{ generationType: ' Poster ' }, '', '', 'poster'],
  [{ name: '宣传片的脚本' }, 'image', '', 'video'],
  [{ name: 'Business Plan 2027' }, 'report', '', 'business_plan'],
  [{ description: 'https://a.cn/b.pdf?x=1' }, '', '', 'report'],
  [{}, 'image', '广告落地页', 'landing_page'],
  [{}, 'image', '', 'image'],
  [{ name: '方案' }, '5', '', ''],
])('%j with %j and %j counts as %j', (payload, fallback, context, type) => {
  expect(classifyGenerationType(payload, fallback, context)).toBe(type)
})
