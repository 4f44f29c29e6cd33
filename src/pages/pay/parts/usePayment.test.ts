import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { readCashierQuery } from '@/features/payments/cashierQuery'
import { usePayment } from './usePayment'

test('however often the user presses, they pay once', async () => {
  vi.useFakeTimers()
  const cashier = readCashierQuery({ payOrderId: '1', orderType: 'recharge' })
  const { pay } = effectScope().run(() => usePayment(cashier, vi.fn()))!
  const payOnPhone = vi.fn(() => new Promise<boolean>(() => {}))
  void pay(payOnPhone)
  void pay(payOnPhone)
  await vi.waitFor(() => expect(payOnPhone).toHaveBeenCalledOnce())
})
