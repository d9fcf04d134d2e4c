/*
 * Lets a guest scan, type, finish, pay or walk away, and gathers the statuses that the terminal
 * itself reported as unhandled. Random play comes from the answers, the straight path to a paid
 * sale from the selling move, and the exits from one shared set of labels. The check reads the
 * reports that reached the Portal, so a missing screen is found even when the play got past it.
 */
import { enter, inOrder, scan, touch } from '../moves'
import type { View } from '../readView'
import type { CreateSubject } from '../Subject'
import { BARCODES } from './counter'

/** A guest alone at the self-checkout. No status that he reaches may lack its screen. */
export const selfCheckout: CreateSubject = (dice, saleModel) => {
  if (saleModel !== 'SALEMODEL_SELFCHECKOUT') return null
  // The last label must be the bare word: "Finalizar" is a way out, "Finalizar compra" is not.
  const leave = (view: View) => [touch(view, /^(cancelar ?compra|voltar|cancelar|chamar|finalizar$)/i)]
  const general = dice.switches(0.3, 'autoAskCustumerCpfCnpj', 'showProductsCategorized', 'accumulateProductQuantity')
  return {
    store: { settings: { general, printer: dice.switches(0.3, 'askBeforePrinting') } },
    mischief: () => [[25, scan(dice.pick([...BARCODES, '7890000000017']))]],
    answers: {
      STATUS_WAITING_PRODUCT: view => {
        // Undefined while no such control is in view, and then the third move below is dropped as
        // a whole instead of scanning alone. Where it exists, it was found before that scan, so
        // the touch follows without another look.
        const finish = touch(view, /^finalizar/i, dice.pick([1, 2]))
        // A question for a value comes before the cover, because a dialog that asks should be
        // answered and not just left.
        if (view.asksValue) return [[1, enter(dice.pick(['11144477735', '101']))]]
        if (view.isCovered) return [[1, leave(view)[0]]]
        return [
          [4, scan(dice.pick(BARCODES))],
          [4, finish],
          [1, finish && inOrder(scan(dice.pick(BARCODES)), finish)],
        ]
      },
      STATUS_WAITING_PAYMENT_METHOD: view => [
        [1, touch(view, /^(débito|crédito|pix|à vista|tentar)/i, dice.pick([1, 2]))],
      ],
    },
    // Pays by debit once at payment, finishes when there are lines and scans when there are none.
    // It has no move for a covered screen or another status.
    sells: view => {
      if (view.status === 'STATUS_WAITING_PAYMENT_METHOD') return touch(view, /^débito/i)
      if (view.status !== 'STATUS_WAITING_PRODUCT' || view.isCovered || view.asksValue) return undefined
      return view.lines > 0 ? touch(view, /^finalizar/i) : scan(dice.pick(BARCODES))
    },
    waysOut: {
      STATUS_WAITING_PRODUCT: leave,
      STATUS_SEARCHING_PRODUCT: leave,
      STATUS_WAITING_PAYMENT_METHOD: leave,
      STATUS_CONFIRMING_CURRENT_SALE_CANCELATION: view => [touch(view, /^confirmar/i)],
    },
    async check({ terminal }) {
      const reports = JSON.stringify(await terminal.portal.calls())
      // The calls are searched as one text, so it does not matter which field holds the message. A
      // status reported many times is told once, and no match at all gives an empty list.
      return [...new Set(reports.match(/Status não tratado no auto-atendimento: \w+/g))]
    },
  }
}
