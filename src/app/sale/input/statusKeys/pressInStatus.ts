import type { AppThunk } from '@/core/store'
import type { KeyInput, KeyPress, KeyRule } from '@/sale/input/keyPress'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { type SaleStatus, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { afterSaleKeys } from './afterSale'
import { customerKeys } from './customer'
import { documentKeys } from './document'
import { lineKeys } from './line'
import { paymentKeys } from './payment'
import { preSaleKeys } from './presale'
import { productEntryKeys } from './productEntry'
import { productSearchKeys } from './productSearch'
import { sideStepKeys } from './sideStep'

const TABLES = () => [
  productEntryKeys,
  productSearchKeys,
  lineKeys,
  paymentKeys,
  customerKeys,
  documentKeys,
  afterSaleKeys,
  preSaleKeys,
  sideStepKeys,
]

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
    const rules = findRules(sale.saleStatus)
    const action = rules ? rules.find(rule => isMeant(rule, press))?.act(press) : escapeUnknownStatus(press)
    if (action) await dispatch(action)
  }
}

function findRules(status: SaleStatus | null): readonly KeyRule[] | undefined {
  if (status === null) return undefined
  for (const table of TABLES()) {
    const rules = table()[status]
    if (rules) return rules
  }
  return undefined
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
