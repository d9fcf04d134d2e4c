/**
 * What the touch counter of a curious store asks at the first product of a sale, and at each one: each question opens, a touch
 * beside it changes nothing, and both of its answers lead to where the next scan sells.
 */

import { afterAll, beforeAll, test } from 'vitest'
import { Fingers } from './operator/Fingers'
import { type Question, Questioner } from './operator/Questioner'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal
const fingers = new Fingers(() => terminal)
const scan = (code: string) => async () => {
  await terminal.look()
  await terminal.scan(code)
}

const QUESTIONS: Question[] = [
  { asks: 'SELECTING_PRICE_LIST', startsSale: true, no: ['Cancelar'], yes: ['Atacado', 'WAITING_PRODUCT_NOTE'] },
  {
    asks: 'WAITING_USER_SELLER',
    startsSale: true,
    no: ['Cancelar'],
    yes: [['7', 'Confirmar'], 'WAITING_CUSTOMER_NAME'],
  },
  {
    asks: 'WAITING_CUSTOMER_NAME',
    startsSale: true,
    no: ['Cancelar', 'WAITING_CUSTOMER_CPFCNPJ'],
    yes: [['a', 'n', 'a', 'Confirmar'], 'WAITING_CUSTOMER_CPFCNPJ'],
  },
  { asks: 'WAITING_CUSTOMER_CPFCNPJ', startsSale: true, no: ['Cancelar'], yes: [[scan('24815360294')]] },
  { asks: 'WAITING_PRODUCT_NOTE', no: ['Cancelar'], yes: ['Confirmar'] },
  {
    asks: 'WAITING_PRODUCT_PRICE',
    by: [scan('104')],
    no: ['Cancelar'],
    yes: [['5', '0', '0', 'Confirmar'], 'WAITING_PRODUCT_NOTE'],
  },
]
/** Asked on the way. */
const OTHERS: Question[] = [
  { asks: 'NOTICE', no: ['Ok'], yes: ['Ok'] },
  { asks: 'CONFIRMING_CURRENT_SALE_CANCELATION', by: 'Cancelar venda atual', no: ['Voltar'], yes: ['Confirmar'] },
]
const questioner = new Questioner(() => terminal, fingers, [...QUESTIONS, ...OTHERS])

beforeAll(async () => {
  terminal = await openTerminal({
    operator: 'sup',
    records: { user: [{ reference: 'vera', name: 'Vera Dias', identificator: '7', usertype: 'operator' }] },
    settings: {
      general: {
        activeVirtualKeyboard: true,
        activeSellerControl: true,
        askUserSellerOnStartSale: true,
        userSellerIsRequired: true,
        askCustomerNameOnStartSale: true,
        askCustomerCpfCnpjOnStartSale: true,
        askForProductNote: true,
      },
      pricelist: { active: true, askPriceListEverySale: true },
    },
  })
}, 120_000)
afterAll(() => terminal?.close())

test.each(QUESTIONS)('$asks', ({ asks }) => questioner.try(asks))
