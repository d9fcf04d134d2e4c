/** What the other sale models ask a finger, most used first. */

import { beforeAll, describe } from 'vitest'
import { changeSettings } from './operator/changeSettings'
import { openCounter } from './operator/openCounter'
import type { Question } from './operator/Questioner'

const PAYMENT = 'WAITING_PAYMENT_METHOD'
const PRINT = 'CONFIRMING_DOCUMENT_PRINT'
const CANCEL_SALE = 'CONFIRMING_CURRENT_SALE_CANCELATION'
const PIN = 'WAITING_COVENANT_PIN'
const LIST = 'LISTING_PRESALES'
const MENU = 'SHOWING_PRESALE_MENU'

const { tryEach, cpf, badge, fingers, getTerminal } = openCounter({
  saleModel: 'SALEMODEL_TRADITIONAL',
  settings: {
    presale: { active: true },
    printer: { askBeforePrinting: true },
    covenant: { active: true, enableOnSelfCheckout: true, requirePinOnSelfCheckout: true },
  },
})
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
  {
    asks: 'WAITING_COVENANT_CPFCNPJ',
    at: PAYMENT,
    by: 'Convênio',
    no: ['Cancelar', PAYMENT],
    yes: [[cpf], PIN],
  },
  {
    asks: PIN,
    at: PAYMENT,
    by: ['Convênio', cpf],
    no: ['Cancelar', PAYMENT],
    yes: [['0', '1', '2', '3', 'Confirmar'], PRINT],
  },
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

/** The menu on the table, which has no scanner. */
const GUESTS: Question[] = [
  { asks: 'WAITING_PRODUCT_COMPLEMENTS', by: 'Açaí 500 ml', no: ['Cancelar'], yes: [['Mais Granola', 'Confirmar']] },
  { asks: 'LISTING_PRESALE_PRODUCTS', by: 'Meu pedido', no: ['Voltar ao cardápio'], yes: ['Continuar pedindo'] },
]
const orderWater = () => fingers.touch('Água com Gás 500 ml')

const MODELS = [
  { saleModel: 'SALEMODEL_TRADITIONAL', questions: TRADITIONAL },
  { saleModel: 'SALEMODEL_SELFCHECKOUT', questions: SELF_CHECKOUT },
  { saleModel: 'SALEMODEL_PRESALECOLLECTOR', questions: WAITER },
  { saleModel: 'SALEMODEL_CATALOG', questions: GUESTS, table: '40', buy: orderWater },
]
describe.each(MODELS)('$saleModel', ({ saleModel, questions, table = null, buy }) => {
  beforeAll(async () => {
    await changeSettings(getTerminal(), { general: { saleModel }, presale: { fixedPresaleIdentificator: table } })
  }, 60_000)
  tryEach(questions, [], buy)
})
