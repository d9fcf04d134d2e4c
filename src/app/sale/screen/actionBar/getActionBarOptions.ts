/** The buttons at the foot of the sale: what the status offers, and always a way out. */

import { getKeyName } from '@/core/kit/getKeyName'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState } from '@/core/store'
import { getAvailableActionGroups } from '@/sale/input/actionGroups'
import { getHotkeyLabel, getPreSaleCounterForHotkey } from '@/sale/input/hotkeyLabels'
import { isAlwaysVisibleHotkey, isHotkeyHidden } from '@/sale/input/hotkeyRules'
import { isPaymentStatus, isSaleEmpty } from '@/sale/state/salePredicates'
import type { KeyAction } from '@/type/keyActions'
import * as is from '@/type/sale'

export interface ActionBarOption {
  keyAction: KeyAction
  actionLabel: string
  keyName: string
  badgeCounter: number | null
  /** The last button of its group. */
  isLast: boolean
  isEmptyActionsEscape?: boolean
  isStuckOverlayEscape?: boolean
}

const ESCAPE = 27
/** They also work on what a dialog or the value entry asks. */
const USEFUL_OVER_OVERLAYS: readonly KeyAction[] = ['TOGGLE_VALUE_PERCENT', 'CONSULT_PRICE']

const OPEN_OVER_OVERLAYS: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
  is.STATUS_WAITING_COVENANT_CPFCNPJ,
  is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
  is.STATUS_WAITING_PAYMENT_NSU,
])

/** Where there is no prompt band, these are typed into dialogs, which alone can confirm them. */
const TYPED_INTO_DIALOGS: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_WAITING_CUSTOMER_NAME,
  is.STATUS_WAITING_CUSTOMER_EMAIL,
])

/** Statuses whose dialog, value entry, list or panel offers the way out itself. */
const WITH_OWN_EXIT: ReadonlySet<is.SaleStatus> = new Set([
  is.STATUS_MANAGING_TEF,
  is.STATUS_CONFIRMING_BILL_BUDGET,
  is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION,
  is.STATUS_CONFIRMING_DOCUMENT_PRINT,
  is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
  is.STATUS_CONFIRMING_EXIT,
  is.STATUS_CONFIRMING_FINISH_DOCUMENT,
  is.STATUS_CONFIRMING_PRESALE_DELETION,
  is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION,
  is.STATUS_CONFIRMING_PRODUCT_CANCELATION,
  is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
  is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT,
  is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  is.STATUS_WAITING_CONSUMPTION_TYPE,
  is.STATUS_WAITING_PAYMENT_CHANGE,
  is.STATUS_WAITING_PRIORITY_TYPE,
  is.STATUS_WAITING_PROMOTION_MISSING,

  is.STATUS_WAITING_CASHBACK_CPFCNPJ,
  is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
  is.STATUS_WAITING_COVENANT_CPFCNPJ,
  is.STATUS_WAITING_COVENANT_PIN,
  is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
  is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT,
  is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
  is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT,
  is.STATUS_WAITING_FIDELITY_CPFCNPJ,
  is.STATUS_WAITING_PAYMENT_INSTALLMENTS,
  is.STATUS_WAITING_PAYMENT_NSU,
  is.STATUS_WAITING_PAYMENT_VALUE,
  is.STATUS_WAITING_PRESALE_IDENTIFICATOR,
  is.STATUS_WAITING_PRESALE_PLACE,
  is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE,
  is.STATUS_WAITING_PRODUCT_PRICE,
  is.STATUS_WAITING_PRODUCT_QUANTITY,
  is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE,
  is.STATUS_WAITING_PRODUCT_WEIGHT,
  is.STATUS_WAITING_RETURNABLE_SEQUENTIAL,
  is.STATUS_WAITING_SALE_DISCOUNT,
  is.STATUS_WAITING_SALE_SURCHARGE,
  is.STATUS_WAITING_SERVICE_ORDER_CODE,
  is.STATUS_WAITING_USER_SELLER,

  is.STATUS_CHOOSING_CANCELLATION_REASON,
  is.STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER,
  is.STATUS_CHOOSING_PRODUCT_FIELD_TO_EDIT,
  is.STATUS_CHOOSING_RETURN_TYPE,
  is.STATUS_CONFIRMING_PRODUCTS_FOR_RETURN,
  is.STATUS_CREATING_CUSTOMER,
  is.STATUS_CUSTOMER_PAYING_BILL,
  is.STATUS_MANAGING_CUSTOMER_ORDER,
  is.STATUS_LISTING_PRESALES,
  is.STATUS_LISTING_PRESALE_PRODUCTS,
  is.STATUS_MOVING_CASHIER,
  is.STATUS_REVIEWING_CUSTOMER,
  ...is.DOCUMENT_SEARCH_STATUSES,
  is.STATUS_SEARCHING_CUSTOMER,
  is.STATUS_SELECTING_PRICE_LIST,
  is.STATUS_SHOWING_PRESALE_EDIT,
  is.STATUS_SHOWING_PRESALE_MENU,
  is.STATUS_SHOWING_PRESALE_MERGE,
  is.STATUS_SHOWING_PROMOTION_SUMARY,
  is.STATUS_VIEWING_CUSTOMER_PURCHASES,
  is.STATUS_VIEWING_CUSTOMER_STATEMENT,
  is.STATUS_VIEWING_DOCUMENT_RELOAD,
  is.STATUS_WAITING_CUSTOMER_EMAIL,
  is.STATUS_WAITING_CUSTOMER_NAME,
  is.STATUS_WAITING_FOR_BALANCE_READING,
  is.STATUS_WAITING_LABEL_WEIGHT_CHECK,
  is.STATUS_LABEL_WEIGHT_MISMATCH,
  is.STATUS_WAITING_PIZZA_ASSEMBLY,
  is.STATUS_WAITING_PRODUCT_COMPLEMENTS,
  is.STATUS_WAITING_PRODUCT_NOTE,
  is.STATUS_WAITING_QRCODE_PAYMENT,
  is.STATUS_WAITING_SALE_NOTE,
  is.STATUS_WAITING_SCREEN_PRINTER,
])

/** What covers the bar, by the names under which it is reported. */
export function listBarCovers({ HelperDialog, HelperValueGetter, SceneSale }: AppState): string[] {
  const covers = [
    HelperDialog.dialogs.length > 0 && 'caixa de dialogo',
    HelperValueGetter.visible && !isSaleEmpty(SceneSale) && 'caixa de digitacao',
    SceneSale.showingDocumentFinder && 'localizador de documentos',
  ]
  return covers.filter(cover => cover !== false)
}

function isBarOpen(state: AppState): boolean {
  const { SceneSale, HelperSettings, HelperAskPermission } = state
  if (SceneSale.tefCancelableWaiting) return true
  if (HelperAskPermission.visible) return false
  return (
    listBarCovers(state).length === 0 ||
    HelperSettings.general.saleModel === is.SALEMODEL_TRADITIONAL ||
    OPEN_OVER_OVERLAYS.has(SceneSale.saleStatus)
  )
}

/**
 * Whether dialogs leave the bar free for a finger. They do where it shows what belongs to them; the whole bar of the
 * product entry, and that of the keyboard counter under a message, is only seen through them.
 */
export function isBarInReach(state: AppState): boolean {
  const { SceneSale, HelperSettings } = state
  // A message over the value entry has buttons of its own; those of the bar would answer the question below it.
  if (OPEN_OVER_OVERLAYS.has(SceneSale.saleStatus) && hasDialogWithButtons(state)) return false
  if (listBarCovers(state).length > 0) return HelperSettings.general.saleModel !== is.SALEMODEL_TRADITIONAL
  return SceneSale.saleStatus !== is.STATUS_WAITING_PRODUCT && !SceneSale.showingAdminMenu
}

export function getActionBarOptions(state: AppState): ActionBarOption[] {
  const isOpen = isBarOpen(state)
  const { HelperSettings: settings, SceneSale: sale } = state
  const isCardWait = sale.tefCancelableWaiting
  const isConfirmedInDialog =
    settings.general.saleModel !== is.SALEMODEL_TRADITIONAL && TYPED_INTO_DIALOGS.has(sale.saleStatus)

  const makeOption = (keyAction: KeyAction, isLast: boolean): ActionBarOption => ({
    keyAction,
    actionLabel: isCardWait ? 'Cancelar ação' : getHotkeyLabel(keyAction, state),
    keyName: getKeyName(isCardWait ? ESCAPE : settings.hotkey[keyAction]),
    badgeCounter: getPreSaleCounterForHotkey(keyAction, state),
    isLast,
  })

  // A waiting sale offers some actions in two groups: one button is enough.
  const offered = new Set<KeyAction>()
  const options = getAvailableActionGroups(state).flatMap(group => {
    const shown = group.filter(
      action =>
        !isHotkeyHidden(action, settings) && !offered.has(action) && !(action === 'CONFIRM' && isConfirmedInDialog),
    )
    for (const action of shown) offered.add(action)
    return shown
      .map(action => makeOption(action, action === shown.at(-1)))
      .filter(({ keyAction }) => isOpen || USEFUL_OVER_OVERLAYS.includes(keyAction))
  })
  if (isExitMissing(state, options)) {
    options.push({ ...makeOption('CANCEL', true), isEmptyActionsEscape: true, isStuckOverlayEscape: !isOpen })
  }
  return options
}

/** Nobody may be trapped in a status, whatever went wrong on the way there. */
function isExitMissing({ SceneSale: sale, HelperAskPermission }: AppState, options: ActionBarOption[]): boolean {
  return (
    sale.saleStatus !== null &&
    !sale.tefCancelableWaiting &&
    !sale.loading &&
    !HelperAskPermission.visible &&
    !options.some(({ keyAction }) => isAlwaysVisibleHotkey(keyAction)) &&
    !WITH_OWN_EXIT.has(sale.saleStatus) &&
    !isPaymentStatus(sale.saleStatus, sale.lastSaleStatus)
  )
}
