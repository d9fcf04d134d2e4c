/** The sale is stored: what is still asked before the next one begins. Each question takes exactly one answer. */

import type { AppThunk } from '@/core/store'
import { printServiceOrderReceipt } from '@/device/printout/printServiceOrderReceipt'
import { printSlip } from '@/device/printout/printSlip'
import { printExchangeCoupons, printWithdrawalVia } from '@/device/printout/printTickets'
import { formatMoney } from '@/helper/Function/numbers'
import { finishSaleEarly, nextFinalizeStatusEvent, printBeside } from '@/payment/finalize/postSale'
import { setCustomerEmail } from '@/sale/engine/customer/setCustomerEmail'
import { printDocumentOnFinalize } from '@/sale/engine/document/printDocumentOnFinalize'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import { startSaleWithKey } from '@/sale/input/startSaleWithKey'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  STATUS_CONFIRMING_DOCUMENT_PRINT,
  STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
  STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  STATUS_WAITING_CUSTOMER_EMAIL,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_SCREEN_PRINTER,
} from '@/type/sale'
import { isTraditional, switchOperation } from './commonCommands'
import { clearRule, isDigit, isLetterOrDigit, typeRule } from './textEntry'

const askForEmail = () => updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_EMAIL })

/**
 * The change question has no CANCEL: CONFIRM goes on, with or without a voucher, and a digit
 * already belongs to the next sale. INFORM_EMAIL only steps aside to the e-mail entry, and
 * leaveEmail finds the way back from there.
 */
export const AFTER_SALE_KEYS: StatusKeys = {
  [STATUS_WAITING_PAYMENT_CHANGE]: [printAndGoOn(printChangeVoucher), { key: isDigit, act: startSaleWithKey }],
  [STATUS_CONFIRMING_DOCUMENT_PRINT]: [...printQuestion(printSale), { key: 'INFORM_EMAIL', act: askForEmail }],
  [STATUS_CONFIRMING_WITHDRAWVIA_PRINT]: printQuestion(({ sale }) => printWithdrawalVia(sale.idDocument ?? '')),
  [STATUS_CONFIRMING_EXCHANGECOUPON_PRINT]: printQuestion(({ sale }) => printExchangeCoupons(sale.idDocument ?? '')),
  [STATUS_WAITING_SCREEN_PRINTER]: [
    { key: 'CONFIRM', act: closeScreenPrintout },
    { key: 'INFORM_EMAIL', act: askForEmail },
  ],
  [STATUS_WAITING_CUSTOMER_EMAIL]: [
    { key: 'CANCEL', act: leaveEmail },
    clearRule(),
    { key: 'CONFIRM', when: isTraditional, act: ({ line }) => setCustomerEmail(line) },
    typeRule(press => isLetterOrDigit(press) || '@._-'.includes(press.character || ' ')),
    {
      key: 'SWITCH_TO_BUDGET',
      // A sale that carries a service order cannot be switched to a budget from here, even where
      // budgets are active.
      when: ({ settings, sale }) => settings.budget.active && sale.serviceOrder === null,
      act: switchOperation,
    },
  ],
}

/** Yes prints, and either answer leads to the next question. */
function printQuestion(print: (press: KeyPress) => AppThunk<Promise<unknown>>): KeyRule[] {
  // Both rules end in nextFinalizeStatusEvent, so the chain of questions moves on by one step
  // whatever the answer; CANCEL merely leaves out the printing.
  return [printAndGoOn(print), { key: 'CANCEL', act: () => nextFinalizeStatusEvent() }]
}

/** Nobody waits for paper: the printer may be off. */
function printAndGoOn(print: (press: KeyPress) => AppThunk<Promise<unknown>>): KeyRule {
  return {
    key: 'CONFIRM',
    // The command holds the lock until the next status is set, not until the paper is out.
    act: press =>
      runSaleCommand(
        async dispatch => {
          // The printing is started but not awaited, and may still run when the next sale has
          // begun. The print functions of this file therefore take the sale from the key press;
          // read from the state at that time, it could be another one.
          const printing = dispatch(printBeside(print(press)))
          // The next sale takes over what the screen shows by then.
          if (press.settings.printer.model === 'screen') await printing
          // With a paper printer this runs beside the printing; with the screen it runs after it.
          await dispatch(nextFinalizeStatusEvent())
        },
        { locks: true },
      ),
  }
}

/**
 * Prints the sale's document and then at most one more: the separate service document if there is
 * one, else the receipt of the service order under the sale's own id. If both fields are set, the
 * service document wins.
 */
function printSale({ sale, settings }: KeyPress): AppThunk<Promise<void>> {
  return async dispatch => {
    const { idDocument, idDocumentService, serviceOrder, paymentList } = sale
    // Without a stored document nothing is printed, but the caller still goes on to the next
    // question.
    if (!idDocument) return
    await dispatch(printDocumentOnFinalize(idDocument, paymentList))
    if (idDocumentService) {
      // The screen shows one printout: the sale's own.
      if (settings.printer.model === 'screen') return
      // The payments are passed with the sale's document only, not with this one.
      await dispatch(printDocumentOnFinalize(idDocumentService))
    } else if (serviceOrder) {
      await dispatch(printServiceOrderReceipt(idDocument))
    }
  }
}

/** A shop without small coins gives the change as a voucher. */
function printChangeVoucher({ sale }: KeyPress): AppThunk<Promise<void>> {
  // CONFIRM comes through here even when no voucher is offered; the thunk then returns at once and
  // the sale goes on. Otherwise the amount is that of the answered sale, such as R$ 0,35 for a
  // change of 0.35.
  return async dispatch => {
    const { allowPrintPaymentChange, totalChange } = sale
    if (!allowPrintPaymentChange) return
    await dispatch(
      printSlip('VALE-TROCO', printer => [
        printer.line(),
        printer.feed(1),
        printer.centered('Valor do vale-troco:'),
        printer.centered(formatMoney(totalChange), true),
        printer.feed(3),
      ]),
    )
  }
}

/** The coupon of a finished sale ends it; any other printout gives back what it interrupted. */
function closeScreenPrintout({ sale }: KeyPress): AppThunk<Promise<void>> {
  // The kept fields are spread first and the printout's own fields are cleared after them, so an
  // old printout among the kept fields cannot come back. With nothing kept, the sale is finished
  // under the lock, as no other key may come in between.
  return sale.statusBehindPrintout
    ? updateSaleReducer({
        ...sale.statusBehindPrintout,
        statusBehindPrintout: null,
        printerScreenContent: null,
        printerScreenDocument: null,
      })
    : runSaleCommand(finishSaleEarly(), { locks: true })
}

/** Asked from the coupon question, that question is still open. */
function leaveEmail({ sale }: KeyPress) {
  // The previous status tells where the entry was opened. Coming from the coupon question leads
  // back to it; any other origin leads to the printout on the screen. The typed line is emptied in
  // both cases, so that half an address does not stay behind as input.
  const isFromQuestion = sale.lastSaleStatus === STATUS_CONFIRMING_DOCUMENT_PRINT
  return updateSaleReducer({
    saleStatus: isFromQuestion ? STATUS_CONFIRMING_DOCUMENT_PRINT : STATUS_WAITING_SCREEN_PRINTER,
    ...lineFields(''),
  })
}
