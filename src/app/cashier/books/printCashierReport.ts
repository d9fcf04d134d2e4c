/*
 * Prints the two papers that frame a shift: the amounts it opened with, and its report. The
 * opening slip is built here from the cashier's stored rows, while the report comes ready from
 * `buildCashierReport`. Both tell the operator when the content can't be built, but they differ
 * once printing starts: the opening slip handles a printer failure itself, the report passes it
 * on.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { db } from '@/helper/Database/database'
import { reportCaughtError, reportError } from '@/helper/Function/report/reportError'
import { buildCashierReport } from './buildCashierReport'
import { CashierSlip, formatInstant } from './CashierSlip'
import { listPaymentMethodsInOrder } from './paymentMethods'

/** Prints what was in the drawer when the shift began. */
export function printCashierOpeningReceipt(idcashiercontrol: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      const cashier = await db.cashiercontrol.get(idcashiercontrol)
      if (!cashier) throw new Error('Registro de controle de caixa não encontrado para impressão.')
      const settings = getState().HelperSettings
      const slip = new CashierSlip(settings, 'Abertura de caixa')
        .row('Data e hora', formatInstant(cashier.opened))
        .row('Terminal', settings.general.terminalNumber ?? '')
        .row('Operador', cashier.user_name ?? '')
      const order = (await listPaymentMethodsInOrder()).map(method => method.idpaymentmethod)
      const amounts = await db.cashiercontrolpaymentmethod.where({ idcashiercontrol, operation: 'open' }).toArray()
      // Follows the store's order of methods. A method no longer in the list has index -1 and so
      // comes first.
      amounts.sort((a, b) => order.indexOf(a.idpaymentmethod) - order.indexOf(b.idpaymentmethod))
      for (const { paymentmethod_name, amount } of amounts) slip.money(paymentmethod_name, amount)
      await printContent(getState(), dispatch, slip.finish())
    } catch (error) {
      reportCaughtError('medium', 'terminal-printer', 'Falha ao imprimir a abertura de caixa', error)
      showFastMessage('Não foi possível imprimir a abertura de caixa. Verifique a impressora.', 'danger')
    }
  }
}

/** Prints the report of a shift, one copy after the other. */
export function printCashierReport(idcashiercontrol: string, copies = 1): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    let report: string[]
    try {
      report = await buildCashierReport(getState(), idcashiercontrol)
    } catch (error) {
      const message = error instanceof Error ? error.message : ''
      reportError('medium', 'terminal-printer', message)
      showFastMessage(message || 'Não foi possível gerar o fechamento de caixa.', 'danger')
      // Ends normally after the message, so a caller can't tell from the promise that nothing was
      // printed.
      return
    }
    // Outside the `try`: a printer failure rejects the promise and stops the remaining copies, and
    // the caller has to handle it.
    for (let copy = 0; copy < copies; copy += 1) await printContent(getState(), dispatch, report)
  }
}
