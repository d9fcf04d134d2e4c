/** The sale that was on screen comes back: after a restart, a power cut or a visit to the menu. */

import { openCashierHistory } from '@/cashier/movement/cashierHistory'
import { openCashierMovement } from '@/cashier/movement/openCashierMovement'
import type { AppThunk } from '@/core/store'
import { checkRestoredFood99Sale } from '@/delivery/billing/checkRestoredFood99Sale'
import { showOnSecondDisplay } from '@/device/native/showOnSecondDisplay'
import { openCustomerOrders } from '@/order/customerOrder/customerOrderViews'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { takeBackDocument } from '@/payment/finalize/takeBackDocument'
import { recordSaleCancellation } from '@/sale/engine/cancellation/cancelOpenSale'
import { undoSalePayments } from '@/sale/engine/cancellation/undoSalePayments'
import { searchDocuments } from '@/sale/engine/document/searchDocuments'
import { checkRestoredSaleDuplicates } from '@/sale/engine/guard/duplicateSale'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { leavePaymentPhase } from '@/sale/engine/payment/saleBeforePromotions'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleCommandRunning, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { checkLabelWeight, readProductWeightFromScale } from '@/sale/item/scaleReadings'
import { findUnnumberedDocument, setSaleAttempt } from '@/sale/state/saleAttempt'
import { getStartOperation, isPaymentStatus, isSaleEmpty } from '@/sale/state/salePredicates'
import { readSavedSale, type SavedSale } from '@/sale/state/savedSale'
import { replaceSale } from '@/sale/state/updateSaleReducer'
import type { HelperSettings } from '@/type/HelperSettings'
import { INITIAL_SALE_STATE, type SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getSaleModelTraits } from '@/type/saleModels'
import { getStatusTraits } from '@/type/statuses'

/** Nobody is there any more to answer what these statuses were waiting for. */
const CONTINUED_STATUSES: Record<string, is.SaleStatus> = {
  STATUS_WAITING_CUSTOMER_PHONE: is.STATUS_MANAGING_PRESALE,
  [is.STATUS_LABEL_WEIGHT_MISMATCH]: is.STATUS_WAITING_LABEL_WEIGHT_CHECK,
  [is.STATUS_WAITING_PAYMENT_PROCESSING]: is.STATUS_WAITING_PAYMENT_METHOD,
  [is.STATUS_VERIFYING_COVENANT_CPFCNPJ]: is.STATUS_WAITING_PAYMENT_METHOD,
}

export function restoreSavedSale(): AppThunk {
  return (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    const saved = readSavedSale()
    if (saved && isWorthRestoring(saved, settings)) dispatch(continueSale(prepareSavedSale(saved, settings)))
    else if (saved && holdsMoney(saved)) void dispatch(undoSavedSale())
    else {
      setSaleAttempt(null, null)
      dispatch(resetSaleState())
    }
    showOnSecondDisplay('CAIXA LIVRE', 'center', 'lg')
  }
}

/** Another way of selling was chosen while the scene is open: a sale that can go on there stays as it is. */
export function goOnAsChosen(): AppThunk {
  return (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    if (!sale.saleInitialized || !isWorthRestoring(sale, settings)) dispatch(restoreSavedSale())
  }
}

/** Another sale model may have been chosen since. Only where sales are paid somebody can finish it. */
function isWorthRestoring(saved: SavedSale, { general, presale }: HelperSettings): boolean {
  const began = saved.initialSaleStatus ?? is.STATUS_WAITING_PRODUCT
  // The waiter's pad writes each item to its comanda at once.
  if (getSaleModelTraits(general).ends !== 'paid' || began === is.STATUS_LISTING_PRESALES) return false
  // A guest pays for what he took himself, and not for a table.
  if (general.saleModel === is.SALEMODEL_SELFCHECKOUT && saved.selectedPreSale) return false
  if (saved.productList?.length || saved.paymentList?.length) return true
  // Begun under other settings, it would go on asking for a price or a comanda, with no way to sell.
  const beginsAlike = began === is.STATUS_WAITING_PRODUCT && !presale.keepOnlyPreSaleWorking
  return beginsAlike && saved.saleStatus !== is.STATUS_CONFIRMING_EXIT
}

/** What a comanda's guests paid before stays with it, and so do the payments of a finished sale. */
const holdsMoney = ({ idDocument, paymentList = [] }: SavedSale) =>
  !idDocument && paymentList.some(payment => !payment.from_presale)

function undoSavedSale(): AppThunk<Promise<unknown>> {
  return runSaleCommand(
    async dispatch => {
      const logUndone = (error: unknown) => console.error('Os pagamentos da venda não foram desfeitos:', error)
      await dispatch(giveBackSavedPayments()).catch(logUndone)
      await dispatch(resetSaleState({ releaseServiceOrderReservation: true }))
    },
    { locks: true },
  )
}

/** Before a sale is dropped, on screen or only stored: undoes its payments, and the audit hears of it. */
export function giveBackSavedPayments(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // After a start the sale is only in storage, until the sale scene opens.
    const saved = getState().SceneSale.paymentList.length > 0 ? null : readSavedSale()
    if (saved) await dispatch(replaceSale(prepareSavedSale(saved, getState().HelperSettings)))
    if (!holdsMoney(getState().SceneSale)) return
    await takeBackDocument(getState().SceneSale)
    const { payments } = await dispatch(undoSalePayments())
    await dispatch(recordSaleCancellation(payments))
  }
}

/** Takes out of the stored record what belonged to the moment. */
export function prepareSavedSale(saved: SavedSale, settings: Pick<HelperSettings, 'budget'>): SavedSale {
  // Whether there is a prompt band is told by the screen that stands now, perhaps one of another sale model.
  const { ifoodOrder, food99Order, interactiveIsActive: _hadBand, ...sale } = saved
  const prepared: SavedSale = {
    ...sale,
    saleKey: saved.saleKey || crypto.randomUUID(),
    ...(ifoodOrder && { ifoodOrder }),
    ...(food99Order && { food99Order }),
    loading: false,
    showingDocumentFinder: false,
    showingAdminMenu: false,
    askingAdminPassword: false,
    bleedGate: null,
    tefCancelableWaiting: false,
  }
  const continued = CONTINUED_STATUSES[saved.saleStatus ?? '']
  if (continued) prepared.saleStatus = continued
  if (saved.saleStatus === is.STATUS_MANAGING_TEF) {
    prepared.saleStatus = saved.paymentList?.length ? is.STATUS_WAITING_PAYMENT_METHOD : is.STATUS_WAITING_PRODUCT
  }
  if (isPaidWithoutDocument({ ...INITIAL_SALE_STATE, ...prepared })) {
    prepared.saleStatus = is.STATUS_WAITING_PAYMENT_METHOD
  }
  if (getStatusTraits(saved.saleStatus).asks === 'document') {
    prepared.searchDocumentResult = []
    prepared.searchDocumentSelectedIndex = null
  }

  const isBudget = saved.operation === is.OPERATION_BUDGET
  if (isBudget && !settings.budget.active) prepared.operation = is.OPERATION_SALE
  const canStartAnew =
    (isBudget || saved.operation === is.OPERATION_SALE) && isSaleEmpty({ ...INITIAL_SALE_STATE, ...prepared })
  if (settings.budget.active && saved.operation && canStartAnew) {
    prepared.operation = getStartOperation(settings.budget, saved.operation)
  }
  return prepared
}

/** The power went before the sale was stored: the next key at the payment methods finishes it. */
function isPaidWithoutDocument(sale: SceneSaleState): boolean {
  const isPaid = sale.paymentList.length > 0 && sale.totalRemaining <= 0
  return isPaid && !sale.idDocument && isPaymentStatus(sale.saleStatus, sale.lastSaleStatus)
}

/** The power went after the sale was stored: it is finished as it is, before anybody can change it. */
function finishStoredSale(sale: SceneSaleState): AppThunk<Promise<void>> {
  const finish: AppThunk<Promise<void>> = async dispatch => {
    if (await dispatch(checkRestoredSaleDuplicates())) return
    if (await findUnnumberedDocument(sale)) await dispatch(finalizeSale())
  }
  return runSaleCommand(finish, { locks: isPaidWithoutDocument(sale) })
}

function continueSale(sale: SavedSale): AppThunk {
  return (dispatch, getState) => {
    dispatch(replaceSale(sale))
    const { saleStatus = null, lastSaleStatus = null } = sale
    const isPaying = isPaymentStatus(saleStatus, lastSaleStatus) || isPaymentStatus(lastSaleStatus)
    // The way to the payment was cut off; a visit to another scene interrupts nothing.
    if (!isPaying && !isSaleCommandRunning(getState)) void dispatch(leavePaymentPhase())
    // The payment that was under way is gone, and with it what its method gave.
    const isChoosing = sale.saleStatus === is.STATUS_WAITING_PAYMENT_METHOD && Number(sale.totalRemaining) > 0
    // A restart has ended the club's transaction: its next one gives the sale its discounts anew.
    const isClubGone = sale.customerFidelity && !getState().HelperMercafacil.mercafacil
    if (isChoosing) void dispatch(isClubGone ? backToProductsFromPayment() : backToPaymentMethods())
    if (getStatusTraits(sale.saleStatus).asks === 'document') dispatch(searchDocuments())
    if (sale.saleStatus === is.STATUS_WAITING_FOR_BALANCE_READING) dispatch(readProductWeightFromScale())
    if (sale.saleStatus === is.STATUS_WAITING_LABEL_WEIGHT_CHECK) dispatch(checkLabelWeight())
    if (sale.saleStatus === is.STATUS_MANAGING_CUSTOMER_ORDER) dispatch(openCustomerOrders())
    // An order that was paid away from this scene was stored with its marketplace's method as the only one.
    const isOrder = sale.ifoodOrder || sale.food99Order
    if (isOrder && sale.saleStatus === is.STATUS_WAITING_PAYMENT_METHOD) void dispatch(loadPaymentMethodList())
    void dispatch(finishStoredSale(getState().SceneSale))
    void dispatch(checkRestoredFood99Sale())
    const isMovingCashier =
      sale.saleStatus === is.STATUS_MOVING_CASHIER || sale.saleStatus === is.STATUS_VIEWING_CASHIER_HISTORY
    if (isMovingCashier) dispatch(openCashierMovement())
    if (sale.saleStatus === is.STATUS_VIEWING_CASHIER_HISTORY) dispatch(openCashierHistory())
  }
}
