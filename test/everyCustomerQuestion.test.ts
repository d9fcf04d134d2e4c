/** What the touch counter asks about delivery orders, and what depends on who buys. */

import { beforeAll, describe } from 'vitest'
import { DEMO_CRESCEVENDAS } from '../standins/portal/outside/clubs'
import { changeSettings } from './operator/changeSettings'
import { openCounter } from './operator/openCounter'
import type { Question } from './operator/Questioner'
import { threeForTwo } from './operator/threeForTwo'

const PAYMENT = 'WAITING_PAYMENT_METHOD'
/**
 * The same status serves the comandas in everyOrderQuestion.test.ts. Here 'Gerenciar Delivery'
 * opens it.
 */
const ORDERS = 'MANAGING_PRESALE'
const SEARCH = 'SEARCHING_CUSTOMER'
const REVIEW = 'REVIEWING_CUSTOMER'
const CLUB = 'WAITING_CUSTOMER_CPFCNPJ_PROMOTION'
const ON_DOCUMENT = 'CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT'
const SUMMARY = 'SHOWING_PROMOTION_SUMARY'
/**
 * Matched by its text on the screen. It depends on nfeForCpfMode 'ask' and comes once a CPF is
 * given. The second group sets the mode to 'disabled', so that a CPF typed there leads on to the
 * club and the summary instead.
 */
const INVOICE = 'Como emitir a nota desta venda?'
/** Has a valid CPF, and no record. */
const STRANGER = '52998224725'
/**
 * The promotion record below is for this product. A single one leaves a three-for-two offer
 * incomplete, which is what WAITING_PROMOTION_MISSING is about.
 */
const COLA = '7896000110022'
/** Worth more than any sale here. */
const VOUCHER = {
  iddocument: 'returned',
  operation: 'sale-return',
  status: 'active',
  document_number: 77,
  total_document: 9000,
}

/**
 * Both groups of this file share this one counter, and these settings suit the delivery group.
 * VOUCHER is found by its document_number: the touches '7', '7' in the CUSTOMER table stand for
 * 77.
 */
const { tryEach, shelf, cpf, scan, fingers, getTerminal } = openCounter({
  records: { promotion: [threeForTwo('refrigerante-cola')], document: [VOUCHER] },
  settings: {
    delivery: { active: true, feeActive: true },
    presale: { managerPreSalesLayout: 'card' },
    fiscal: { nfeForCpfMode: 'ask' },
  },
})
/**
 * It stops with Joana picked and leaves 'Confirmar' to the caller, because that touch is what
 * leads from SEARCH to REVIEW.
 */
const findJoana = async () => {
  await getTerminal().type('joana')
  await fingers.touch('Joana Alves')
}
/** A CPF that the sale has is proposed to the club: the first touch only takes it away. */
const leaveClub = async () => {
  await fingers.touch('Cancelar')
  // The state is read after the first touch. If a CPF was proposed, the getter is still visible
  // and needs a second 'Cancelar'. If none was, it is already gone, and another touch would look
  // for a button on the wrong screen.
  if ((await getTerminal().state('HelperValueGetter')).visible) await fingers.touch('Cancelar')
}
/**
 * Beer in the sale makes 'Finalizar' ask for a CPF first, once
 * requireRegisteredCustomerOnAlcoholic is on.
 */
const beer = shelf('Bebidas', 'Cerveja Pilsen 350 ml')
/**
 * Found by its class and not by a text, so it does not matter whose order is in the list.
 */
const touchOrder = () => fingers.touchElement('.PreSaleEntry')
/**
 * The two 'Confirmar' belong to different screens: the first closes the customer search, the
 * second the review of the customer. After them the new order is open, and the entries that spread
 * this list add one touch of their own.
 */
const newOrder = ['Gerenciar Delivery', 'Iniciar novo pedido', findJoana, 'Confirmar', 'Confirmar']

/**
 * `at` names the question from which `by` goes on. REVIEW starts at SEARCH, and SEARCH at ORDERS,
 * so its whole way is 'Gerenciar Delivery', 'Iniciar novo pedido', findJoana, 'Confirmar'.
 */
const DELIVERY: Question[] = [
  { asks: INVOICE, by: ['Informar CPF', cpf], no: ['NFC-e (cupom)'], yes: ['NF-e (A4)', 'REVIEWING_CUSTOMER'] },
  {
    asks: ORDERS,
    needsFreeCounter: true,
    by: 'Gerenciar Delivery',
    goesOn: 'no',
    no: ['Voltar para vendas'],
    yes: ['Iniciar novo pedido', SEARCH],
  },
  {
    asks: SEARCH,
    at: ORDERS,
    by: 'Iniciar novo pedido',
    no: ['Voltar', ORDERS],
    yes: [[findJoana, 'Confirmar'], REVIEW],
  },
  {
    asks: 'CREATING_CUSTOMER',
    at: SEARCH,
    by: 'Cliente novo',
    goesOn: 'no',
    no: ['Cancelar', SEARCH],
    yes: ['Confirmar'],
  },
  {
    asks: REVIEW,
    at: SEARCH,
    by: [findJoana, 'Confirmar'],
    no: ['Cancelar', SEARCH],
    yes: ['Confirmar'],
  },
  {
    asks: 'WAITING_SALE_SURCHARGE',
    needsFreeCounter: true,
    by: [...newOrder, 'Taxa de entrega'],
    no: ['Cancelar'],
    yes: [['5', 'Confirmar']],
  },
  {
    asks: 'WAITING_SALE_NOTE',
    needsFreeCounter: true,
    by: [...newOrder, 'Observação no pedido'],
    no: ['Cancelar'],
    yes: ['Confirmar'],
  },
  {
    asks: 'VIEWING_CUSTOMER_PURCHASES',
    needsFreeCounter: true,
    by: [...newOrder, 'Últimas compras'],
    no: ['Voltar'],
    yes: ['Repetir compra'],
  },
  {
    asks: 'CONFIRMING_PREVIOUS_SALE_CANCELATION',
    needsFreeCounter: true,
    by: [...newOrder, 'Excluír pedido'],
    no: ['Voltar'],
    yes: ['Confirmar'],
  },
  {
    asks: 'CONFIRMING_PRESALE_DELETION',
    at: ORDERS,
    by: [touchOrder, 'Excluír pedido'],
    no: ['Voltar', ORDERS],
    yes: ['Confirmar', ORDERS],
  },
]
const cancelOrder = async () => {
  // The button has another label when the counter holds an order. The screen is read when the step
  // runs, since the same entry serves both cases.
  const isOrder = /cancelar pedido/i.test(await getTerminal().text())
  await fingers.touch(isOrder ? 'Cancelar pedido' : 'Cancelar venda atual')
}
/** On the way. */
const OTHERS: Question[] = [
  { asks: 'CONFIRMING_CURRENT_SALE_CANCELATION', by: [cancelOrder], no: ['Voltar'], yes: ['Confirmar'] },
]

/**
 * The order of the entries matters: the beer stays in the sale once it is in, so the questions
 * that must do without it come first.
 */
const CUSTOMER: Question[] = [
  {
    asks: 'WAITING_PROMOTION_MISSING',
    startsSale: true,
    by: [scan(COLA), 'Finalizar'],
    no: ['Não', CLUB],
    yes: ['Sim'],
  },
  {
    asks: CLUB,
    startsSale: true,
    by: 'Finalizar',
    goesOn: 'no',
    no: [[leaveClub], PAYMENT],
    yes: [[cpf], ON_DOCUMENT],
  },
  { asks: ON_DOCUMENT, at: CLUB, by: [cpf], no: ['Não', SUMMARY], yes: ['Sim', SUMMARY] },
  {
    asks: 'CHOOSING_EXCHANGE_VOUCHER_REMAINDER',
    at: PAYMENT,
    by: ['Vale-troca', '7', '7', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: ['Manter a sobra no vale-troca'],
  },
  // From here on there is beer in the sale.
  {
    asks: 'WAITING_CUSTOMER_CPFCNPJ',
    startsSale: true,
    by: [beer, 'Finalizar'],
    no: ['Cancelar', 'NOTICE'],
    yes: [[cpf], CLUB],
  },
  {
    asks: 'Cliente não cadastrado',
    startsSale: true,
    by: [beer, 'Finalizar', scan(STRANGER)],
    no: ['Voltar'],
    yes: ['Informar outro CPF', 'WAITING_CUSTOMER_CPFCNPJ'],
  },
]
/**
 * Here both answers to CREATING_CUSTOMER cancel the form, and both answers to SUMMARY go on to
 * PAYMENT.
 */
const ON_THE_WAY: Question[] = [
  { asks: REVIEW, no: ['Cancelar'], yes: ['Confirmar'] },
  { asks: 'CREATING_CUSTOMER', no: ['Cancelar'], yes: ['Cancelar'] },
  { asks: SUMMARY, no: ['Ok', PAYMENT], yes: ['Ok', PAYMENT] },
]

// This group has to run first, because the hook of the next one turns delivery off on the same
// counter.
describe('delivery orders', () => tryEach(DELIVERY, OTHERS))

describe('who buys', () => {
  // The settings change in a hook, so they take effect after the delivery questions and not while
  // the tests are being collected. The last argument gives the hook 60 seconds in place of the
  // shorter default.
  beforeAll(
    () =>
      changeSettings(getTerminal(), {
        delivery: { active: false },
        general: { promotionMissingAlertQuantity: 5, requireRegisteredCustomerOnAlcoholic: true },
        fiscal: { nfeForCpfMode: 'disabled' },
        crescevendas: { active: true, ...DEMO_CRESCEVENDAS },
      }),
    60_000,
  )
  tryEach(CUSTOMER, ON_THE_WAY)
})
