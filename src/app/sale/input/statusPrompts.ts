/** In the touch models a status that waits for a value opens the value entry, one that asks yes or no a dialog. */

import { dialogRemove, dialogShow } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import type { AppThunk } from '@/core/store'
import { type OpenEntry, valueGetterHide, valueGetterShow, watchEntry } from '@/core/valueGetter/valueGetter'
import { keyCodeToChar } from '@/helper/Function/keys'
import { askConsumptionType } from '@/sale/engine/payment/askConsumptionType'
import { askPriorityType } from '@/sale/engine/payment/askPriorityType'
import { showPromotionMissingAlert } from '@/sale/engine/payment/showPromotionMissingAlert'
import { CUSTOMER_PROMPTS } from '@/sale/input/prompt/customerPrompts'
import { LINE_PROMPTS } from '@/sale/input/prompt/linePrompts'
import { ORDER_PROMPTS } from '@/sale/input/prompt/orderPrompts'
import { PAYMENT_PROMPTS } from '@/sale/input/prompt/paymentPrompts'
import { type AllStatusPrompts, createPromptTools } from '@/sale/input/prompt/promptTools'
import type { KeyAction } from '@/type/keyActions'
import * as is from '@/type/sale'
import { handleSaleKeyPress } from './handleSaleKeyPress'
import { showChangeDialog } from './showChangeDialog'

/**
 * The groups are merged by status; were one in two groups, the later spread would win.
 */
const PROMPTS: AllStatusPrompts = { ...LINE_PROMPTS, ...CUSTOMER_PROMPTS, ...PAYMENT_PROMPTS, ...ORDER_PROMPTS }
/**
 * How long the print question may stay open at the self-checkout.
 */
const SELF_CHECKOUT_PRINT_MS = 20_000

/** Opens the value entry that the present status waits for, or closes it. */
export function showStatusPrompt(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Kept from the start, to be compared with the status after a lookup.
    const { saleStatus } = getState().SceneSale
    // The TEF client asks for itself, and may have begun to.
    if (saleStatus === is.STATUS_MANAGING_TEF) return
    // Declared before the prompt is built, because the prompt's close function looks it up only
    // when called. Until the entry is open it is undefined and closing does nothing. Afterwards it
    // closes this entry, not one that a later question has opened in the meantime.
    let entry: OpenEntry | undefined
    // A status without a prompt gives undefined, which closes the value entry further down.
    const asked = saleStatus && PROMPTS[saleStatus]?.(createPromptTools(dispatch, getState, () => entry?.close()))
    // Awaited only if it is a promise: other prompts open at once, within the dispatch that asked
    // for them.
    const request = asked instanceof Promise ? await asked : asked
    // The sale may have gone on while the product was looked up.
    if (asked instanceof Promise && getState().SceneSale.saleStatus !== saleStatus) return
    dispatch(request ? valueGetterShow(request) : valueGetterHide())
    // After the show, so that what is watched is the entry just opened and not the one before it.
    entry = dispatch(watchEntry())
  }
}

/** Opens the question of a confirming status. Its buttons do what the keys do. */
export function showStatusConfirmation(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read once: the text is the sale's message at the moment of asking.
    const { SceneSale: sale } = getState()
    // Makes a handler and presses nothing yet. The key goes through handleSaleKeyPress on the
    // click, so the rules of the keyboard decide what it does.
    const press = (keyAction: KeyAction) => () => dispatch(handleSaleKeyPress({ keyAction }))
    // Takes only wording and looks. Hotkey and handler are spread in last, so Esc is the no and
    // Enter the yes in every dialog made here.
    const ask = (no: DialogButton, yes: DialogButton) =>
      dispatch(
        dialogShow({
          title: 'Confirmação',
          text: sale.interactiveMachine,
          belongsToSale: true,
          buttons: [
            { ...no, hotkey: 'escape', onClick: press('CANCEL') },
            { ...yes, hotkey: 'enter', onClick: press('CONFIRM') },
          ],
        }),
      )

    // A status that is not listed opens no dialog.
    switch (sale.saleStatus) {
      case is.STATUS_CONFIRMING_EXIT:
      case is.STATUS_CONFIRMING_BILL_BUDGET:
      case is.STATUS_CONFIRMING_FINISH_DOCUMENT:
      case is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT:
      case is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT:
        ask({ text: 'Cancelar', color: 'danger', icon: 'undo' }, { text: 'Confirmar', color: 'success', icon: 'check' })
        return
      case is.STATUS_CONFIRMING_PRODUCT_CANCELATION:
      case is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION:
      case is.STATUS_CONFIRMING_PRESALE_DELETION:
      case is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION:
        // The colours change sides here: confirming cancels or deletes something, so the yes is
        // the red button.
        ask({ text: 'Voltar', color: 'light', icon: 'undo' }, { text: 'Confirmar', color: 'danger', icon: 'check' })
        return
      case is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ:
      case is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT:
        ask({ text: 'Não', color: 'danger', icon: 'thumbs-down' }, { text: 'Sim', color: 'success', icon: 'thumbs-up' })
        return
      case is.STATUS_CONFIRMING_DOCUMENT_PRINT:
        // Has three answers, one more than ask can show, and is given press so that its buttons
        // act as keys too.
        dispatch(askToPrint(press))
        return
      // Decides both the timeout and the keys: at the self-checkout Enter means not to print and
      // the yes has no hotkey, elsewhere Enter prints and Esc does not.
      case is.STATUS_WAITING_PAYMENT_CHANGE:
        dispatch(showChangeDialog())
        return
      case is.STATUS_WAITING_CONSUMPTION_TYPE:
        dispatch(askConsumptionType())
        return
      case is.STATUS_WAITING_PRIORITY_TYPE:
        dispatch(askPriorityType())
        return
      case is.STATUS_WAITING_PROMOTION_MISSING:
        dispatch(showPromotionMissingAlert())
        return
    }
  }
}

/** At the self-checkout the customer may already have left: after a while nobody is asked any more. */
function askToPrint(press: (action: KeyAction) => () => unknown): AppThunk {
  return (dispatch, getState) => {
    const { general, hotkey } = getState().HelperSettings
    const isSelfCheckout = general.saleModel === is.SALEMODEL_SELFCHECKOUT
    // Made up front, since the timer and the dialog must share it.
    const dialogId = crypto.randomUUID()
    // The next guest may be asked something by then.
    if (isSelfCheckout) window.setTimeout(() => dispatch(dialogRemove(dialogId)), SELF_CHECKOUT_PRINT_MS)
    // The e-mail button follows the key set for INFORM_EMAIL; an empty result becomes undefined,
    // which leaves the button without a hotkey.
    const emailKey = keyCodeToChar(Number(hotkey.INFORM_EMAIL)) || undefined
    dispatch(
      dialogShow({
        dialogId,
        title: 'Impressão do cupom',
        belongsToSale: true,
        text: 'Deseja efetuar a impressão do cupom da venda?',
        buttons: [
          isSelfCheckout
            ? { text: 'Não imprimir', color: 'success', icon: 'ban', hotkey: 'enter', onClick: press('CANCEL') }
            : { text: 'Não', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: press('CANCEL') },
          {
            text: 'Sim, imprimir',
            color: isSelfCheckout ? 'light' : 'success',
            icon: 'print',
            ...(!isSelfCheckout && { hotkey: 'enter' }),
            onClick: press('CONFIRM'),
          },
          {
            text: 'Enviar por e-mail',
            color: 'primary',
            icon: 'envelope',
            hotkey: emailKey,
            onClick: press('INFORM_EMAIL'),
          },
        ],
      }),
    )
  }
}
