/**
 * What the other sale models ask a finger, most used first: each question opens, a touch beside it changes nothing, and both of
 * its answers lead to where the next scan sells.
 */

import { afterAll, beforeAll, describe, test } from 'vitest'
import { changeSettings } from './operator/changeSettings'
import { Fingers } from './operator/Fingers'
import { type Question, Questioner } from './operator/Questioner'
import { openTerminal, type Terminal } from './terminal'

const PAYMENT = 'WAITING_PAYMENT_METHOD'
const PRINT = 'CONFIRMING_DOCUMENT_PRINT'
const CANCEL_SALE = 'CONFIRMING_CURRENT_SALE_CANCELATION'
const LIST = 'LISTING_PRESALES'
const MENU = 'SHOWING_PRESALE_MENU'

let terminal: Terminal
const fingers = new Fingers(() => terminal)
const scan = (code: string) => async () => {
  await terminal.look()
  await terminal.scan(code)
}
const cpf = scan('24815360294')
const badge = scan('CRACHA-07')
const openComanda = () => fingers.touchElement('.CollectorEntry .open:enabled')

/** The counter with a keyboard, touched all the same. */
const TRADITIONAL: Question[] = [
  { asks: 'WAITING_CUSTOMER_CPFCNPJ', by: 'Informar CPF', no: ['Cancelar ação'], yes: [[cpf]] },
  {
    asks: 'CANCELLING_PRODUCT',
    by: 'Cancelar produto',
    no: ['Cancelar ação'],
    yes: ['Confirmar ação', 'CONFIRMING_PRODUCT_CANCELATION'],
  },
  {
    asks: 'CONFIRMING_PRODUCT_CANCELATION',
    at: 'CANCELLING_PRODUCT',
    by: 'Confirmar ação',
    no: ['Cancelar ação'],
    yes: ['Confirmar ação'],
  },
  { asks: 'WAITING_CONSULT_PRICE', by: 'Consultar preço', no: ['Cancelar ação'], yes: [[cpf, 'Cancelar ação']] },
  {
    asks: PAYMENT,
    by: 'Finalizar venda',
    goesOn: 'no',
    no: ['Voltar aos produtos'],
    yes: ['Dinheiro', 'WAITING_PAYMENT_VALUE'],
  },
  {
    asks: 'WAITING_PAYMENT_VALUE',
    at: PAYMENT,
    by: 'Dinheiro',
    no: ['Cancelar ação', PAYMENT],
    yes: ['Confirmar ação', PRINT],
  },
  { asks: PRINT, at: PAYMENT, by: ['Dinheiro', 'Confirmar ação'], no: ['Cancelar ação'], yes: ['Confirmar ação'] },
  { asks: CANCEL_SALE, by: 'Cancelar venda atual', no: ['Cancelar ação'], yes: ['Confirmar ação'] },
]

const SELF_CHECKOUT: Question[] = [
  { asks: 'Informe seu CPF', by: 'Informar CPF', no: ['Cancelar'], yes: [[cpf]] },
  {
    asks: PAYMENT,
    by: 'Finalizar compra',
    goesOn: 'no',
    no: ['Voltar ao carrinho'],
    yes: ['Débito', 'PERMISSION'],
  },
  { asks: 'PERMISSION', at: PAYMENT, by: 'Débito', no: ['Cancelar', PAYMENT], yes: [[badge], PRINT] },
  { asks: PRINT, at: PAYMENT, by: ['Débito', badge], no: ['Não imprimir'], yes: ['Sim, imprimir'] },
  { asks: CANCEL_SALE, by: 'Cancelar compra', no: ['Voltar'], yes: ['Confirmar'] },
]

const WAITER: Question[] = [
  { asks: LIST, by: 'Concluir', no: [[openComanda]], yes: [[openComanda]] },
  { asks: 'LISTING_PRESALE_PRODUCTS', by: 'Ver os produtos', no: ['Voltar aos itens'], yes: ['Concluir', LIST] },
  { asks: MENU, at: LIST, by: 'Opções de 12', no: ['Voltar', LIST], yes: ['Incluir produtos'] },
  { asks: 'SHOWING_PRESALE_EDIT', at: MENU, by: 'Editar dados', no: ['Voltar', LIST], yes: ['Confirmar', LIST] },
  { asks: 'SHOWING_PRESALE_MERGE', at: LIST, by: 'Unir comandas', no: ['Cancelar', LIST], yes: ['Cancelar', LIST] },
  { asks: 'Efetuar fechamento', at: MENU, by: 'Efetuar fechamento', no: ['Não', MENU], yes: ['Sim, fechar', LIST] },
]

const NOTICE: Question = { asks: 'NOTICE', no: ['Ok'], yes: ['Ok'] }
const MODELS = [
  { saleModel: 'SALEMODEL_TRADITIONAL', questions: TRADITIONAL },
  { saleModel: 'SALEMODEL_SELFCHECKOUT', questions: SELF_CHECKOUT },
  { saleModel: 'SALEMODEL_PRESALECOLLECTOR', questions: WAITER },
]

beforeAll(async () => {
  terminal = await openTerminal({
    operator: 'sup',
    saleModel: 'SALEMODEL_TRADITIONAL',
    settings: { presale: { active: true }, printer: { askBeforePrinting: true } },
  })
}, 120_000)
afterAll(() => terminal?.close())

describe.each(MODELS)('$saleModel', ({ saleModel, questions }) => {
  const questioner = new Questioner(() => terminal, fingers, [...questions, NOTICE])
  beforeAll(() => changeSettings(terminal, { general: { saleModel } }), 60_000)
  test.each(questions)('$asks', ({ asks }) => questioner.try(asks))
})
