import { recordCashRefund } from '@/cashier/books/cashRefunds'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { listCustomerOrders, releaseCustomerOrderReservation } from '@/order/portal/customerOrderCalls'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import {
  type DocumentPaymentRecord,
  type DocumentRecord,
  SYNCHRONIZATION_HELD,
  SYNCHRONIZATION_WAITING,
} from '@/type/database'

const PATIENCE_MS = 5_000

/**
 * The deposit of a customer's order had paid the cancelled sale. Where the order holds it still, or again, it stays there:
 * handed out as well, the customer would have it twice. Else he gets it in cash, on the cashier's books. Answers how much.
 */
export function giveDepositsBack(
  group: readonly DocumentRecord[],
  payments: readonly DocumentPaymentRecord[],
): AppThunk<Promise<number>> {
  return async dispatch => {
    const amount = sumBy(payments, payment => (payment.id_customer_order ? payment.total_payment : 0))
    const document = group.find(({ id_customer_order }) => id_customer_order) ?? group[0]
    if (!(amount > 0) || !document) return 0
    if (await dispatch(underVeil('Consultando a encomenda...', () => dispatch(isHeldByOrder(document))))) {
      dispatch(tellDepositStays(document, amount))
      return 0
    }
    await dispatch(recordCashRefund(amount, document.document_number))
    return amount
  }
}

/** The Portal takes the deposit with the sale. One that it has never received took none, also while the line is down. */
function isHeldByOrder(document: DocumentRecord): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const { id_customer_order, customer_order_code, synchronization } = document
    const wasNeverSent = synchronization === SYNCHRONIZATION_HELD || synchronization === SYNCHRONIZATION_WAITING
    const ask = async () => {
      // The Portal has to know of the cancellation before it can tell.
      await dispatch(synchronizeDocument())
      const open = await listCustomerOrders(String(customer_order_code ?? ''))
      return open.some(order => order.idcustomerorder === id_customer_order && order.balance > 0)
    }
    const answer = ask().catch(error => {
      logFailure('Encomenda não consultada ao cancelar a venda:', error)
      return wasNeverSent
    })
    return Promise.race([answer, sleep(PATIENCE_MS).then(() => wasNeverSent)])
  }
}

function tellDepositStays(document: DocumentRecord, amount: number): AppThunk<void> {
  return dispatch => {
    const { id_customer_order, customer_order_code, customer_order_refund } = document
    if (id_customer_order) void releaseCustomerOrderReservation(id_customer_order)
    const text = [
      `O sinal de <b>${formatMoney(amount)}</b> continua na encomenda ${escapeHtml(customer_order_code)}. Não o devolva em dinheiro.`,
      ...(customer_order_refund
        ? [
            `Receba do cliente os <b>${formatMoney(customer_order_refund)}</b> que tinham sobrado do sinal, e lance a entrada em Controle de caixa.`,
          ]
        : []),
    ]
    dispatch(dialogShow({ title: 'Sinal da encomenda', text: text.join('<br>') }))
  }
}
