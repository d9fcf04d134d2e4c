/**
 * What the touch counter asks from the payment to the receipt: each question opens, a touch beside it changes nothing, and
 * both of its answers lead to where the next scan sells.
 */

import { afterAll, beforeAll, test } from 'vitest'
import { Fingers } from './operator/Fingers'
import { type Question, Questioner } from './operator/Questioner'
import { openTerminal, type Terminal } from './terminal'

const PAYMENT = 'WAITING_PAYMENT_METHOD'
const PRINT = 'CONFIRMING_DOCUMENT_PRINT'
const PAYER = 'Confirmação de pagamento'

let terminal: Terminal
const fingers = new Fingers(() => terminal)
const scan = (code: string) => async () => {
  await terminal.look()
  await terminal.scan(code)
}
const cpf = scan('24815360294')
const badge = scan('CRACHA-07')

const QUESTIONS: Question[] = [
  { asks: 'WAITING_CUSTOMER_CPFCNPJ', startsSale: true, no: ['Cancelar'], yes: [[cpf]] },
  {
    asks: PAYMENT,
    by: 'Finalizar',
    goesOn: 'no',
    no: ['Voltar aos produtos'],
    yes: ['Dinheiro', 'WAITING_PAYMENT_VALUE'],
  },
  { asks: 'WAITING_PAYMENT_VALUE', at: PAYMENT, by: 'Dinheiro', no: ['Cancelar', PAYMENT], yes: ['Confirmar', PRINT] },
  {
    asks: 'WAITING_SALE_DISCOUNT',
    at: PAYMENT,
    by: 'Aplicar desconto',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'PERMISSION'],
  },
  {
    asks: 'WAITING_SALE_SURCHARGE',
    at: PAYMENT,
    by: 'Aplicar acréscimo',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'PERMISSION'],
  },
  {
    asks: 'WAITING_RETURNABLE_SEQUENTIAL',
    at: PAYMENT,
    by: 'Desconto em vasilhame',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'NOTICE'],
  },
  {
    asks: 'WAITING_EXCHANGE_VOUCHER_DOCUMENT',
    at: PAYMENT,
    by: 'Vale-troca',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'NOTICE'],
  },
  {
    asks: 'CONFIRMING_REUSE_CUSTOMER_CPFCNPJ',
    at: PAYMENT,
    by: ['Convênio', 'Confirmar'],
    goesOn: 'no',
    no: ['Não', 'WAITING_COVENANT_CPFCNPJ'],
    yes: ['Sim', PAYER],
  },
  {
    asks: 'WAITING_COVENANT_CPFCNPJ',
    at: PAYMENT,
    by: ['Convênio', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: [[cpf], PAYER],
  },
  {
    asks: PAYER,
    at: PAYMENT,
    by: ['Convênio', 'Confirmar', 'Sim'],
    no: ['Cancelar', PAYMENT],
    yes: ['Confirmar pagamento', PRINT],
  },
  {
    asks: PRINT,
    at: PAYMENT,
    by: ['Dinheiro', 'Confirmar'],
    no: ['Não', 'CONFIRMING_WITHDRAWVIA_PRINT'],
    yes: ['Sim, imprimir', 'CONFIRMING_WITHDRAWVIA_PRINT'],
  },
  {
    asks: 'CONFIRMING_WITHDRAWVIA_PRINT',
    at: PRINT,
    by: 'Não',
    no: ['Cancelar', 'CONFIRMING_EXCHANGECOUPON_PRINT'],
    yes: ['Confirmar', 'CONFIRMING_EXCHANGECOUPON_PRINT'],
  },
  {
    asks: 'CONFIRMING_EXCHANGECOUPON_PRINT',
    at: 'CONFIRMING_WITHDRAWVIA_PRINT',
    by: 'Cancelar',
    no: ['Cancelar'],
    yes: ['Confirmar'],
  },
  {
    asks: 'PERMISSION',
    at: PAYMENT,
    by: ['Aplicar desconto', '1', 'Confirmar'],
    no: ['Cancelar', 'WAITING_SALE_DISCOUNT'],
    yes: [[badge], PAYMENT],
  },
]
/** Asked on the way. A supervisor's badge also answers what it was asked for. */
const OTHERS: Question[] = [
  { asks: 'NOTICE', no: ['Ok'], yes: ['Ok'] },
  { asks: 'CONFIRMING_CURRENT_SALE_CANCELATION', by: 'Cancelar venda atual', no: ['Voltar'], yes: ['Confirmar'] },
]
const questioner = new Questioner(() => terminal, fingers, [...QUESTIONS, ...OTHERS])

beforeAll(async () => {
  terminal = await openTerminal({
    settings: {
      general: { activeVirtualKeyboard: true, askCustomerCpfCnpjOnStartSale: true, activeReturnableControl: true },
      printer: {
        askBeforePrinting: true,
        printWithdrawVia: true,
        askIfPrintWithdrawVia: true,
        printExchangeCoupon: true,
        askIfPrintExchangeCoupon: true,
      },
      covenant: { active: true },
    },
  })
}, 120_000)
afterAll(() => terminal?.close())

test.each(QUESTIONS)('$asks', ({ asks }) => questioner.try(asks))
