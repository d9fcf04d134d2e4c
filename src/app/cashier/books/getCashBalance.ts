import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { getCashierPaymentMethodBalance } from './getCashierPaymentMethodBalance'

/** The cash in the drawer of the open cashier, in reais; 0 when none is open. */
export async function getCashBalance(): Promise<number> {
  const settings = getLocalSettings()
  const cashier = await getOpenCashierControl({ HelperSettings: settings })
  if (!cashier) return 0
  const methods = await db.paymentmethod
    .where({ active: 1 })
    .filter(({ type, cashieropen }) => type === 'cash' && cashieropen === 1)
    .toArray()
  const merge = settings.cashier?.mergeSaleAndBudget === true
  const balances = await Promise.all(
    methods.map(method => getCashierPaymentMethodBalance(method, cashier, merge, 'active')),
  )
  return roundDecimals(
    sumBy(balances, balance => balance?.current ?? 0),
    2,
  )
}
