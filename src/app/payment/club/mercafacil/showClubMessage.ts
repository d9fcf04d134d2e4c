import { keptKeys } from '@/core/keyboard/keptKeys'
import { showFastMessage } from '@/core/notice/showFastMessage'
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
/** Typed without the zeros that it begins with. */
const SHORTEST_CPF = 9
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

/** Tells or asks the operator what Mercafacil wants. */
export function showClubMessage(message: ClubMessage, handlers: MessageHandlers, interrupts: boolean): AppThunk {
  if (message.input) return askForValue(message, handlers, interrupts)
  const responses =
    message.responses.length > 0 ? message.responses : [{ button: 'Ok', tag: '', end_message_flow: true }]
  const buttons = responses.map(
    (response): DialogButton => ({
      text: response.button,
      ...(isYes(response) && { hotkey: 'enter', color: 'success' }),
      ...(isNo(response) && { hotkey: 'escape', color: 'danger' }),
      onClick: () => (response.tag && !response.end_message_flow ? handlers.reply(response) : handlers.end(true)),
    }),
  )
  return dialogShow({ title: TITLE, text: escapeHtml(message.text), buttons, interrupts })
}

/** `refused` is what was typed before: who types the same number again means it, unless it is too short. */
function askForValue(message: ClubMessage, handlers: MessageHandlers, interrupts: boolean, refused = ''): AppThunk {
  const { text, responses, input_field_identifier } = message
  const { reply, end } = handlers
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
        interrupts,
        onConfirm: (typed: string) => {
          const value = isDocument ? typed.padStart(11, '0') : typed
          // An amount or a product's code is nobody's number, and neither is one without its first digits.
          const isDoubtful = typed.length < SHORTEST_CPF || (!isIdentifier(value) && typed !== refused)
          if (isDocument && typed && isDoubtful && isSameSale()) {
            showFastMessage('O CPF ou CNPJ informado não é válido. Confira a tela e digite de novo.', 'warning', 6000)
            dispatch(askForValue(message, handlers, interrupts, typed))
            return
          }
          if (isDocument && typed && isSameSale()) dispatch(identifyCustomer(value))
          const number = isDocument && !typed ? undefined : value
          if (first && !first.end_message_flow) reply(responses.find(isYes) ?? first, number)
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

const isIdentifier = (digits: string) => validateCpf(digits) || validateCnpj(digits)

function identifyCustomer(digits: string): AppThunk {
  return (dispatch, getState) => {
    const masked = formatCpfCnpj(digits)
    const number = isIdentifier(digits) ? withFirstNumber(getState().SceneSale, masked) : {}
    dispatch(updateSaleReducer({ ...number, customerCpfCnpjPromotion: masked }))
  }
}
