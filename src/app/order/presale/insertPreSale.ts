import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { readCachedPreSaleList, readPendingReconciles } from '@/order/portal/preSaleCache'
import { ONE_SHORT_ATTEMPT } from '@/order/portal/preSaleCalls'
import { isPortalOutOfReach, reportPreSaleFailure, showPreSaleFailure } from '@/order/portal/preSaleFailures'
import { readInsertedPreSale } from '@/order/portal/readPreSaleAnswers'
import { settlePaidPreSale } from '@/order/portal/settlePaidPreSale'
import { normalizeForecastDate } from '@/order/rules/forecastDate'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleType, isInBill } from '@/order/rules/preSaleBill'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { refuseScan } from '@/sale/item/enqueueScan'
import { findProductIdByCode } from '@/sale/item/findProductByCode'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { PreSale } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getSaleModelTraits } from '@/type/saleModels'
import { loadPreSale } from './loadPreSale'
import { savePreSale } from './savePreSale'

const NOTICE_MS = 8000

/**
 * Gets the presale of `preSaleIdentificator` from the Portal, which creates it when there is none. Without `loadAfter`
 * the sale's own lines become its lines at the next save. Without the Portal a shop with `allowOfflinePresalePayment` opens what
 * this terminal last read of it.
 */
export function insertPreSale(loadAfter = true, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async dispatch => {
    if (await dispatch(runSaleCommand(obtainPreSale(loadAfter)))) await done()
  }
}

function obtainPreSale(loadAfter: boolean): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const hasBill = sale.selectedPreSale !== null && isInBill(sale, sale.selectedPreSale)
    if (hasBill && sale.productList.length > 0 && !(await dispatch(saveOpenBill()))) return false

    const request = buildInsertRequest(getState())
    if (await isScannedProduct(getState(), request.identificator)) {
      dispatch(refuseScan(request.identificator))
      return false
    }
    const mayUseCopy = loadAfter && getState().HelperSettings.general.allowOfflinePresalePayment
    try {
      if (await dispatch(awaitPortal(() => dispatch(waitsForPortal(request))))) {
        const { Term, ending } = getPreSaleWords(getPreSaleTerm(request.presaletype, sale.preSaleTerm))
        const text = `${Term} ${request.identificator} já foi pag${ending} neste caixa e aguarda a confirmação do Portal.`
        dispatch(dialogShow({ text: escapeHtml(text) }))
        return false
      }
      const answer = await dispatch(awaitPortal(() => server.post('/presale/insert', request, ONE_SHORT_ATTEMPT)))
      const preSale = readInsertedPreSale(requireAnswer(answer).data)
      if (dispatch(isSaleOver())) return false
      if (preSale && loadAfter) return await dispatch(loadPreSale(preSale, hasBill))
      if (preSale) dispatch(adoptSale(preSale))
      return true
    } catch (error) {
      const copy = mayUseCopy && isPortalOutOfReach(error) && (await findCopy(request))
      if (copy && !dispatch(isSaleOver())) return await dispatch(openCopy(copy, hasBill))
      dispatch(showPreSaleFailure('Erro ao criar pré-venda', error))
      return false
    }
  }
}

/** A product scanned where the number is asked would open a bill of that number. Short codes are numbers of both. */
async function isScannedProduct(state: AppState, identificator: string): Promise<boolean> {
  return /^\d{8,}$/.test(identificator) && (await findProductIdByCode(state, identificator)) !== undefined
}

/** Without the line a guest still pays at the number on his card. */
async function findCopy({ identificator, presaletype }: { identificator: string; presaletype: string }) {
  const known = identificator ? await readCachedPreSaleList({ presaletype }) : []
  return known.find(preSale => preSale.identificator === identificator)
}

function openCopy(copy: PreSale, hasBill: boolean): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const isOpen = await dispatch(loadPreSale(copy, hasBill))
    if (isOpen && getState().SceneSale.preSaleCacheOffline) {
      const text = 'Sem conexão: os itens são os da última consulta. Confira com o cliente se falta algum.'
      showFastMessage(text, 'warning', NOTICE_MS)
    }
    return isOpen
  }
}

function saveOpenBill(): AppThunk<Promise<boolean>> {
  return async dispatch => {
    let isSaved = false
    await dispatch(
      savePreSale(() => {
        isSaved = true
      }),
    )
    return isSaved
  }
}

export function buildInsertRequest({ SceneSale: sale, HelperSettings: { general, presale } }: AppState) {
  const usualType = presale.externalControl && !presale.active ? is.PRESALETYPE_ERP : is.PRESALETYPE_DEFAULT
  const presaletype = sale.preSaleType ?? usualType
  const operator = getLoggedUser()
  return {
    identificator: sale.preSaleIdentificator,
    // At the tables a presale goes on taking items; what a cashier writes down is complete.
    status: getSaleModelTraits(general).ends === 'on comanda' ? 'open' : 'closed',
    presaletype,
    idcustomer: sale.customerId,
    // Whoever puts a sale aside is not its seller.
    iduserseller: presaletype === is.PRESALETYPE_WAIT ? null : operator?.reference || operator?.iduser,
    instorepickup: sale.inStorePickup ? 'S' : 'N',
    forecastdeliverydate: presaletype === is.PRESALETYPE_DELIVERY ? normalizeForecastDate(sale.deliveryForecast) : '',
  }
}

/** The last guest with this number paid here: until the Portal knows, it would hand his bill to the next one. */
function waitsForPortal({
  identificator,
  presaletype,
}: {
  identificator: string
  presaletype: string
}): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const paid = (await readPendingReconciles()).filter(
      row => row.identificator === identificator && getPreSaleType(row) === presaletype,
    )
    try {
      for (const { idpresale } of paid) await dispatch(settlePaidPreSale(idpresale))
      return false
    } catch (error) {
      reportPreSaleFailure('Erro ao reconciliar pré-venda', error)
      return true
    }
  }
}

function adoptSale(preSale: PreSale): AppThunk {
  return (dispatch, getState) => {
    const others = getState().SceneSale.preSaleListForPayment.filter(({ idpresale }) => idpresale !== preSale.idpresale)
    dispatch(updateSaleReducer({ selectedPreSale: preSale, preSaleListForPayment: [...others, preSale] }))
  }
}
