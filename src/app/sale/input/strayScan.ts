/**
 * A barcode read while the sale asks something is a product and no answer: as a discount it would give the line away, its
 * Enter would cancel the sale. Only a status with the trait `scan` takes one, on the prompt line, a keypad or in a dialog.
 */

import type { KeyNote } from '@/core/keyboard/keyRoad'
import { isEditableElement } from '@/core/kit/isEditableElement'
import type { AppState, AppThunk } from '@/core/store'
import { applyValueGetterMask } from '@/core/valueGetter/applyValueGetterMask'
import { updateValueGetterReducer } from '@/core/valueGetter/valueGetter'
import { removeMask } from '@/helper/Function/identifiers'
import { isSaleScene } from '@/helper/Function/screen'
import { isVerantisEnabled } from '@/payment/club/verantis/isVerantisEnabled'
import { refuseScan } from '@/sale/item/enqueueScan'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION, STATUS_WAITING_PAYMENT_VALUE } from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

const CNPJ_LENGTH = 14

/** Refuses a barcode where no product is asked, and empties the entry that it fell into. Answers whether it did. */
export function refuseStrayScan({
  scannedProduct,
  scannedCode,
  scannedCard,
  owner,
  state,
}: KeyNote): AppThunk<boolean> {
  return dispatch => {
    const code = scannedProduct ?? (isComandaPaid(state) ? (scannedCode ?? scannedCard) : null)
    if (!code) return false
    const { money, percent, decimal, mask } = state.HelperValueGetter
    const isEntry = owner === 'valueGetter'
    const hasRoom = mask === null || removeMask(applyValueGetterMask(code, mask)) === code
    const isNoCode = isEntry && (money || percent || decimal > 0 || !hasRoom)
    const isInSale = isSaleScene() && ['valueGetter', 'dialog', 'overlay', 'sale'].includes(owner)
    const isAnswered = owner !== 'dialog' && isAnswer(code, state)
    if (!isNoCode && (!isInSale || isAnswered)) return false
    if (isEntry) dispatch(updateValueGetterReducer({ value: '', rawInput: '' }))
    else if (isEditableElement(document.activeElement)) emptyField()
    else dispatch(setInteractiveHuman(''))
    if (isInSale) dispatch(refuseScan(code))
    return true
  }
}

/** The card of another comanda is short, and would pay its own number. */
function isComandaPaid({ SceneSale }: AppState): boolean {
  return SceneSale.selectedPreSale !== null && SceneSale.saleStatus === STATUS_WAITING_PAYMENT_VALUE
}

function isAnswer(code: string, { SceneSale, HelperSettings, HelperValueGetter }: AppState): boolean {
  const { saleStatus } = SceneSale
  const { scan, asks } = getStatusTraits(saleStatus)
  // Somebody's CPF is asked over the products.
  if (asks === 'product' && HelperValueGetter.visible && HelperValueGetter.mask) return code.length === CNPJ_LENGTH
  // The club's voucher is scanned where its customer's CPF or CNPJ is asked for.
  const isVoucherTaken = saleStatus === STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION && isVerantisEnabled(HelperSettings)
  return scan === 'any' || isVoucherTaken || (scan === 'cpfcnpj' && code.length === CNPJ_LENGTH)
}

function emptyField(): void {
  // A list to choose from holds no text: the whole page would be marked.
  if (document.activeElement instanceof HTMLSelectElement) return
  document.execCommand('selectAll')
  document.execCommand('delete')
}
