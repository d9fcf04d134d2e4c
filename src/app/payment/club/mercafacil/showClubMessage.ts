import { keptKeys } from '@/core/keyboard/keptKeys'
import { REST_MS } from '@/core/keyboard/keyRoad'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import type { AppState, AppThunk } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { formatCpfCnpj, validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { escapeHtml } from '@/helper/Function/text'
import { withFirstNumber } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { SALEMODEL_TRADITIONAL, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'
import type { ClubMessage, ClubResponse } from './mercafacilAnswers'

const TITLE = 'Clube de promoções'
/** Masks of digits: a number would lose the zero that a CNPJ begins with. */
const DOCUMENT_MASKS = ['000.000.000-00', '00.000.000/0000-00']
const DIGITS_MASK = '0'.repeat(14)

interface MessageHandlers {
  reply: (response: ClubResponse, inputValue?: string) => void
  /** The club waits for no reply. Behind a button the sale goes on to its benefit. */
  end: (goesOn: boolean) => void
}

const isYes = ({ button }: ClubResponse) => ['ok', 'sim'].includes(button.toLowerCase())
const isNo = ({ button }: ClubResponse) => ['cancelar', 'não', 'nao'].includes(button.toLowerCase())

/** A message would take the place of another question. */
export function isOperatorAsked({ HelperValueGetter, HelperAskPermission, HelperDialog }: AppState): boolean {
  return HelperValueGetter.visible || HelperAskPermission.visible || HelperDialog.dialogs.length > 0
}

/** At any other moment a message would take the keys that were meant for something else. */
export function isOperatorFree(getState: () => AppState): boolean {
  const { SceneSale: sale, HelperLoading } = getState()
  const isAtRest = sale.saleStatus === STATUS_WAITING_PRODUCT || sale.saleStatus === STATUS_WAITING_PAYMENT_METHOD
  const isBusy = isOperatorAsked(getState()) || HelperLoading.show || keptKeys.has(getState)
  return isAtRest && !isBusy && !sale.interactiveHumanIn
}

/** Whether the hand has rested since then, and since the last key that waits. */
export function hasRested(since: number, getState: () => AppState): boolean {
  const pressedAt = keptKeys.get(getState)?.at(-1)?.timeStamp ?? since
  return performance.now() - Math.max(since, pressedAt) > REST_MS
}

/** Tells or asks the operator what Mercafacil wants. */
export function showClubMessage(message: ClubMessage, handlers: MessageHandlers): AppThunk {
  if (message.input) return askForValue(message, handlers)
  const responses =
    message.responses.length > 0 ? message.responses : [{ button: 'Ok', tag: '', end_message_flow: true }]
  const buttons = responses.map(
    (response): DialogButton => ({
      text: response.button,
      ...(isYes(response) && { hotkey: 'enter' }),
      ...(isNo(response) && { hotkey: 'escape' }),
      onClick: () => (response.tag && !response.end_message_flow ? handlers.reply(response) : handlers.end(true)),
    }),
  )
  return dialogShow({ title: TITLE, text: escapeHtml(message.text), buttons })
}

function askForValue(
  { text, responses, input_field_identifier }: ClubMessage,
  { reply, end }: MessageHandlers,
): AppThunk {
  return (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    const [first, second] = responses
    const isDocument = input_field_identifier === 'document_no'
    const isTraditional = getState().HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL
    dispatch(
      valueGetterShow({
        ...(isTraditional ? { title: text } : { title: TITLE, extraText: text }),
        mask: isDocument ? DOCUMENT_MASKS : DIGITS_MASK,
        autoClose: true,
        onConfirm: (typed: string) => {
          const value = isDocument ? typed.padStart(11, '0') : typed
          if (isDocument && typed && isSameSale()) dispatch(identifyCustomer(value))
          if (first && !first.end_message_flow) reply(responses.find(isYes) ?? first, value)
          else end(false)
        },
        onCancel: () => {
          if (second && !second.end_message_flow) reply(responses.find(isNo) ?? second)
          else end(false)
        },
      }),
    )
  }
}

function identifyCustomer(digits: string): AppThunk {
  return (dispatch, getState) => {
    const masked = formatCpfCnpj(digits)
    const isValid = validateCpf(digits) || validateCnpj(digits)
    const number = isValid ? withFirstNumber(getState().SceneSale, masked) : {}
    dispatch(updateSaleReducer({ ...number, customerCpfCnpjPromotion: masked }))
  }
}
