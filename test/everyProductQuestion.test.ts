/** What the touch counter asks about additions, pizzas, weights, the seller, a card's receipt and sales already made. */

import { openCounter } from './operator/openCounter'

/**
 * No row here checks this question itself. It is the starting point of the first row and the place
 * its 'Cancelar' returns to, so `at` may name a question outside the table.
 */
const PAYMENT = 'WAITING_PAYMENT_METHOD'
const SCALE = 'WAITING_FOR_BALANCE_READING'
const CANCEL_FORMER = 'SEARCHING_DOCUMENT_CANCELATION'

/**
 * `requirensu` on the debit method goes with the NSU row, and the three switches with the seller,
 * pizza and scale rows.
 */
const { tryEach, shelf, getTerminal } = openCounter({
  records: { paymentmethod: [{ reference: 'debito', requirensu: 1 }] },
  settings: { general: { activeSellerControl: true }, pizza: { enabled: true }, balance: { active: true } },
})

// The order matters: the first row completes a payment, and the reprint and cancellation rows at
// the end need a finished sale to find. Its answer wraps `getTerminal()` in a function, so the
// terminal is asked for when the step runs and not while the table is being built.
tryEach([
  // Its sale is what the last questions are about.
  {
    asks: 'WAITING_PAYMENT_NSU',
    at: PAYMENT,
    by: ['Débito', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: [[() => getTerminal().type('4711'), 'Confirmar']],
  },

  {
    asks: 'WAITING_PRODUCT_COMPLEMENTS',
    by: [shelf('Lanches', 'Açaí 500 ml')],
    no: ['Cancelar'],
    yes: [['Mais Granola', 'Confirmar']],
  },
  {
    asks: 'WAITING_PIZZA_ASSEMBLY',
    by: [shelf('Lanches', 'Pizza Média')],
    no: ['Cancelar'],
    yes: [['Calabresa', 'Continuar']],
  },
  {
    asks: SCALE,
    by: [shelf('Lanches', 'REFEIÇÃO POR KG')],
    goesOn: 'no',
    no: ['Cancelar'],
    yes: ['Digitar peso', 'WAITING_PRODUCT_WEIGHT'],
  },
  {
    asks: 'WAITING_PRODUCT_WEIGHT',
    at: SCALE,
    by: 'Digitar peso',
    no: ['Cancelar'],
    yes: [['5', '0', '0', 'Confirmar']],
  },
  { asks: 'WAITING_USER_SELLER', by: 'Informar vendedor', no: ['Cancelar'], yes: [['7', 'Confirmar']] },

  // Sales already made
  {
    asks: 'SEARCHING_DOCUMENT_REPRINT',
    needsFreeCounter: true,
    by: 'Reimprimir venda',
    no: ['Voltar'],
    yes: ['Confirmar'],
  },
  {
    asks: CANCEL_FORMER,
    needsFreeCounter: true,
    by: 'Cancelar venda anterior',
    goesOn: 'no',
    no: ['Voltar'],
    yes: ['Confirmar', 'CONFIRMING_PREVIOUS_SALE_CANCELATION'],
  },
  {
    asks: 'CONFIRMING_PREVIOUS_SALE_CANCELATION',
    needsFreeCounter: true,
    by: ['Cancelar venda anterior', 'Confirmar'],
    goesOn: 'no',
    no: ['Voltar', CANCEL_FORMER],
    yes: ['Confirmar'],
  },
])
