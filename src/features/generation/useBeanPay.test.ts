import { expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { forgetBeanPay } from './useBeanPay'

test.each([
  ['what can be paid elsewhere stays', '{"memoryId":"7"}', { memoryId: '7' }],
  ['what waits where nothing can be paid goes', '{"memoryId":"9999"}', undefined],
  ['what cannot be read goes', '{"memoryId"', undefined],
])('%s', (_, stored, left) => {
  localStorage.setItem('longConvPendingBeanPayResume', stored)
  forgetBeanPay('9999')
  expect(storage.get('longConvPendingBeanPayResume')).toEqual(left)
  expect(localStorage.getItem('longConvPendingBeanPayResume')).toBe(left ? stored : null)
})
