/*
 * Opens a dialog with the change and a single button, whose hotkey is Enter. Confirming it sends
 * CONFIRM through the sale's own key handling, so the dialog decides nothing about what comes
 * next. Amount, label and seconds are fixed when it opens, while the sale's status is read anew on
 * confirming.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { formatNumber, parsePositiveNumber } from '@/helper/Function/numbers'
import { STATUS_WAITING_PAYMENT_CHANGE } from '@/type/sale'
import { handleSaleKeyPress } from './handleSaleKeyPress'

/** Shows the change, readable from the other side of the counter. The next product's code may be typed over it. */
export function showChangeDialog(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { totalChange, allowPrintPaymentChange } = getState().SceneSale
    const seconds = parsePositiveNumber(getState().HelperSettings.general.paymentChangeAutoCloseSeconds)
    const confirm = () => {
      // The sale may have moved on while the dialog stood open; a late CONFIRM would then answer a
      // different question.
      if (getState().SceneSale.saleStatus !== STATUS_WAITING_PAYMENT_CHANGE) return
      return dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))
    }
    // The dialog confirms itself only if a positive number of seconds is set and no voucher is
    // offered, because confirming would then print one unasked.
    dispatch(
      dialogShow({
        title: 'Troco',
        text: `<h1 class="text-center paymentChangeValue"><small>R$</small> ${formatNumber(totalChange)}</h1>`,
        buttons: [
          {
            text: allowPrintPaymentChange ? 'Imprimir vale-troco' : 'Confirmar',
            color: 'success',
            icon: allowPrintPaymentChange ? 'print' : 'check',
            hotkey: 'enter',
            onClick: confirm,
          },
        ],
        belongsToSale: true,
        allowNumericKeys: true,
        ...(seconds && !allowPrintPaymentChange && { autoConfirmSeconds: seconds }),
      }),
    )
  }
}
