/*
 * Ends an unfinished sale in a fixed order: settle the reason, undo the payments, audit what was
 * undone, then clear the state for the next sale. A required reason that is missing stops it
 * before a payment is touched, and the confirmed reason comes back later as an argument of a fresh
 * cancelOpenSale. A payment that cannot be undone stops it too, and the sale then stays open with
 * a question or an error. The audit reads the sale from SceneSale, so it has to run before the
 * reset.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { giveUpPreSales } from '@/order/presale/giveUpPreSales'
import { listLinesAddedHere } from '@/order/rules/preSaleBill'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { abandonSaleCommand, isSaleLocked, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { summarizePaymentsForAudit, summarizeTefReversal } from '@/tef/tefPayments'
import type { UserRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { CANCEL_TARGET_SALE, SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { askAboutReversal } from './askAboutReversal'
import {
  type CancelReason,
  describeReasonForAudit,
  isCancelReasonRequired,
  openCancellationReason,
} from './cancellationReason'
import type { FailedReversal } from './reverseTefPayment'
import { undoSalePayments } from './undoSalePayments'

export interface CancelSaleOptions {
  /** The customer's card stays charged, and the audit says so. */
  discardWithoutReversal?: boolean
}

/** Cancels the sale on screen, gives back what its payments hold and starts a new one. A second call joins the first. */
export function cancelOpenSale(
  permissionUser: Partial<UserRecord> | null,
  reason: CancelReason | null = null,
  options: CancelSaleOptions = {},
): AppThunk<Promise<void>> {
  // A locked sale keeps its running command. That command may be this same cancellation, which a
  // second call joins through the key below, or the step in cancelForReason that dispatches this
  // thunk from inside itself; abandoning it here would drop the work it has begun.
  return (dispatch, getState) => {
    // A look-up that hangs must not keep the sale from ending.
    if (!isSaleLocked(getState)) dispatch(abandonSaleCommand())
    return dispatch(runSaleCommand(endSale(permissionUser, reason, options), { joinAs: 'cancelOpenSale', locks: true }))
  }
}

function endSale(
  permissionUser: Partial<UserRecord> | null,
  reason: CancelReason | null,
  { discardWithoutReversal = false }: CancelSaleOptions,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const iduserpermission = permissionUser?.iduser ?? null
    // A caller that brings a reason skips this, which keeps the question from coming up again once
    // the operator has answered it.
    if (!reason && isCancelReasonRequired(getState().HelperSettings, CANCEL_TARGET_SALE)) {
      // The request carries an id because performCancellation rebuilds permissionUser from it
      // alone: whoever gave the permission, else whoever is logged in.
      const iduser = iduserpermission ?? getLoggedUser()?.iduser ?? null
      const returnStatus = STATUS_WAITING_PRODUCT
      await dispatch(openCancellationReason({ target: CANCEL_TARGET_SALE, iduserpermission: iduser, returnStatus }))
      return
    }

    const { payments, stoppedBy } = await dispatch(undoSalePayments({ discardWithoutReversal, stopOnFailure: true }))
    // Leaving here skips both the audit and the reset, so the sale is still there for the next
    // try.
    if (stoppedBy) return dispatch(keepSale(stoppedBy, permissionUser, reason))
    await dispatch(recordSaleCancellation(payments, iduserpermission, reason))
    await dispatch(resetSaleState({ releaseServiceOrderReservation: true }))
  }
}

function keepSale(
  { payment, outcome, message }: FailedReversal,
  permissionUser: Partial<UserRecord> | null,
  reason: CancelReason | null,
): AppThunk<void> {
  return (dispatch, getState) => {
    const isSelfCheckout = getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
    // Nobody waits for the way back: a command that hangs would keep the next try from starting.
    if (!isSelfCheckout) dispatch(backToProductsFromPayment())
    if (outcome === 'unknown') {
      // No options are passed on, so the new try asks for the reversal again instead of discarding
      // the sale with the card charged.
      const cancelAgain = () => dispatch(cancelOpenSale(permissionUser, reason))
      return dispatch(askAboutReversal(payment, message, cancelAgain))
    }
    dispatch(updateSaleReducer({ interactiveError: message }))
    if (isSelfCheckout) dispatch(offerDiscard(permissionUser, reason))
  }
}

/** Once its payments went back: undoes what it saved in its presales, and audits it. */
export function recordSaleCancellation(
  payments: SalePayment[],
  iduserpermission: string | null = null,
  reason: CancelReason | null = null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Taken before the first await: whether this is a bill, and the lines of a plain sale, come
    // from this snapshot, while listLinesAddedHere reads the state anew after giveUpPreSales.
    const { productList, preSaleListForPayment, ifoodOrder, food99Order } = getState().SceneSale
    const marketplaceOrder = ifoodOrder?.idifoodorder ?? food99Order?.idfood99order
    const isBill = preSaleListForPayment.length > 0
    await dispatch(giveUpPreSales())
    // What a comanda held before is not cancelled, nor what other guests have paid of it.
    const lines = isBill ? listLinesAddedHere(getState().SceneSale) : productList
    // With 30,00 marked from_presale and 20,00 taken here, a bill's audit names the 20,00 alone.
    const undone = isBill ? payments.filter(payment => !payment.from_presale) : payments
    // A plain sale is audited even without lines or payments. A bill that was opened and left,
    // with nothing added or paid here, leaves no record.
    if (!isBill || lines.length > 0 || undone.length > 0) {
      await registerSuspiciousAction('cancel-unfinished-sale', {
        productList: lines,
        ...(marketplaceOrder && { marketplaceOrder }),
        ...(undone.length > 0 && {
          payments: summarizePaymentsForAudit(undone),
          tefReversal: summarizeTefReversal(undone.map(payment => payment.tef_reversal)),
        }),
        iduserpermission,
        ...describeReasonForAudit(reason),
      })
    }
  }
}

/** Nobody stands behind a self-checkout: the customer decides about a charge that could not be reversed. */
function offerDiscard(permissionUser: Partial<UserRecord> | null, reason: CancelReason | null): AppThunk<void> {
  return dispatch => {
    // Builds a click handler, not a click: cancel() leaves the options undefined, so
    // cancelOpenSale falls back to its empty default and tries the reversal once more.
    const cancel = (options?: CancelSaleOptions) => () => dispatch(cancelOpenSale(permissionUser, reason, options))
    // "Voltar" has no onClick, so it starts no cancellation and the sale stays as keepSale left
    // it.
    dispatch(
      dialogShow({
        title: 'Não foi possível estornar o cartão',
        text: 'O estorno do pagamento no cartão não foi concluído.<br>Se descartar a compra sem estornar, o cliente continua cobrado e o estorno terá de ser feito pela operadora do cartão.',
        buttons: [
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape' },
          {
            text: 'Descartar sem estornar',
            color: 'danger',
            icon: 'trash',
            onClick: cancel({ discardWithoutReversal: true }),
          },
          { text: 'Tentar novamente', color: 'success', icon: 'sync', hotkey: 'enter', onClick: cancel() },
        ],
      }),
    )
  }
}
