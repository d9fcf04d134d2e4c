/*
 * Asks the operator what to do after a refused save and, on request, rebuilds the sale from the
 * presales the Portal now holds. All presales of the bill are fetched before the first is loaded,
 * so a missing or closed one is found while the sale is still as it was. If one is gone, the sale
 * is abandoned and payments unknown to the Portal are undone. Otherwise the presales are loaded
 * again, and the cached copies from before and after tell which lines and payments of this
 * terminal to merge back.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { getCachedPreSale } from '@/order/portal/preSaleCache'
import { fetchPreSale } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure, isAborted, reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { withEnteredLines, withoutPayments } from '@/order/rules/comandaRows'
import { withoutCountedPayments } from '@/order/rules/preSaleBill'
import { undoSalePayments } from '@/sale/engine/cancellation/undoSalePayments'
import { leavePaymentPhase } from '@/sale/engine/payment/saleBeforePromotions'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { SALEMODEL_PRESALECOLLECTOR, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { loadPreSale } from './loadPreSale'

const RELOAD = { forceOnline: true, resetOnError: false, keepSellerAsked: true }

/** The Portal refused a save: the operator goes back to the sale as it is, or takes what the Portal holds. */
export function offerPreSaleReload(refusal: unknown): AppThunk {
  return (dispatch, getState) => {
    // The dialog can be answered long after it was opened. If another sale has taken the place of
    // this one by then, the reload does nothing.
    const isSameSale = watchSale(getState)
    const { preSaleType, preSaleTerm } = getState().SceneSale
    // Escaped once here, because reloadBill puts the term into dialog texts that may carry markup.
    const term = escapeHtml(getPreSaleTerm(preSaleType, preSaleTerm))
    const reload = () => isSameSale() && dispatch(runSaleCommand(reloadBill(term), { locks: true }))
    dispatch(
      dialogShow({
        title: `Falha ao gravar ${term}`,
        text: describePreSaleFailure(refusal),
        buttons: [
          { text: 'Voltar', icon: 'undo', hotkey: 'escape' },
          { text: `Recarregar ${term}`, color: 'success', icon: 'refresh', hotkey: 'enter', onClick: reload },
        ],
      }),
    )
  }
}

function reloadBill(term: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const fail = (text: string) => dispatch(dialogShow({ title: `Falha ao recarregar ${term}`, text }))
    const { preSaleListForPayment: bill, selectedPreSale } = getState().SceneSale
    const current: PreSale[] = []
    try {
      // A bill [A, B] is fetched as A, then B. With an empty bill and A selected, A alone is
      // fetched; with neither, the loop does not run.
      for (const local of bill.length > 0 || !selectedPreSale ? bill : [selectedPreSale]) {
        const found = await dispatch(awaitPortal(() => fetchPreSale(local)))
        // The sale may have ended while the Portal was answering; nothing of it may be touched
        // then.
        if (dispatch(isSaleOver())) return
        // Only a presale that was open here and is no longer open there counts as closed. One that
        // was already in another status here is loaded again whatever its status.
        if (!found || (local.status === 'open' && found.status !== 'open')) {
          await dispatch(abandonBill())
          return fail(
            found
              ? `A ${term} foi encerrada em outro dispositivo e não pode mais ser editada.`
              : `A ${term} não foi encontrada no Portal. Ela pode ter sido encerrada ou removida em outro dispositivo.`,
          )
        }
        current.push(found)
      }
    } catch (error) {
      // An aborted request needs no message, and the sale stays as it is.
      if (isAborted(error)) return
      reportPreSaleFailure('Erro ao recarregar pré-venda', error)
      return fail(
        `Não foi possível confirmar os dados atuais no Portal. Tente novamente.<br>${describePreSaleFailure(error)}`,
      )
    }
    await dispatch(openAgain(current))
  }
}

/** What the Portal has of these presales, as this terminal last read or saved it. */
async function readKnown(bill: readonly PreSale[]): Promise<{ lines: SaleProduct[]; payments: SalePayment[] }> {
  // A presale without a cached copy adds no lines and no payments, so nothing of it counts as
  // known to the Portal.
  const copies = await Promise.all(bill.map(({ idpresale }) => getCachedPreSale(idpresale)))
  return {
    lines: copies.flatMap(copy => copy?.productList ?? []),
    payments: copies.flatMap(copy => copy?.paymentList ?? []),
  }
}

/** What the guest paid here for a bill that no longer exists goes back to him, unless the Portal had heard of it. */
function abandonBill(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentList, preSaleListForPayment } = getState().SceneSale
    const known = await readKnown(preSaleListForPayment)
    const unknown = withoutCountedPayments(paymentList, known.payments).filter(payment => !payment.from_presale)
    // undoSalePayments is given no list, so the sale's own list is first narrowed to the payments
    // that may be given back.
    dispatch(updateSaleReducer({ paymentList: unknown }))
    if (unknown.length > 0) await dispatch(undoSalePayments())
    await dispatch(resetSaleState())
  }
}

function openAgain(bill: readonly PreSale[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Has to be read before the loads: the same cache is read again after them, and the difference
    // shows which payments the Portal has dropped.
    const known = await readKnown(bill)
    // Left later, the payment phase would bring the old lines back over the new ones.
    await dispatch(leavePaymentPhase())
    const { productList, selectedPreSale } = getState().SceneSale
    // A line entered here may not name its presale yet. It gets the selected one now, since the
    // loads below can change the selection.
    const here = productList.map(line => ({ ...line, idpresale: line.idpresale || selectedPreSale?.idpresale }))
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    for (const [index, preSale] of bill.entries()) {
      // The first presale opens the sale and the later ones are added to it. A failed load ends
      // the loop, yet the merging below still runs on what the sale then holds.
      if (!(await dispatch(loadPreSale(preSale, index > 0, RELOAD)))) break
    }
    const { SceneSale: sale, HelperSettings: settings } = getState()
    // The waiter's pad has sent each line by itself.
    if (settings.general.saleModel !== SALEMODEL_PRESALECOLLECTOR) {
      dispatch(updateSaleReducer({ productList: withEnteredLines(sale.productList, here, known.lines) }))
    }
    // What was taken here stays, unless the Portal had it and has it no more: somebody else has counted it.
    const counted = withoutPayments(known.payments, (await readKnown(bill)).payments)
    // Read anew after the loads. If P1 and P2 were known before and only P1 is cached now, counted
    // holds P2, and P2 is taken off this list. With nothing dropped, the list is left untouched.
    const { paymentList } = getState().SceneSale
    if (counted.length > 0) {
      dispatch(updateSaleReducer({ paymentList: withoutCountedPayments(paymentList, counted) }))
    }
  }
}
