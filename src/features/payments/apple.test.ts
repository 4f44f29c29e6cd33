import { expect, test } from 'vitest'
import { packageOf } from '@/api/wallet'
import { appleTokenProductIdPrefix } from '@/core/config'
import { formatIapError } from './iapError'
import { resolveAppleProductId } from './orderPackage'

test.each([
  [{ code: 2 }, null],
  ['Error Domain=SKErrorDomain Code= 2 "(null)"', null],
  ['Error Domain=SKErrorDomain Code=20 "x"', 'Error Domain=SKErrorDomain Code=20 "x"'],
  [new Error('payment cancelled'), null],
  [new DOMException('', 'AbortError'), null],
  [{ code: -2, message: 'Not today' }, null],
  ['User cancelled', null],
  [{ msg: 'Payment_appleiap:  商品不存在\r\nat line 3' }, '商品不存在'],
  [{ message: '长'.repeat(97) }, `${'长'.repeat(95)}…`],
  [{ statusCode: 502 }, '支付失败'],
  [undefined, '支付失败'],
])('of the failure %j the user reads %j', (failure, text) => {
  expect(formatIapError(failure, '支付失败')).toBe(text)
})

test.each([
  [{ productId: '12345', iosProductId: ' com.app.beans ' }, '', 'com.app.beans'],
  [{ payPrice: 600 }, 'com.app.ordered', 'com.app.ordered'],
  [{ payPrice: 600 }, '', `${appleTokenProductIdPrefix}6`],
  [{ payPrice: 49, productId: '.app.beans' }, '', `${appleTokenProductIdPrefix}1`],
  [{ payPrice: 600, packageType: '1001' }, '', ''],
])('the package %j, ordered as %j, is %j to the App Store', (row, productId, expected) => {
  expect(resolveAppleProductId({ productId }, packageOf(row))).toBe(expected)
})
