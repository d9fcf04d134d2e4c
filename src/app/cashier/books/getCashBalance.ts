import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { sumAmounts } from '@/payment/records/sumAmounts'
import { listActivePaymentMethods } from './paymentMethods'
import { readOpenCashierBalances } from './readCashierBalances'

/** The cash in the drawer of the open cashier, in reais; 0 when none is open. */
export async function getCashBalance(): Promise<number> {
  const [balanceOf, methods] = await Promise.all([
    readOpenCashierBalances(getLocalSettings()),
    listActivePaymentMethods('cashieropen'),
  ])
  if (!balanceOf) return 0
  const cashMethods = methods.filter(method => method.type === 'cash')
  return sumAmounts(cashMethods, method => balanceOf(method).current)
}
