import type { AppThunk } from '@/core/store'
import type { KeyInput, KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { AFTER_SALE_KEYS } from './afterSale'
import { CUSTOMER_KEYS } from './customer'
import { DOCUMENT_KEYS } from './document'
import { LINE_KEYS } from './line'
import { PAYMENT_KEYS } from './payment'
import { PRESALE_KEYS } from './presale'
import { PRODUCT_ENTRY_KEYS } from './productEntry'
import { PRODUCT_SEARCH_KEYS } from './productSearch'
import { SIDE_STEP_KEYS } from './sideStep'

const STATUS_KEYS: StatusKeys = {
  ...PRODUCT_ENTRY_KEYS,
  ...PRODUCT_SEARCH_KEYS,
  ...LINE_KEYS,
  ...PAYMENT_KEYS,
  ...CUSTOMER_KEYS,
  ...DOCUMENT_KEYS,
  ...AFTER_SALE_KEYS,
  ...PRESALE_KEYS,
  ...SIDE_STEP_KEYS,
}

/** Does with the key what the present status does with it. */
export function pressInStatus(input: KeyInput): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const state = getState()
    const { SceneSale: sale, HelperSettings: settings } = state
    const press: KeyPress = {
      ...input,
      state,
      sale,
      settings,
      line: sale.interactiveHumanIn,
      backStatus: sale.lastSaleStatus ?? sale.initialSaleStatus,
      again: () => pressInStatus(input),
    }
    const rules = sale.saleStatus && STATUS_KEYS[sale.saleStatus]
    const action = rules ? rules.find(rule => isMeant(rule, press))?.act(press) : escapeUnknownStatus(press)
    if (action) await dispatch(action)
  }
}

function isMeant({ key, when }: KeyRule, press: KeyPress): boolean {
  const isKey = typeof key === 'function' ? key(press) : [key].flat().some(action => press.actions.includes(action))
  return isKey && (when?.(press) ?? true)
}

/** Dialogs and panels work the other statuses. Only the bar's own way out leads back to the products. */
function escapeUnknownStatus({ isEmptyActionsEscape, actions, sale }: KeyPress) {
  const isEscape = isEmptyActionsEscape && actions.includes('CANCEL')
  if (!isEscape || isPaymentStatus(sale.saleStatus, sale.lastSaleStatus)) return undefined
  return updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT })
}
