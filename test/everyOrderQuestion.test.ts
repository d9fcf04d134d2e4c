/** What the touch counter asks about comandas, orders, goods that come back, and on the way out. */

import { beforeAll } from 'vitest'
import { openCounter } from './operator/openCounter'
import type { Question } from './operator/Questioner'

const RICE = '7891000000304'
const SODA = '7891000000106'
const WATER = '7896000110015'
const COMANDAS = 'MANAGING_PRESALE'
const ORDERS = 'MANAGING_CUSTOMER_ORDER'
/**
 * A text on the screen, not to be confused with 'deposit', the screen behind it: cancelling the
 * value leads there, and OTHERS knows how to leave it.
 */
const DEPOSIT = 'Valor do sinal'
/**
 * The first touch opens the search for a sale, the second confirms the one found. What follows is
 * the choice of products.
 */
const RETURN = ['Iniciar devolução', 'Confirmar']

const { tryEach, fingers, getTerminal } = openCounter({
  settings: {
    presale: { active: true, activePlaceControl: true, askCustomerName: 'presale' },
    serviceOrder: { active: true, posSale: true },
    customerOrder: { active: true },
    saleReturn: { active: true, enableCashReturn: true },
  },
})

beforeAll(async () => {
  // The two drinks alternate, so no code comes twice in a row, which could be taken for a single
  // scan read twice.
  for (const code of [RICE, SODA, WATER, SODA, WATER]) await getTerminal().scan(code)
  // Five scans must give five lines: a repeated product gets a line of its own. Paying earlier
  // would leave goods out of the sale that the returns draw on.
  await getTerminal().reachLines(5)
  // Printing is not set to ask here, so 'Confirmar' is the last touch and the sale closes by
  // itself.
  for (const text of ['Finalizar', 'Dinheiro', 'Confirmar']) await fingers.touch(text)
  await getTerminal().reachLines(0)
})

/** One that nobody has opened: only a new comanda is asked for its table and its guest. */
const comandas = { last: 40 }
/**
 * The number is raised before it is typed, and only when the step runs. The first call touches '4'
 * and '1' for 41, the next '4' and '2' for 42, so a question that is tried again gets a new
 * comanda too.
 */
const nextComanda = async () => {
  comandas.last += 1
  for (const digit of String(comandas.last)) await fingers.touch(digit)
}
/**
 * This ends at the question for the table. Adding '7' and 'Confirmar' answers it and leads to the
 * guest's name, as the third entry below does.
 */
const openComanda = ['Iniciar ou carregar pedido', nextComanda, 'Confirmar']
/** The drinks stay with the customer until they are scanned. */
const chooseGoods = [...RETURN, 'Arroz', 'Confirmar']

/**
 * The deposit runs through four entries: ORDERS, then 'Sinal 2' and 'Dinheiro' to DEPOSIT, then 5,
 * 0, 0 to its confirmation, and 'Confirmar 2' back to ORDERS. Returns work alike: each entry
 * repeats the touches before it and adds its own.
 */
const QUESTIONS: Question[] = [
  {
    asks: 'WAITING_PRESALE_IDENTIFICATOR',
    needsFreeCounter: true,
    by: 'Iniciar ou carregar pedido',
    no: ['Cancelar'],
    yes: [[nextComanda, 'Confirmar'], 'WAITING_PRESALE_PLACE'],
  },
  {
    asks: 'WAITING_PRESALE_PLACE',
    needsFreeCounter: true,
    by: openComanda,
    no: ['Cancelar'],
    yes: [['7', 'Confirmar'], 'WAITING_CUSTOMER_NAME'],
  },
  {
    asks: 'WAITING_CUSTOMER_NAME',
    needsFreeCounter: true,
    by: [...openComanda, '7', 'Confirmar'],
    no: ['Cancelar'],
    yes: [['a', 'n', 'a', 'Confirmar']],
  },
  {
    asks: COMANDAS,
    needsFreeCounter: true,
    by: 'Gerenciar pedidos',
    goesOn: 'no',
    no: ['Voltar para vendas'],
    yes: ['Carregar comanda selecionada', 'WAITING_PRESALE_PLACE'],
  },
  {
    asks: 'CONFIRMING_PRESALE_DELETION',
    at: COMANDAS,
    by: 'Excluír',
    no: ['Voltar', COMANDAS],
    yes: ['Confirmar', COMANDAS],
  },

  // Orders
  {
    asks: 'WAITING_SERVICE_ORDER_CODE',
    needsFreeCounter: true,
    by: 'Carregar OS',
    no: ['Cancelar'],
    yes: [['5', '0', '1', 'Confirmar']],
  },
  {
    asks: ORDERS,
    needsFreeCounter: true,
    by: 'Encomendas com sinal',
    goesOn: 'no',
    no: ['Cancelar ação'],
    yes: [['Sinal 2', 'Dinheiro'], DEPOSIT],
  },
  {
    asks: DEPOSIT,
    at: ORDERS,
    by: ['Sinal 2', 'Dinheiro'],
    no: ['Cancelar', 'deposit'],
    yes: [['5', '0', '0', 'Confirmar'], 'Confirmação do sinal'],
  },
  {
    asks: 'Confirmação do sinal',
    at: ORDERS,
    by: ['Sinal 2', 'Dinheiro', '5', '0', '0', 'Confirmar'],
    no: ['Voltar 1', 'deposit'],
    yes: ['Confirmar 2', ORDERS],
  },

  // Goods that come back
  {
    asks: 'SEARCHING_DOCUMENT_RETURN',
    needsFreeCounter: true,
    by: 'Iniciar devolução',
    no: ['Voltar'],
    yes: ['Confirmar', 'CONFIRMING_PRODUCTS_FOR_RETURN'],
  },
  {
    asks: 'CONFIRMING_PRODUCTS_FOR_RETURN',
    needsFreeCounter: true,
    by: RETURN,
    goesOn: 'no',
    no: ['Cancelar'],
    yes: [['Arroz', 'Confirmar'], 'CHOOSING_RETURN_TYPE'],
  },
  {
    asks: 'CHOOSING_RETURN_TYPE',
    needsFreeCounter: true,
    by: chooseGoods,
    goesOn: 'no',
    no: ['Cancelar'],
    yes: ['Gerar vale-troca'],
  },
  {
    asks: 'CONFIRMING_FINISH_DOCUMENT',
    needsFreeCounter: true,
    by: [...chooseGoods, 'Gerar vale-troca', 'Finalizar'],
    no: ['Cancelar 1'],
    yes: ['Confirmar 2'],
  },

  {
    asks: 'CONFIRMING_EXIT',
    needsFreeCounter: true,
    by: 'Voltar ao menu',
    no: ['Cancelar'],
    yes: [['Confirmar', 'Iniciar Venda']],
  },
]
const cancelSale = async () => {
  // An open comanda is left by a button with another label than a plain sale, so the text on the
  // screen decides which one to touch.
  const isComanda = /cancelar e voltar/i.test(await getTerminal().text())
  await fingers.touch(isComanda ? 'Cancelar e voltar' : 'Cancelar venda atual')
}
/** On the way. */
const OTHERS: Question[] = [
  { asks: 'deposit', no: ['Cancelar ação'], yes: ['Cancelar ação'] },
  { asks: 'CONFIRMING_CURRENT_SALE_CANCELATION', by: [cancelSale], no: ['Voltar'], yes: ['Confirmar'] },
]

// OTHERS holds what has to be left or answered between the questions, such as a sale that must be
// cancelled to free the counter.
tryEach(QUESTIONS, OTHERS)
