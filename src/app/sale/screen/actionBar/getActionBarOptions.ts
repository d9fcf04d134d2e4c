/** The buttons at the foot of the sale: what the status offers, and always a way out. */

import { getKeyName } from '@/core/kit/getKeyName'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState } from '@/core/store'
import { getHotkeyActions } from '@/helper/Function/keys'
import { getAvailableActionGroups } from '@/sale/input/actionGroups'
import { getHotkeyLabel, getPreSaleCounterForHotkey } from '@/sale/input/hotkeyLabels'
import { isAlwaysVisibleHotkey, isHotkeyHidden } from '@/sale/input/hotkeyRules'
import { findActionOfKey } from '@/sale/input/statusKeys/pressInStatus'
import { isPaymentStatus, isSaleEmpty } from '@/sale/state/salePredicates'
import type { KeyAction } from '@/type/keyActions'
import * as is from '@/type/sale'
import { getStatusTraits, type StatusTraits } from '@/type/statuses'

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
const USEFUL_OVER_OVERLAYS: readonly KeyAction[] = ['TOGGLE_VALUE_PERCENT', 'TOGGLE_WEIGHT_SOURCE', 'CONSULT_PRICE']

/** A side step from the value entry leads back to it: the bar offers it below the keypad. */
function isOpenBelowKeypad(status: is.SaleStatus | null): boolean {
  const { asks, comesBack } = getStatusTraits(status)
  return asks === 'value' && comesBack === true
}

/** Where there is no prompt band, these are typed into dialogs, which alone can confirm them. */
const TYPED_INTO_DIALOGS: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_WAITING_CUSTOMER_NAME,
  is.STATUS_WAITING_CUSTOMER_EMAIL,
])

/** What these ask stands in a dialog, a value entry or a list that offers the way out itself. */
const WITH_OWN_EXIT: readonly StatusTraits['asks'][] = ['value', 'window', 'document']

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
    isOpenBelowKeypad(SceneSale.saleStatus)
  )
}

/**
 * Whether dialogs leave the bar free for a finger. They do where it shows what belongs to them; the whole bar of the
 * product entry, and that of the keyboard counter under a message, is only seen through them.
 */
export function isBarInReach(state: AppState): boolean {
  const { SceneSale, HelperSettings } = state
  // A message over the value entry has buttons of its own; those of the bar would answer the question below it.
  if (isOpenBelowKeypad(SceneSale.saleStatus) && hasDialogWithButtons(state)) return false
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
  return options.map(option => (isKeyOfAnother(option, state) ? { ...option, keyName: '' } : option))
}

/** Several actions may share a key, which then stands only on the button that it presses. */
function isKeyOfAnother({ keyAction }: ActionBarOption, state: AppState): boolean {
  const pressed = findActionOfKey(getHotkeyActions(state.HelperSettings.hotkey[keyAction], state), state)
  return pressed !== undefined && pressed !== keyAction
}

/** Nobody may be trapped in a status, whatever went wrong on the way there. */
function isExitMissing({ SceneSale: sale, HelperAskPermission }: AppState, options: ActionBarOption[]): boolean {
  return (
    sale.saleStatus !== null &&
    !sale.tefCancelableWaiting &&
    !sale.loading &&
    !HelperAskPermission.visible &&
    !options.some(({ keyAction }) => isAlwaysVisibleHotkey(keyAction)) &&
    !WITH_OWN_EXIT.includes(getStatusTraits(sale.saleStatus).asks) &&
    !isPaymentStatus(sale.saleStatus, sale.lastSaleStatus)
  )
}
