import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device/print/openCashDrawer'
import { db } from '@/helper/Database/database'
import { groupBy, sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { isClubCashback } from '@/payment/club/isClubCashback'
import { isTefPayment, isTefReversed } from '@/tef/tefPayments'
import type { SalePayment } from '@/type/SalePayment'

/** These took no money: an account, a balance or an earlier payment has its value back. */
const TYPES_WITHOUT_MONEY = ['covenant', 'cashback', 'exchange', 'customer-order']

function tookMoney({ type, value, iddocumentreturn, id_customer_order }: SalePayment): boolean {
  return value > 0 && !iddocumentreturn && !id_customer_order && !TYPES_WITHOUT_MONEY.includes(type)
}

/** Without a number no card client gives a Pix back, unless it was still held open and could be undone. */
const comesBackByClient = (payment: SalePayment) => isTefPayment(payment) || isTefReversed(payment)

/**
 * Tells the operator what the customer of a cancelled sale gets back from his hand, and opens the drawer for cash: the
 * card clients know nothing of the shop's own Pix, or of a card on a machine of its own. One notice names all of it: of
 * two with the same amount the second would pass for the first.
 */
export function giveMoneyBack(
  payments: readonly SalePayment[],
  { areCardsReversed = true, deposit = 0 } = {},
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    const returned = payments
      .filter(payment => tookMoney(payment) && !isClubCashback(settings, payment))
      .filter(payment => !(areCardsReversed && comesBackByClient(payment)))
    if (returned.length === 0 && !deposit) return
    const lines = [...groupBy(returned, ({ name }) => name)].map(
      ([name, ofMethod]) => `<b>${formatMoney(sumBy(ofMethod, ({ value }) => value))}</b> (${escapeHtml(name)})`,
    )
    if (deposit) {
      lines.push(`<b>${formatMoney(deposit)}</b> em dinheiro: o sinal da encomenda, que tinha pago esta venda.`)
    }
    const methods = await db.paymentmethod.bulkGet(returned.map(({ idpaymentmethod }) => idpaymentmethod))
    const isCash = (payment: SalePayment, index: number) =>
      payment.drawer_opened || paymentMethodOpensDrawer(methods[index] ?? payment)
    dispatch(dialogShow({ title: 'Devolva ao cliente', text: lines.join('<br>') }))
    // The next customer does not wait for a printer that is off.
    if (returned.some(isCash)) void dispatch(openCashDrawer())
  }
}
