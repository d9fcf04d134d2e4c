import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { withoutPayments } from '@/order/rules/compareComanda'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { dividePayment } from '@/order/rules/preSaleBill'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SalePayment } from '@/type/SalePayment'
import type { PreSale } from '@/type/SceneSale'
import { awaitPortal } from './awaitPortal'
import { getCachedPreSale } from './preSaleCache'
import { fetchPreSale, ONE_SHORT_ATTEMPT } from './preSaleCalls'
import { reportPreSaleFailure } from './preSaleFailures'

/**
 * What this sale was paid lies on its presales, at the Portal. Whoever bills such a presale, or joins it to another one,
 * counts that money as paid: it is no longer this sale's to give back. It goes on as if it had come with the presale.
 */
export function leavePaymentsOfGonePreSales(): AppThunk<Promise<void>> {
  return leaveSavedPayments(preSale => dispatch => dispatch(isPreSaleGone(preSale)))
}

/** The sale ends, and its presales keep what they hold. */
export function leaveAllSavedPayments(): AppThunk<Promise<void>> {
  return leaveSavedPayments(() => async () => true)
}

/** False too while the Portal does not answer. */
export function isPreSaleGone(preSale: PreSale): AppThunk<Promise<boolean>> {
  return async dispatch => {
    try {
      return !(await dispatch(awaitPortal(() => fetchPreSale(preSale, ONE_SHORT_ATTEMPT))))
    } catch (error) {
      reportPreSaleFailure('Erro ao conferir pré-venda', error)
      return false
    }
  }
}

function leaveSavedPayments(isLeft: (preSale: PreSale) => AppThunk<Promise<boolean>>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    const divided = sale.paymentList.map(payment => ({ payment, parts: dividePayment(payment) }))
    const parts = divided.flatMap(({ parts }) => parts)
    const left = new Set<SalePayment>()
    for (const preSale of sale.preSaleListForPayment) {
      const saved = await findSaved(parts, preSale)
      if (saved.length === 0 || !(await dispatch(isLeft(preSale)))) continue
      for (const part of saved) left.add(part)
      dispatch(tellPaymentsStay(preSale, saved))
    }
    if (left.size === 0) return
    const paymentList = divided.flatMap(({ payment, parts }) =>
      parts.some(part => left.has(part))
        ? parts.map(part => (left.has(part) ? { ...part, from_presale: true } : part))
        : payment,
    )
    dispatch(updateSaleReducer({ paymentList }))
  }
}

/** Those of this sale that the presale held when it was last written. */
async function findSaved(parts: readonly SalePayment[], { idpresale }: PreSale): Promise<SalePayment[]> {
  const ofPreSale = parts.filter(part => part.idpresale === idpresale)
  const copy = await getCachedPreSale(idpresale)
  let held = withoutPayments(
    (copy?.paymentList ?? []) as SalePayment[],
    ofPreSale.filter(part => part.from_presale),
  )
  return ofPreSale.filter(part => {
    const others = part.from_presale ? held : withoutPayments(held, [part])
    const isHeld = others.length < held.length
    held = others
    return isHeld
  })
}

/** Shown to whoever is about to give the money back. */
export function tellPaymentsStay(preSale: PreSale, payments: readonly SalePayment[]): AppThunk {
  return (dispatch, getState) => {
    const { ofTheTerm } = getPreSaleWords(getPreSaleTerm(preSale.presaletype, getState().SceneSale.preSaleTerm))
    const amount = formatMoney(sumBy(payments, ({ value }) => value))
    const text = `<b>${amount}</b> já contam como pagos na conta ${escapeHtml(`${ofTheTerm} ${preSale.identificator}`)}, também se outro dispositivo a encerrou ou uniu a outra. Só devolva esse valor ao cliente se o caixa que encerrou a conta pedir.`
    dispatch(dialogShow({ title: 'Pagamento mantido', text }))
  }
}
