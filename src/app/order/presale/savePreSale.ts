/*
 * Writes the presales of the current sale to the Portal and decides whether the caller may go on.
 * One snapshot of the state is taken, each presale is written with its own share of it, and the
 * known and cached copies are updated after each accepted write. The outcome is a boolean: true
 * lets the caller's follow-up run, false means the operator has been told why not or there was
 * nothing to save. A conflict leads to the reload dialog, other failures to a message.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { changeKnownPreSale } from '@/order/portal/changeKnownPreSale'
import { cachePreSaleItems } from '@/order/portal/preSaleCache'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import {
  isPortalOutOfReach,
  isPreSaleConflict,
  reportPreSaleFailure,
  showPreSaleFailure,
} from '@/order/portal/preSaleFailures'
import { normalizeForecastDate } from '@/order/rules/forecastDate'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { getShareOfBill, getUpdateStamp, isFirstOfBill, isInBill } from '@/order/rules/preSaleBill'
import { isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_DELIVERY, SALEMODEL_PRESALECOLLECTOR } from '@/type/sale'
import { confirmPreSaleCharges } from './confirmPreSaleCharges'
import { offerPreSaleReload } from './offerPreSaleReload'
import { printBill } from './printPreSale'

const FAILURE = 'Erro ao atualizar pré-venda'

/**
 * Writes the bill back, each presale with its own lines and payments; `done` runs only after that. Cancelled lines go along:
 * what the kitchen reads of them is the Portal's. A shop that takes payments offline goes on without the Portal, unless the
 * sale is put away afterwards: `mustReachPortal`.
 */
export function savePreSale(
  done: () => unknown = () => {},
  forcePrint = false,
  { mustReachPortal = false } = {},
): AppThunk<Promise<void>> {
  return async dispatch => {
    // done runs after the command has ended, not within it.
    if (await dispatch(runSaleCommand(writeBill(forcePrint, mustReachPortal)))) await done()
  }
}

/** What the guests on screen have to pay. The Portal holds what is printed: the fee and the discounts are saved first. */
export function printBillToPay(): AppThunk<Promise<void>> {
  // Printing is started but not awaited, so the save ends without waiting for the paper. A failed
  // print shows its own message.
  return dispatch => dispatch(savePreSale(() => void dispatch(printBill()), false, { mustReachPortal: true }))
}

function writeBill(forcePrint: boolean, mustReachPortal: boolean): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const { selectedPreSale } = sale
    if (!selectedPreSale) return false
    // Cancelled lines are exempt: a bad quantity on one of them does not block the save.
    if (sale.productList.some(line => !line.cancelled && !isValidItemQuantity(line.quantity))) {
      showFastMessage('Há um item com quantidade inválida. Corrija a quantidade antes de salvar.', 'danger')
      return false
    }
    const mayGoOn = settings.general.allowOfflinePresalePayment && !mustReachPortal
    // The selected presale is taken out and appended last, so it is written once. For a bill [A,
    // B] with B selected, the writes are A and B; for an empty bill, only the selected one.
    const joined = sale.preSaleListForPayment.filter(({ idpresale }) => idpresale !== selectedPreSale.idpresale)
    // All writes share this snapshot. Each accepted write changes the known presales, and a write
    // that read the live state could see a half-updated bill.
    const state = getState()
    try {
      await dispatch(
        awaitPortal(async () => {
          const writes = [...joined, selectedPreSale].map(preSale => dispatch(writePreSale(state, preSale, forcePrint)))
          // Waits until every write has ended, whatever its result; the next line then throws the
          // first failure. With Promise.all alone, the error would be handled while other writes
          // were still under way.
          await Promise.allSettled(writes)
          await Promise.all(writes)
        }),
      )
      if (isInBill(sale, selectedPreSale) && !dispatch(isSaleOver())) await dispatch(confirmPreSaleCharges())
    } catch (error) {
      // Both cases are only reported and fall through to the last return. It gives false for a
      // sale that ended meanwhile, and true for a Portal out of reach in a shop that may go on
      // without it.
      if (dispatch(isSaleOver()) || (mayGoOn && isPortalOutOfReach(error))) {
        reportPreSaleFailure(FAILURE, error)
      } else if (isPreSaleConflict(error)) {
        reportPreSaleFailure(FAILURE, error)
        dispatch(offerPreSaleReload(error))
        return false
      } else {
        dispatch(
          showPreSaleFailure(
            FAILURE,
            error,
            `Falha ao gravar ${escapeHtml(getPreSaleTerm(sale.preSaleType, sale.preSaleTerm))}`,
          ),
        )
        return false
      }
    }
    return !dispatch(isSaleOver())
  }
}

/**
 * Posts one presale from the given snapshot, never from the live state. The known copy is changed
 * only after the post has succeeded, so a refused save leaves the old stamp in place.
 */
function writePreSale(state: AppState, preSale: PreSale, forcePrint: boolean): AppThunk<Promise<void>> {
  return async dispatch => {
    const { SceneSale: sale, HelperSettings: settings } = state
    const { idpresale, presaletype } = preSale
    const share = getShareOfBill(sale, preSale)
    // Both marks are dropped from what is sent and from what is cached.
    const payments = share.payments.map(({ from_presale: _saved, of_open_bill: _open, ...payment }) => payment)
    // A whole save replaces the Portal's lines, so they must have been read. The waiter's pad sends each line by itself.
    const isWhole = isInBill(sale, preSale) && settings.general.saleModel !== SALEMODEL_PRESALECOLLECTOR
    // The place chosen in the sale belongs to the selected presale alone; the others of the bill
    // keep their own.
    const isPlaced = sale.preSalePlace && idpresale === sale.selectedPreSale?.idpresale
    // Customer, note and seller of the sale go to the first presale of the bill, while the others
    // send their own values back. The place is spread last so that it wins over the one already
    // stored.
    const fields = {
      ...(isFirstOfBill(sale, preSale) ? describeSale(state, preSale) : describeAsItIs(preSale)),
      ...(isPlaced && { place: sale.preSalePlace }),
    }
    const request = {
      idpresale,
      presaletype,
      lastUpdate: getUpdateStamp(preSale),
      ...(isWhole && { forcePrint }),
      data: { ...fields, ...(isWhole && { products: share.lines.map(withSerializedPizzaSnapshot), payments }) },
    }
    const stamp = await postPreSaleChange('/presale/update', request)
    // The stamp comes after the fields, so values in the Portal's answer take precedence.
    await dispatch(changeKnownPreSale(idpresale, { ...fields, ...stamp }))
    // Lines and payments are cached only when they were sent; otherwise the cache would claim that
    // the Portal holds lines it never got.
    if (isWhole) await cachePreSaleItems({ ...preSale, ...fields, ...stamp }, share.lines, payments)
  }
}

function describeAsItIs(preSale: PreSale) {
  const { note, priority, customercpfcnpj, customername, customerphone, iduserseller, place } = preSale
  return { note, priority, customercpfcnpj, customername, customerphone, iduserseller, place }
}

/** What the sale never read from the presale, such as its place, is not emptied by it. */
function describeSale({ SceneSale: sale, HelperSettings: { presale: settings } }: AppState, preSale: PreSale) {
  // Decides what an empty field means. If the presale was read into the sale, an emptied customer
  // name was cleared on purpose and is sent empty; if not, the presale keeps its own name unless
  // the sale has one.
  const wasRead = isInBill(sale, preSale)
  const ownsCpfCnpj = wasRead && settings.autoImportCustomerCpfCnpj !== false
  // Where the seller is asked at every opening, a presale that already has one keeps it; a presale
  // without one takes the sale's seller.
  const keepsItsSeller = settings.askUserSellerEveryOpening && preSale.iduserseller
  const forecast = normalizeForecastDate(sale.deliveryForecast)
  // Both dates are normalized first, so the same moment in two notations does not count as a
  // change. Only delivery presales send a forecast.
  const isForecastChanged =
    preSale.presaletype === PRESALETYPE_DELIVERY && forecast !== normalizeForecastDate(preSale.forecastdeliverydate)
  return {
    ...describeAsItIs(preSale),
    ...(wasRead && { note: sale.saleNote, priority: sale.salePriority }),
    ...((wasRead || sale.customerName) && { customername: sale.customerName }),
    ...((ownsCpfCnpj || sale.customerCpfCnpj) && { customercpfcnpj: sale.customerCpfCnpj }),
    ...(sale.customerPhone && { customerphone: sale.customerPhone }),
    ...(sale.userSeller && !keepsItsSeller && { iduserseller: sale.userSeller.iduser }),
    ...(wasRead && isForecastChanged && { forecastdeliverydate: forecast }),
  }
}
