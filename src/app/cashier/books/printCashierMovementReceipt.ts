/*
 * Prints the receipt of one stored cashier movement. `printCashierMovementReceipt` reads the
 * movement and then its cashier, builds the slip once and prints it as often as asked, letting
 * errors through. `printMovementReceiptSafely` wraps it for callers whose work must not fail with
 * the printer.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { CashierSlip, formatInstant } from './CashierSlip'

/**
 * Keyed by the movement's `operation`; one that isn't listed gets the general title "Comprovante
 * de movimento".
 */
const TITLES: Record<string, string> = {
  income: 'Comprovante de recebimento',
  reinforcement: 'Comprovante de reforço de caixa',
  expense: 'Comprovante de pagamento',
  bleed: 'Comprovante de sangria',
  'cash-refund': 'Comprovante de devolução em dinheiro',
}

/** Prints what was put into the drawer or taken out of it, one copy after the other. Throws when the printer fails. */
export function printCashierMovementReceipt(idcashiercontrolmovement: string, copies = 1): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const movement = await db.cashiercontrolmovement.get(idcashiercontrolmovement)
    if (!movement) throw new Error('Não foi possível identificar a chave de controle do movimento de caixa.')
    const cashier = await db.cashiercontrol.get(movement.idcashiercontrol)
    const { operation, description } = movement
    const settings = getState().HelperSettings
    const operator = cashier?.user_name ?? ''

    const slip = new CashierSlip(settings, TITLES[operation] ?? 'Comprovante de movimento')
      .row('Data e hora', formatInstant(movement.created))
      .row('Terminal', settings.general.terminalNumber ?? '')
      .row('Operador', operator)
    // The movement's `user_name` is the person who asked for it, while the operator's name comes
    // from the cashier.
    if (operation === 'expense' || operation === 'income') slip.row('Solicitante', movement.user_name ?? '')
    slip.row('Forma de pagamento', movement.paymentmethod_name)
    if (description) slip.row('Descricao', description)
    slip.money('Valor', movement.amount)
    // Money leaves the drawer here, so the operator signs. A "cash-refund" gets no signature line.
    if (operation === 'expense' || operation === 'bleed') {
      slip.feed(3).heading('_'.repeat(32)).centered(`Assinatura: ${operator}`)
    }
    const receipt = slip.finish()
    // Copies print one at a time; if one fails, the rest are skipped and those already printed
    // stay.
    for (let copy = 0; copy < copies; copy += 1) await printContent(getState(), dispatch, receipt)
  }
}

/** Never throws: the movement stands, and the operator reads that its receipt failed. */
export function printMovementReceiptSafely(idcashiercontrolmovement: string, copies = 1): AppThunk<Promise<void>> {
  return dispatch =>
    dispatch(printCashierMovementReceipt(idcashiercontrolmovement, copies)).catch(error => {
      reportCaughtError('medium', 'terminal-printer', getErrorMessage(error), error)
      showFastMessage('Não foi possível imprimir o comprovante do caixa. Verifique a impressora.', 'danger')
    })
}
