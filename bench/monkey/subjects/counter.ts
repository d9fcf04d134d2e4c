/*
 * Plays the cashier at the counters: scans and types products, discounts, cancels and takes
 * payment, under settings drawn anew for each subject. `answers` holds the erratic moves for each
 * status, while `sells` gives the one move that brings a sale closer to its end. `waysOut` cancels
 * the sale from where it stands. Its lists of counters and barcodes are shared with other
 * subjects, which use them to decide whether they take part and what to scan.
 */
import type { Dice } from '../Dice'
import { action, amount, enter, inOrder, move, powerCut, press, rush, scan, touch } from '../moves'
import type { View } from '../readView'
import type { CreateSubject } from '../Subject'

export const COUNTERS = ['SALEMODEL_TRADITIONAL', 'SALEMODEL_CATEGORIZED']
/**
 * `hurry` takes the first eight digits of each code for an amount that was scanned by mistake, so
 * a code added here also widens what its check looks for.
 */
export const BARCODES = ['7891000000304', '7891000000106', '7896000110015', '7896000110022', '17891000000103']
const TYPED = ['101', '103', '104', '105', '106', '45', '123', '3*103', '0*101', '1,5*45', '2*106', 'caf', 'feij']
const ON_LINES = ['PRODUCT_DISCOUNT', 'PRODUCT_SURCHARGE', 'CANCEL_PRODUCT', 'INFORM_CPF', 'CANCEL_OPEN_SALE']
const ON_PAYMENT = ['APPLY_DISCOUNT', 'APPLY_SURCHARGE', 'CANCEL_PRODUCT', 'CANCEL', 'CANCEL_OPEN_SALE']

/** A sale of so many reais needs a registered customer: it takes long. */
const NAMED_FROM = 10_000

/** Selling and taking cash at the keyboard counter and at the touch counter. */
export const counter: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel)) return null
  // Offers nothing while something is typed or covers the screen; `sells` presses Escape first in
  // that same case.
  const cancelSale = (view: View) => (view.isCovered || view.typed ? [] : [action('CANCEL_OPEN_SALE')])
  return {
    store: { settings: throwSettings(dice) },
    mischief: () => [[12, scan(dice.pick([...BARCODES, throwLabel(dice), '7890000000017']))]],
    answers: {
      // A weight of 0 rules a move out. Leftover text or a covering dialog gives Escape 50 against
      // a handful for the rest, so the screen is mostly cleared first; finishing needs at least
      // one line.
      STATUS_WAITING_PRODUCT: view => [
        [view.typed || view.isCovered ? 50 : 0, press('Escape')],
        [view.lines > 0 ? 3 : 6, scan(dice.chance(0.8) ? dice.pick(BARCODES) : throwLabel(dice))],
        [1, inOrder(scan(dice.pick(BARCODES)), action(dice.pick([...ON_LINES, 'FINISH_SALE'])))],
        [2, enter(dice.pick(TYPED))],
        [view.lines > 0 ? 6 : 0, action('FINISH_SALE')],
        [view.lines > 0 ? 2 : 0, action(dice.pick(ON_LINES))],
      ],
      STATUS_WAITING_FOR_BALANCE_READING: () => [[1, move('pesa', ({ scale }) => scale.put(dice.between(1, 3000)))]],
      STATUS_WAITING_PAYMENT_METHOD: view => [
        [4, touch(view, /^dinheiro/i, dice.pick([1, 1, 2]))],
        [1, touch(view, /^pix/i)],
        [2, action(dice.pick(ON_PAYMENT))],
      ],
      // Covers part payments, overpayment and a single cent: with 90 remaining the choices are 30,
      // 45, 100, 50 and 0.01.
      STATUS_WAITING_PAYMENT_VALUE: view => [
        [4, press('Enter')],
        [4, amount(view, dice.pick([view.remaining / 3, view.remaining / 2, view.remaining + 10, 50, 0.01]))],
        [2, rush('Enter', ...dice.several(3, ['Enter', 'Escape', 'F4', 'F3', 'F1'] as const))],
        [1, inOrder(press('Enter'), scan(dice.pick(BARCODES)))],
        [0.3, powerCut(dice.between(10, 500))],
      ],
    },
    // Called again and again, this leads from an empty sale to a paid one: scan, finish, choose
    // cash, then Enter for the value and the change. From `NAMED_FROM` on it cancels instead, and
    // confirms with Enter; a smaller sale answers the same question with Escape and goes on. A
    // needed bleed yields no move, as `cashier` deals with it.
    sells: view => {
      if (view.needsBleed) return undefined
      const isNamed = view.total >= NAMED_FROM
      switch (view.status) {
        case 'STATUS_WAITING_PRODUCT':
          if (view.typed || view.isCovered) return press('Escape')
          if (view.lines === 0) return scan(dice.pick(BARCODES))
          return action(isNamed ? 'CANCEL_OPEN_SALE' : 'FINISH_SALE')
        case 'STATUS_CONFIRMING_CURRENT_SALE_CANCELATION':
          return press(isNamed ? 'Enter' : 'Escape')
        case 'STATUS_WAITING_PAYMENT_METHOD':
          return touch(view, /^dinheiro/i)
        case 'STATUS_WAITING_PAYMENT_VALUE':
        case 'STATUS_WAITING_PAYMENT_CHANGE':
          return press('Enter')
        default:
          return press('Escape')
      }
    },
    waysOut: {
      STATUS_WAITING_PRODUCT: cancelSale,
      STATUS_WAITING_PAYMENT_METHOD: cancelSale,
      STATUS_CONFIRMING_CURRENT_SALE_CANCELATION: () => [press('Enter'), press('Enter')],
      STATUS_CHOOSING_CANCELLATION_REASON: () => [enter('Desistiu')],
    },
  }
}

/**
 * Spreading the `false` of a failed chance adds no key, so the printer's model is left out of the
 * settings unless 'screen' is drawn.
 */
function throwSettings(dice: Dice) {
  return {
    budget: { active: dice.chance(0.4), enablePayment: dice.chance(0.5) },
    balance: { active: dice.chance(0.1) },
    printer: { ...dice.switches(0.15, 'askBeforePrinting'), ...(dice.chance(0.15) && { model: 'screen' }) },
    general: {
      ...dice.switches(0.6, 'enableLocateLastSale', 'enableProductSurcharge', 'enableDocumentNote'),
      ...dice.switches(0.25, 'accumulateProductQuantity', 'showComboParentOnSale', 'active10PercentButton'),
      ...dice.switches(0.15, 'requireCancelReasonItem', 'requireCancelReasonSale', 'useCommaForCents'),
      ...dice.switches(0.15, 'autoAskCustumerCpfCnpj', 'allowInsertProductOnPriceConsult', 'autoAplly10Percent'),
      ...dice.switches(0.1, 'selectProductBySequential', 'askCustomerCpfCnpjOnStartSale'),
    },
  }
}

/** A label of the shop's scale, with its check digit. */
function throwLabel(dice: Dice): string {
  // Padded to five digits, so that the label has twelve before its check digit: 333 becomes 00333.
  // Zero and one gram are drawn on purpose as extremes.
  const grams = String(dice.pick([0, 1, 333, dice.between(1, 999), dice.between(1, 9999)])).padStart(5, '0')
  const digits = `2${dice.pick(['000045', '000123', '000103'])}${grams}`
  // Digits weigh 1 and 3 in turn, starting with 1. For 200004500001 the sum is 22 and the check
  // digit 8.
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0)
  // The outer remainder is for sums that end in 0: 200004500333 adds up to 40, which gives 10 and
  // must become 0.
  return digits + ((10 - (sum % 10)) % 10)
}
