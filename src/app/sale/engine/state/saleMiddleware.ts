import type { Middleware } from '@reduxjs/toolkit'
import type { AppDispatch, AppState } from '@/core/store'
import { formatQuantity } from '@/helper/Function/product/units'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { escapeHtml } from '@/helper/Function/text'
import { followSaleOnPinPad } from '@/sale/engine/customer/pinPadEntry'
import { createSaleWatcher } from '@/sale/engine/event/createSaleWatcher'
import { settleItemEntry } from '@/sale/engine/payment/saleBeforePromotions'
import { requestStorageFlush } from '@/sale/state/requestStorageFlush'
import { setSaleAttempt } from '@/sale/state/saleAttempt'
import { findSaleHold } from '@/sale/state/saleHolds'
import { isPromptStale, isSaleAction, type SaleAction } from '@/sale/state/saleReducer'
import { saveSale } from '@/sale/state/savedSale'
import { serializeSale } from '@/sale/state/serializeSale'
import type { SceneSaleState } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { isSaleCommandRunning } from './runSaleCommand'
import { writeKeyboardDisplay } from './writeKeyboardDisplay'

/** A change of one of these must survive a power cut; searches, prompts and totals alone need not. */
const STORED_WITH = [
  'saleStatus',
  'customerCpfCnpj',
  'customerNfeRequested',
  'customerCnpjModel',
  'saleNoteModel',
  'returnNfeRequested',
  'customerId',
  'customerName',
  'saleNote',
  'salePriority',
  'productList',
  // While an item of a combo is being entered the combo is unfinished: a restart takes it out again.
  'comboCurrentItem',
  'paymentList',
  'productListForReturn',
  'preSaleIdentificator',
  'preSaleType',
  // Each presale has its stamp: under an old one the next save is refused.
  'preSaleListForPayment',
  'serviceOrder',
  'food99Order',
  'verantisIdentifier',
  'verantisTransaction',
] as const satisfies readonly (keyof SceneSaleState)[]

/** Everything that follows a change of the sale, inside the dispatch that changed it. */
export function createSaleMiddleware(): Middleware<object, AppState> {
  const watchSale = createSaleWatcher()
  let isStorageReported = false

  const storeSale = (before: SceneSaleState, sale: SceneSaleState) => {
    if (!sale.saleStatus || STORED_WITH.every(field => sale[field] === before[field])) return
    try {
      saveSale({ ...sale, tefCancelableWaiting: false })
    } catch (error) {
      // The sale goes on; only its copy for a restart is old.
      if (!isStorageReported)
        reportCaughtError('medium', 'terminal-storage', 'Falha ao guardar a venda em tela.', error)
      isStorageReported = true
    }
    requestStorageFlush({ immediate: sale.saleAttemptId !== before.saleAttemptId })
  }

  return ({ dispatch, getState }) =>
    next =>
    action => {
      const before = getState().SceneSale
      const result = next(isSaleAction(action) ? holdSale(before, action) : action)
      if (isSaleAction(action)) {
        const sale = getState().SceneSale
        if (sale.saleAttemptId !== before.saleAttemptId || sale.saleStartedAt !== before.saleStartedAt) {
          setSaleAttempt(sale.saleAttemptId, sale.saleStartedAt)
        }
        if (isPromptStale(before, action.data)) writeKeyboardDisplay(describeForKeyboard(sale))
        if (sale.saleStatus !== before.saleStatus) (dispatch as AppDispatch)(followSaleOnPinPad())
        storeSale(before, sale)
        if (getState().HelperSettings.system.debug) writeLocalLog('state', 'SceneSale', logText(sale))
      }
      watchSale(getState())
      const isItemEntry = isSaleAction(action) && action.data.saleStatus === STATUS_WAITING_PRODUCT
      if (isItemEntry && !isSaleCommandRunning(getState)) (dispatch as AppDispatch)(settleItemEntry())
      return result
    }
}

/** A sale that something holds up waits for the end of that, and not for the next product. */
function holdSale(before: SceneSaleState, action: SaleAction): SaleAction {
  if (action.data.saleStatus !== STATUS_WAITING_PRODUCT) return action
  const saleStatus = findSaleHold({ ...before, ...action.data })
  return saleStatus ? { ...action, data: { ...action.data, saleStatus } } : action
}

const logText = (sale: SceneSaleState) => JSON.stringify(JSON.parse(serializeSale(sale)), null, 2)

function describeForKeyboard({ saleStatus, lastProductAdded, interactiveMachine }: SceneSaleState): string {
  if (saleStatus !== STATUS_WAITING_PRODUCT || !lastProductAdded) return interactiveMachine ?? ''
  const { quantity, product_unit, product_name } = lastProductAdded
  return `${formatQuantity(quantity, product_unit)}x ${escapeHtml(product_name)}`
}
