/** Each report goes either into the scene's box or to the printer. */

import { buildCashierReport } from '@/cashier/books/buildCashierReport'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { SceneReport } from '@/core/slices/SceneReport'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { printContent } from '@/device/print/printContent'
import { isIsoDate } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { parseJson } from '@/helper/Function/json'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { buildPaymentsReport, type PaymentsFilter } from './buildPaymentsReport'
import { buildSalesSummary, type SalesSummaryFilter } from './buildSalesSummary'
import { ReportText } from './ReportText'

const PAYMENTS_FILTER_KEY = 'paymentReportFilter'

export function generateSalesSummary(filter: SalesSummaryFilter, print = false): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // The period is built from these strings, and a text that is no date would make an invalid
    // one, so nothing is read before both are checked.
    if (!isIsoDate(filter.date1) || !isIsoDate(filter.date2)) {
      showFastMessage('Informe a data inicial e a data final.', 'warning')
      return
    }
    // Only a stored true turns the sellers on; a setting that is absent counts as off.
    const listsSellers = getState().HelperSettings.general.activeSellerControl === true
    await dispatch(deliverText(text => buildSalesSummary(text, filter, listsSellers), print))
  }
}

export function generateCashierClosingText(
  { idcashiercontrol }: { idcashiercontrol: string | null },
  print = false,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!idcashiercontrol) {
      const text = 'Por favor, escolha o controle de caixa antes de prosseguir.'
      dispatch(dialogShow({ title: 'Campo obrigatório', text }))
      return
    }
    // The cashier report arrives as finished pieces of text, so it skips ReportText and goes
    // straight to deliver. Its bold tags are removed for the screen and the printer alike.
    const build = async () => {
      const pieces = await buildCashierReport(getState(), idcashiercontrol, { reportText: true })
      return pieces.join('').replace(/<\/?b>/g, '')
    }
    await dispatch(deliver(build, print, 'Não foi possível gerar o fechamento de caixa.'))
  }
}

export function generatePaymentsReport(filter: PaymentsFilter, print = false): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!isIsoDate(filter.date)) {
      showFastMessage('Informe a data do relatório.', 'warning')
      return
    }
    await dispatch(deliverText(text => buildPaymentsReport(text, filter), print))
    // deliver handles a failed build itself, so the choice is remembered even when no report came
    // out.
    storage.setItem(PAYMENTS_FILTER_KEY, JSON.stringify(filter))
  }
}

/** The methods that were chosen for the last payments report, their ids as the Portal gives them: some number theirs. */
export function readLastPaymentMethods(): string[] {
  // Nothing stored, or something that is not a list, gives an empty list, which the payments
  // report takes as every method.
  const chosen = parseJson<Partial<PaymentsFilter>>(storage.getItem(PAYMENTS_FILTER_KEY))?.idpaymentmethod
  return Array.isArray(chosen) ? chosen : []
}

function deliverText(write: (text: ReportText) => Promise<void>, print: boolean): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    // A column setting that is missing, zero or not a number falls back to 48. The print flag also
    // makes the text use plain letters for paper.
    const text = new ReportText(Number(getState().HelperSettings.printer.columns) || 48, print)
    const build = () => write(text).then(() => text.toString())
    return dispatch(deliver(build, print, 'Não foi possível gerar o relatório.'))
  }
}

/**
 * The shared last step of all reports: it builds the text under the veil, then shows or prints it.
 * A failed build is reported and told in a dialog, and leaves the content of the box as it was.
 */
function deliver(build: () => Promise<string>, print: boolean, failure: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    let content: string
    try {
      content = await dispatch(underVeil('Gerando o relatório...', build))
    } catch (error) {
      const message = getErrorMessage(error)
      reportError('medium', 'terminal-printer', message)
      // The error's own message comes first, escaped; the general sentence steps in only when that
      // message is empty.
      dispatch(dialogShow({ title: 'Impressão indisponível', text: escapeHtml(message) || failure }))
      return
    }
    if (!print) {
      dispatch(SceneReport.updateReducer({ outputContent: content }))
      return
    }
    // Printing is not awaited, so the thunk ends before the paper is out. A failure can therefore
    // no longer reach the caller and is told here.
    printContent(getState(), dispatch, content).catch(() =>
      showFastMessage('Não foi possível imprimir o relatório. Verifique a impressora.', 'danger'),
    )
  }
}
