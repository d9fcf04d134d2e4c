/**
 * What the touch counter asks about additions, the seller, a card's receipt and sales already made: each question opens, a touch
 * beside it changes nothing, and both of its answers lead to where the next scan sells.
 */

import { afterAll, beforeAll, test } from 'vitest'
import { Fingers } from './operator/Fingers'
import { type Question, Questioner } from './operator/Questioner'
import { openTerminal, type Terminal } from './terminal'

const PAYMENT = 'WAITING_PAYMENT_METHOD'
const CANCEL_FORMER = 'SEARCHING_DOCUMENT_CANCELATION'

let terminal: Terminal
const fingers = new Fingers(() => terminal)
const shelf = (category: string, product: string) => async () => {
  if (!(await terminal.text()).includes(product)) await fingers.touch(category)
  await fingers.touch(product)
}

const QUESTIONS: Question[] = [
  {
    asks: 'WAITING_PRODUCT_COMPLEMENTS',
    by: [shelf('Lanches', 'Açaí 500 ml')],
    no: ['Cancelar'],
    yes: [['Mais Granola', 'Confirmar']],
  },
  { asks: 'WAITING_USER_SELLER', by: 'Informar vendedor', no: ['Cancelar'], yes: [['7', 'Confirmar']] },
  {
    asks: 'WAITING_PAYMENT_NSU',
    at: PAYMENT,
    by: ['Débito', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: [[() => terminal.type('4711'), 'Confirmar']],
  },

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
    yes: ['Confirmar', 'NOTICE'],
  },
]
/** Asked on the way. */
const OTHERS: Question[] = [
  { asks: 'NOTICE', no: ['Ok'], yes: ['Ok'] },
  { asks: PAYMENT, by: 'Finalizar', no: ['Voltar aos produtos'], yes: ['Voltar aos produtos'] },
  { asks: 'CONFIRMING_CURRENT_SALE_CANCELATION', by: 'Cancelar venda atual', no: ['Voltar'], yes: ['Confirmar'] },
]
const questioner = new Questioner(() => terminal, fingers, [...QUESTIONS, ...OTHERS])

beforeAll(async () => {
  terminal = await openTerminal({
    operator: 'sup',
    records: {
      user: [{ reference: 'vera', name: 'Vera Dias', identificator: '7', usertype: 'operator' }],
      paymentmethod: [{ reference: 'debito', requirensu: 1 }],
    },
    settings: { general: { activeSellerControl: true, showProductsCategorized: true } },
  })
}, 120_000)
afterAll(() => terminal?.close())

test.each(QUESTIONS)('$asks', ({ asks }) => questioner.try(asks))
