/*
 * Opens a prompt for a code and hands what was typed to enterCode, marked as typed.
 */
import type { AppThunk } from '@/core/store'
import { updateValueGetterReducer, valueGetterHide, valueGetterShow } from '@/core/valueGetter/valueGetter'
import { CODE_MASK } from '@/sale/input/prompt/promptTools'
import { enterCode } from '@/sale/item/enterCode'

/** For the barcode that the scanner can't read. */
export function askSelfCheckoutBarcode(): AppThunk {
  return dispatch => {
    dispatch(
      valueGetterShow({
        title: 'Código de barras',
        mask: CODE_MASK,
        // The prompt is hidden first, so that it can't cover or close what enterCode may open. An
        // empty code only closes it.
        onConfirm: code => {
          dispatch(valueGetterHide())
          if (code) dispatch(enterCode(code, { entrySource: 'typed' }))
        },
        // Cancelling with text in the field clears it; cancelling again, now empty, closes the
        // prompt.
        onCancel: typed => dispatch(typed ? updateValueGetterReducer({ value: '' }) : valueGetterHide()),
      }),
    )
  }
}
