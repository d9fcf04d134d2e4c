/*
 * Has customers looked up, registered, charged on account and paying their bills at the counters,
 * while calls that settle a bill may fail. Several statuses ask who the customer is, and they
 * share `namePayer`; the two form statuses share `fillForm`. `check` then compares the drawer's
 * incomes with the Portal's settlements, and looks for payments that lack a customer.
 */
import type { CashierControlMovementRecord as Movement } from '../../../src/app/type/database'
import type { Terminal } from '../../../test/terminal'
import { action, amount, enter, inOrder, move, pause, powerCut, press, rush, touch, type } from '../moves'
import { readBooks, sumCents, sumDeletedIncomes } from '../readBooks'
import type { CreateSubject, Moves } from '../Subject'
import { COUNTERS } from './counter'

/** A good payer, by code and by CPF, one at the limit, a blocked one, an inactive one and nobody. */
const PAYERS = ['1001', '1001', '24815360294', '1002', '1002', '1003', '1006', '77']
const NAMES = ['joa', 'ped', 'pad', 'dias', 'xyz']

/** Customers: found in the search, registered, paying on account, and paying their bills over a line that fails. */
export const customers: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel)) return null
  // Draws a payer on each call, so a question asked again after a refusal may get another
  // customer.
  const namePayer: Moves = () => [[1, enter(dice.pick(PAYERS))]]
  const fillForm: Moves = view => [
    [2, enter(dice.pick(['José Prado', '12345678909', '01310100']))],
    [1, touch(view, /^confirmar/i, dice.pick([1, 2]))],
    [1, press('Escape')],
  ]
  // The fault lies in wait at the Portal for the next settlement and is used up by it, so a
  // further attempt meets no fault from this rule. Playing this move pays nothing by itself.
  const spoilSettlement = () => {
    const fault = dice.pick([{ lose: true }, { drop: true }, { status: 500 }])
    return move(`recebimento: ${JSON.stringify(fault)}`, ({ portal }) =>
      portal.script({ path: '/customer/finance/pay', times: 1, ...fault }),
    )
  }
  return {
    store: {
      settings: {
        general: { allowAnyTimeCustomerSearch: true },
        covenant: { active: true },
        finance: { active: true },
        pricelist: { active: true },
      },
    },
    answers: {
      // An open sale gives the bill payment a weight of 0, so it is started between sales.
      STATUS_WAITING_PRODUCT: view => [
        [1, action('CONSULT_CUSTOMER')],
        [0.5, touch(view, /cadastrar cliente/i)],
        [view.isOpen ? 0 : 2, action('CUSTOMER_BILL_PAYMENT')],
      ],
      STATUS_WAITING_PAYMENT_METHOD: view => [[2, touch(view, dice.pick([/^convênio/i, /^cashback/i, /^crediário/i]))]],
      STATUS_WAITING_COVENANT_CPFCNPJ: namePayer,
      STATUS_WAITING_CASHBACK_CPFCNPJ: namePayer,
      STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ: namePayer,
      STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT: namePayer,
      // The pause of up to 300 ms varies how far the search has come when Enter arrives.
      STATUS_SEARCHING_CUSTOMER: () => [
        [2, inOrder(type(dice.pick(NAMES)), pause(dice.between(0, 300)), press('Enter'))],
        [1, press('Escape')],
      ],
      STATUS_CREATING_CUSTOMER: fillForm,
      STATUS_REVIEWING_CUSTOMER: fillForm,
      // Enter comes first to get to the amount, and the 200 ms give the prompt time to appear
      // before digits are typed.
      STATUS_CUSTOMER_PAYING_BILL: view => [
        [4, inOrder(press('Enter'), pause(200), amount(view, dice.pick([0.01, 10, 500])))],
        [2, spoilSettlement()],
        [1, rush('Enter', 'Enter', dice.pick(['Enter', 'Escape'] as const))],
        [1, action('REPRINT_SALE')],
        [0.2, powerCut(dice.between(10, 200))],
      ],
    },
    check: async ({ terminal }) => [...(await findBillFaults(terminal)), ...(await findPayerFaults(terminal))],
  }
}

/** The drawer holds what the Portal took off the customers' bills, but for a payment that is still pending. */
async function findBillFaults(terminal: Terminal): Promise<string[]> {
  // While this key is on the disk a payment is unfinished, and Portal and drawer may rightly
  // differ, so the whole comparison is skipped.
  if ((await terminal.rows('meta')).some(({ key }) => key === 'openBillPayment')) return []
  const movements = await terminal.rows<Movement>('cashiercontrolmovement')
  // Incomes are told apart from other movements by how their description begins; one without a
  // description is passed over.
  const incomes = movements.filter(({ description }) => description?.startsWith('Recebimento de cliente:'))
  const booked = sumCents(incomes, 'amount')
  const settled = sumCents(await terminal.portal.records('receivablepayment'), 'value')
  const deleted = await sumDeletedIncomes(terminal)
  // Deleting an income takes it from the drawer's sum while the Portal may keep the settlement, so
  // a gap up to the deleted sum is allowed. With 10000 booked and 5000 deleted, anything from
  // 10000 to 15000 settled passes. More booked than settled is a fault regardless of deletions.
  if (booked <= settled && settled <= booked + deleted) return []
  return [`Contas: ${settled} centavos baixados no Portal, ${booked} no caixa, ${deleted} excluídos.`]
}

/** Whatever is paid on account or with cashback names whose it is. */
async function findPayerFaults(terminal: Terminal): Promise<string[]> {
  // A missing payment type counts as empty text, which is neither of the two kinds, so such a
  // payment is not reported.
  return (await readBooks(terminal)).flatMap(({ document_number, documentpayment }) =>
    documentpayment
      .filter(payment => ['covenant', 'cashback'].includes(payment.paymentmethod_type ?? '') && !payment.idcustomer)
      .map(payment => `Venda ${document_number}: ${payment.paymentmethod_name} sem cliente.`),
  )
}
