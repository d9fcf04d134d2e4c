/*
 * Turns the number entered in the sale into a presale of the Portal and brings it into the sale.
 * An open bill with lines is saved first, then payments still pending for the same number are
 * settled, and only then is the Portal asked. The answer is either loaded, joining an existing
 * bill, or adopted as the home of the sale's own lines. Each step that fails ends the command with
 * false, and then `done` isn't called.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { readPendingReconciles } from '@/order/portal/preSaleCache'
import { ONE_SHORT_ATTEMPT } from '@/order/portal/preSaleCalls'
import { reportPreSaleFailure, showPreSaleFailure } from '@/order/portal/preSaleFailures'
import { readInsertedPreSale } from '@/order/portal/readPreSaleAnswers'
import { reconcilePaidPreSale } from '@/order/portal/reconcilePaidPreSale'
import { normalizeForecastDate } from '@/order/rules/forecastDate'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleType, isInBill } from '@/order/rules/preSaleBill'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { PreSaleRecord } from '@/type/database'
import type { PreSale } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getSaleModelTraits } from '@/type/saleModels'
import { loadPreSale } from './loadPreSale'
import { savePreSale } from './savePreSale'

/**
 * Gets the presale of `preSaleIdentificator` from the Portal, which creates it when there is none. Without `loadAfter`
 * the sale's own lines become its lines at the next save.
 */
export function insertPreSale(loadAfter = true, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async dispatch => {
    if (await dispatch(runSaleCommand(obtainPreSale(loadAfter)))) await done()
  }
}

function obtainPreSale(loadAfter: boolean): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    // True only when the selected presale belongs to the bill; it decides whether the new one
    // joins that bill or starts its own.
    const hasBill = sale.selectedPreSale !== null && isInBill(sale, sale.selectedPreSale)
    if (hasBill && sale.productList.length > 0 && !(await dispatch(saveOpenBill()))) return false

    // The state is read anew, as the save just before may have changed it.
    const request = buildInsertRequest(getState())
    try {
      // This must come before the insert: the insert could otherwise return the presale that was
      // already paid here.
      if (await dispatch(awaitPortal(() => waitsForPortal(request)))) {
        const { Term, ending } = getPreSaleWords(getPreSaleTerm(request.presaletype, sale.preSaleTerm))
        const text = `${Term} ${request.identificator} já foi pag${ending} neste caixa e aguarda a confirmação do Portal.`
        dispatch(dialogShow({ text: escapeHtml(text) }))
        return false
      }
      const answer = await dispatch(awaitPortal(() => server.post('/presale/insert', request, ONE_SHORT_ATTEMPT)))
      const preSale = readInsertedPreSale(requireAnswer(answer).data)
      // The sale may have ended during the wait; the answer must then not touch the store.
      if (dispatch(isSaleOver())) return false
      // With a bill open, a failed load must not reset the sale, or the guests joined so far would
      // be lost from it.
      if (preSale && loadAfter) return await dispatch(loadPreSale(preSale, hasBill, { resetOnError: !hasBill }))
      if (preSale) dispatch(adoptSale(preSale))
      return true
    } catch (error) {
      dispatch(showPreSaleFailure('Erro ao criar pré-venda', error))
      return false
    }
  }
}

function saveOpenBill(): AppThunk<Promise<boolean>> {
  return async dispatch => {
    // `savePreSale` tells its success only by running the callback, so the flag stays false when
    // the save fails or stops early.
    let isSaved = false
    await dispatch(
      savePreSale(() => {
        isSaved = true
      }),
    )
    return isSaved
  }
}

function buildInsertRequest({ SceneSale: sale, HelperSettings: { general, presale } }: AppState) {
  // A type set in the sale wins over this one. The ERP type is the usual one only with external
  // control on and the own presales off.
  const usualType = presale.externalControl && !presale.active ? is.PRESALETYPE_ERP : is.PRESALETYPE_DEFAULT
  const presaletype = sale.preSaleType ?? usualType
  const operator = getLoggedUser()
  return {
    identificator: sale.preSaleIdentificator,
    // At the tables a presale goes on taking items; what a cashier writes down is complete.
    status: getSaleModelTraits(general).ends === 'on comanda' ? 'open' : 'closed',
    presaletype,
    idcustomer: sale.customerId,
    iduserseller: operator?.reference || operator?.iduser,
    instorepickup: sale.inStorePickup ? 'S' : 'N',
    forecastdeliverydate: presaletype === is.PRESALETYPE_DELIVERY ? normalizeForecastDate(sale.deliveryForecast) : '',
  }
}

/** The last guest with this number paid here: until the Portal knows, it would hand his bill to the next one. */
async function waitsForPortal(wanted: { identificator: string; presaletype: string }): Promise<boolean> {
  // The same number may exist under another type, so both must match.
  const isWanted = (row: PreSaleRecord) =>
    row.identificator === wanted.identificator && getPreSaleType(row) === wanted.presaletype
  try {
    // One after another, and the first failure stops the loop and makes the caller wait. With
    // nothing pending for this number the loop doesn't run and the answer is false.
    for (const paid of (await readPendingReconciles()).filter(isWanted)) await reconcilePaidPreSale(paid)
    return false
  } catch (error) {
    reportPreSaleFailure('Erro ao reconciliar pré-venda', error)
    return true
  }
}

/**
 * Makes the presale the selected one without reading its items; the lines in the sale are left as
 * they are.
 */
function adoptSale(preSale: PreSale): AppThunk {
  return (dispatch, getState) => {
    // An entry with the same id is replaced, so a presale never stands in the bill twice.
    const others = getState().SceneSale.preSaleListForPayment.filter(({ idpresale }) => idpresale !== preSale.idpresale)
    // Empty `lines` mean that nothing in the sale counts as read from the Portal. The equal stamps
    // let `giveUpPreSales` see that nothing has been saved yet.
    const adopted = { ...preSale, asRead: { lines: [], update: preSale.update } }
    dispatch(updateSaleReducer({ selectedPreSale: preSale, preSaleListForPayment: [...others, adopted] }))
  }
}
