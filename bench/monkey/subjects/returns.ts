/*
 * Works on sales that are already stored, by returning, cancelling, billing or reprinting them,
 * and spends the vouchers that come of it. What the screen says is watched for a first finished
 * sale, and only then does the product prompt offer these actions. The check compares each active
 * document with the payments that point to it as their return.
 */
import { action, enter, press, touch } from '../moves'
import { readBooks, sumCents } from '../readBooks'
import type { CreateSubject } from '../Subject'
import { COUNTERS } from './counter'

/**
 * The return stands twice, so it is drawn two times in five.
 */
const ON_STORED_SALES = ['START_SALE_RETURN', 'START_SALE_RETURN', 'BILL_BUDGET', 'CANCEL_SALE', 'REPRINT_SALE']

/** What is done with stored sales: returns and their vouchers, cancellations, budgets. */
export const returns: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel)) return null
  let hasSold = false
  return {
    store: {
      settings: { saleReturn: { active: true, enableCashReturn: true } },
    },
    watch: ({ text }) => {
      // Once true it stays true, although the message itself leaves the screen.
      hasSold ||= text.includes('finalizada com sucesso')
    },
    answers: {
      // Weighs 0 until something was sold, and also while a sale is open.
      STATUS_WAITING_PRODUCT: view => [[hasSold && !view.isOpen ? 4 : 0, action(dice.pick(ON_STORED_SALES))]],
      STATUS_CONFIRMING_PRODUCTS_FOR_RETURN: () => [
        [1, press(...dice.several(2, ['ArrowDown', 'Space'] as const), 'Enter')],
      ],
      STATUS_CHOOSING_RETURN_TYPE: () => [[1, press(dice.pick(['v', 'd'] as const))]],
      STATUS_WAITING_PAYMENT_METHOD: view => [[0.5, touch(view, /^vale-troca/i)]],
      STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT: () => [[1, enter(`0010000${dice.between(1, 3)}`)]],
    },
    async check({ terminal }) {
      const active = (await readBooks(terminal)).filter(({ status }) => status === 'active')
      const payments = active.flatMap(({ documentpayment }) => documentpayment)
      return active.flatMap(document => {
        const spent = payments.filter(({ iddocumentreturn }) => iddocumentreturn === document.iddocument)
        // A return of 30,00 may be spent as 20,00 and 10,00, since 3000 is not above 3000; 20,00
        // and 15,00 make 3500 and a fault. A document that no payment points to has nothing spent
        // and passes.
        const isOverspent = sumCents(spent, 'total_payment') > sumCents([document], 'total_document')
        return isOverspent ? [`O vale da devolução ${document.document_number} pagou mais do que vale.`] : []
      })
    },
  }
}
