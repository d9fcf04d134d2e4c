/*
 * Turns a count of notes, coins and loose amounts into a slip and sends it to the printer.
 * `printCashCountingSlip` lays out the blocks in order and `addPieces` fills the two blocks of
 * pieces. Sums stay in whole cents until a line is written. A failure while building or printing
 * ends in a report and a message on screen.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { sumBy } from '@/helper/Function/lists'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { CashierSlip, formatInstant } from './CashierSlip'
import { centsToValue } from './cashCount'

type Pieces = { cents: number; quantity: number }[]

export interface CashCountingSlip {
  title: string
  banknotes: Pieces
  coins: Pieces
  /** In reais. */
  extraValues: number[]
  /**
   * Printed as given, not added up from the pieces and extra values, so the caller has to keep
   * them in agreement.
   */
  totalCents: number
}

const isCounted = (pieces: Pieces) => pieces.some(({ quantity }) => quantity > 0)

/** Prints what the operator counted. Never throws: the operator reads why it failed. */
export function printCashCountingSlip(count: CashCountingSlip): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { title, banknotes, coins, extraValues, totalCents } = count
    try {
      const settings = getState().HelperSettings
      const slip = new CashierSlip(settings, title)
        .row('Data e hora', formatInstant(trustedNow()))
        .row('Terminal', settings.general.terminalNumber ?? '')
        .row('Operador', getLoggedUser()?.name ?? '')
        .dashes()
      addPieces(slip, banknotes, 'Total cedulas')
      // A block without pieces prints nothing, so the dashes belong here only if there is
      // something on both sides.
      if (isCounted(banknotes) && isCounted(coins)) slip.dashes()
      addPieces(slip, coins, 'Total moedas')
      if (extraValues.length) slip.dashes()
      for (const [index, value] of extraValues.entries()) slip.money(`Valor ${index + 1}`, value)
      slip.dashes().money('Total apurado', centsToValue(totalCents), true)
      await printContent(getState(), dispatch, slip.finish())
    } catch (error) {
      const message = getErrorMessage(error)
      reportError('medium', 'terminal-printer', message)
      showFastMessage(escapeHtml(message) || 'Não foi possível imprimir a contagem.', 'danger')
    }
  }
}

function addPieces(slip: CashierSlip, pieces: Pieces, totalLabel: string): void {
  if (!isCounted(pieces)) return
  for (const { cents, quantity } of pieces) {
    // Multiplied before converting: 3 pieces of 10 cents are exactly 30, whereas 0.1 * 3 in reais
    // is 0.30000000000000004.
    if (quantity > 0) slip.money(`${quantity} x ${formatMoney(centsToValue(cents))}`, centsToValue(cents * quantity))
  }
  slip.money(totalLabel, centsToValue(sumBy(pieces, ({ cents, quantity }) => cents * quantity)), true)
}
