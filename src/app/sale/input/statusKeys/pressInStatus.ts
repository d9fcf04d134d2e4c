/*
 * Turns a key press into the action the current sale status gives it. The rule tables of all
 * statuses are merged into one; a press is joined with the state, the first matching rule of the
 * status is found, and its action is dispatched. The lookup that names an action without running
 * it uses the same matching, so the two agree as long as they see the same actions and state.
 */
import { dialogHide } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { BUTTON_PRESS, type KeyInput, type KeyPress, type KeyRule, type StatusKeys } from '@/sale/input/keyPress'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { KeyAction } from '@/type/keyActions'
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

/**
 * Spread order matters if two tables hold the same status: the later one replaces the whole rule
 * list, it doesn't add to it.
 */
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
    const press = describePress(input, getState())
    const { saleStatus } = press.sale
    const rules = saleStatus && STATUS_KEYS[saleStatus]
    const rule = rules?.find(rule => isMeant(rule, press))
    // The change has been read: its dialog let the key through.
    if (rule && getState().HelperDialog.dialogs[0]?.allowNumericKeys) dispatch(dialogHide())
    // Marked before the rule acts, and only when a rule was found, so text nobody wanted stays
    // untaken.
    if (rule && press.text) press.text.isTaken = true
    // The escape is only for statuses without a table. Where rules exist but none matches, the key
    // does nothing.
    const action = rule?.act(press) ?? (rules ? undefined : escapeUnknownStatus(press))
    if (action) await dispatch(action)
  }
}

function describePress(input: KeyInput, state: AppState): KeyPress {
  const { SceneSale: sale, HelperSettings: settings } = state
  return {
    ...input,
    state,
    sale,
    settings,
    line: sale.interactiveHumanIn,
    backStatus: sale.lastSaleStatus ?? sale.initialSaleStatus,
    // Repeats the same input against the state of that later moment, not the one captured here.
    again: () => pressInStatus(input),
  }
}

/** Which of the actions that share a key the present status does. */
export function findActionOfKey(actions: readonly KeyAction[], state: AppState): KeyAction | undefined {
  const press = describePress({ ...BUTTON_PRESS, actions }, state)
  const { saleStatus } = press.sale
  const rule = saleStatus && STATUS_KEYS[saleStatus]?.find(rule => isMeant(rule, press))
  // A rule with a key function names no action, so there is none to report.
  if (!rule || typeof rule.key === 'function') return undefined
  return [rule.key].flat().find(action => actions.includes(action))
}

function isMeant({ key, when }: KeyRule, press: KeyPress): boolean {
  const isKey = typeof key === 'function' ? key(press) : [key].flat().some(action => press.actions.includes(action))
  return isKey && (when?.(press) ?? true)
}

/** Dialogs and panels work the other statuses. Only the bar's own way out leads back to the products. */
function escapeUnknownStatus({ isEmptyActionsEscape, actions, sale }: KeyPress) {
  const isEscape = isEmptyActionsEscape && actions.includes('CANCEL')
  // Payment statuses are left alone, so this escape can't drop a payment under way.
  if (!isEscape || isPaymentStatus(sale.saleStatus, sale.lastSaleStatus)) return undefined
  return updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT })
}
