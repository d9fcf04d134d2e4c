import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { type Comanda, compareComanda, getBase, getPaymentId } from '@/order/rules/compareComanda'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { dividePayment, getShareOfBill } from '@/order/rules/preSaleBill'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SalePayment } from '@/type/SalePayment'
import type { PreSale } from '@/type/SceneSale'
import { awaitPortal } from './awaitPortal'
import { getCachedPreSale } from './preSaleCache'
import { fetchComanda } from './preSaleCalls'
import { reportPreSaleFailure } from './preSaleFailures'

const NOTHING: Comanda = { lines: [], payments: [] }

/**
 * What this sale was paid lies on its presales, at the Portal. Whoever bills such a presale, or joins it to another one,
 * counts that money as paid: it is no longer this sale's to give back. It goes on as if it had come with the presale.
 * `payments` are those that are about to go back: all of this sale, unless told otherwise.
 */
export function leaveCountedPayments(payments?: readonly SalePayment[]): AppThunk<Promise<void>> {
  return leavePayments(readThere, payments)
}

/** The sale ends, and its presales keep what they hold. */
export function leaveSavedPayments(): AppThunk<Promise<void>> {
  return leavePayments(() => async () => NOTHING)
}

/** Null while the Portal does not answer. */
function readThere(preSale: PreSale): AppThunk<Promise<Comanda | null>> {
  return async dispatch => {
    try {
      return (await dispatch(awaitPortal(() => fetchComanda(preSale)))) ?? NOTHING
    } catch (error) {
      reportPreSaleFailure('Erro ao conferir pré-venda', error)
      return null
    }
  }
}

function leavePayments(
  readThere: (preSale: PreSale) => AppThunk<Promise<Comanda | null>>,
  payments?: readonly SalePayment[],
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    const parts = (payments ?? sale.paymentList.filter(payment => !payment.from_presale)).flatMap(dividePayment)
    const counted = new Set<string>()
    for (const preSale of sale.preSaleListForPayment) {
      const ofPreSale = parts.filter(({ idpresale }) => idpresale === preSale.idpresale)
      const there = ofPreSale.length > 0 && (await dispatch(readThere(preSale)))
      if (!there) continue
      const base = getBase(await getCachedPreSale(preSale.idpresale))
      const { removed } = compareComanda(base, getShareOfBill(sale, preSale), there).payments
      const gone = new Set(removed.map(getPaymentId))
      const left = ofPreSale.filter(part => gone.has(getPaymentId(part)))
      for (const part of left) counted.add(getPaymentId(part))
      if (left.length > 0) dispatch(tellPaymentsStay(preSale, left))
    }
    if (counted.size === 0) return
    const leave = (part: SalePayment) => (counted.has(getPaymentId(part)) ? { ...part, from_presale: true } : part)
    const paymentList = sale.paymentList.flatMap(payment => {
      const left = dividePayment(payment).map(leave)
      return left.some(part => counted.has(getPaymentId(part))) ? left : payment
    })
    dispatch(updateSaleReducer({ paymentList }))
  }
}

/** Shown to whoever is about to give the money back. */
function tellPaymentsStay(preSale: PreSale, payments: readonly SalePayment[]): AppThunk {
  return (dispatch, getState) => {
    const { ofTheTerm } = getPreSaleWords(getPreSaleTerm(preSale.presaletype, getState().SceneSale.preSaleTerm))
    const amount = formatMoney(sumBy(payments, ({ value }) => value))
    const text = `<b>${amount}</b> já contam como pagos na conta ${escapeHtml(`${ofTheTerm} ${preSale.identificator}`)}, também se outro dispositivo a encerrou ou uniu a outra. Só devolva esse valor ao cliente se o caixa que encerrou a conta pedir.`
    dispatch(dialogShow({ title: 'Pagamento mantido', text }))
  }
}
