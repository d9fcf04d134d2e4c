/** What the touch counter asks about budgets, what a customer owes, the card machine, and money on its way. */

import { beforeAll } from 'vitest'
import { openCounter } from './operator/openCounter'
import type { Question } from './operator/Questioner'

/**
 * Three entries start `at` this question and several answers lead back to it, though neither table
 * here has an entry that asks it.
 */
const PAYMENT = 'WAITING_PAYMENT_METHOD'
const BILLS = 'CUSTOMER_PAYING_BILL'
/**
 * One spelling serves three roles: OTHERS asks it, the e-mail question starts `at` it, and some
 * answers name it as what comes next.
 */
const PRINT = 'CONFIRMING_DOCUMENT_PRINT'
/**
 * This is a text on the screen, not a status name. `asks` takes both kinds, as 'Valor da fatura'
 * below does too.
 */
const CARD_MENU = 'Selecione a opção desejada'
/**
 * The settings and the table belong together: a question can come up only if its feature is on.
 * Without askBeforePrinting, for instance, nothing would ask PRINT, and the 'Não' in the hook
 * below would have no button to touch.
 */
const { tryEach, cpf, scan, fingers, getTerminal } = openCounter({
  card: true,
  settings: {
    // A number that the stand-in takes for a charge.
    tef: { cardInvoicePaymentFunction: 600, askCardInvoicePaymentValue: true },
    general: { enableLocateLastSale: true, enableRecoverCancelledSale: true },
    budget: { active: true, startOperation: 'sale' },
    finance: { active: true },
    covenant: { active: true },
    presale: { active: true, generatePreSaleOnFinalizeSale: true, activeRemotePrinter: true },
    printer: { askBeforePrinting: true },
    customerOrder: { active: true },
  },
})
/** The sale that the last questions are about. */
beforeAll(async () => {
  // One product is enough: the reload questions need only a finished sale to find.
  await getTerminal().scan('7891000000304')
  // The scan must have become a line before 'Finalizar' is touched, or the touch could meet a sale
  // that is still empty.
  await getTerminal().reachLines(1)
  // The touches are awaited one by one because each button belongs to the screen that the touch
  // before it opened. The last one, 'Não', declines the print question.
  for (const text of ['Finalizar', 'Dinheiro', 'Confirmar', 'Não']) await fingers.touch(text)
  // No lines left means that the sale is closed, so the first question starts from an empty
  // counter.
  await getTerminal().reachLines(0)
})
/**
 * A step to be run later, not a scan at this point. With this product in the sale, 'Finalizar'
 * leads to the promotion summary.
 */
const biscuits = scan('7896000110039')

/**
 * In `no` and `yes` the first item is the answer and the second, if there is one, names the
 * question that follows. An answer of several steps needs its own brackets: [['Cancelar 1',
 * 'Alterar para venda']] is two touches, while ['Cancelar ação', BILLS] is one touch that leads to
 * BILLS.
 */
const QUESTIONS: Question[] = [
  {
    asks: 'CONFIRMING_FINISH_DOCUMENT',
    startsSale: true,
    by: ['Alterar para orçamento', 'Finalizar'],
    no: [['Cancelar 1', 'Alterar para venda']],
    yes: ['Confirmar 2', PRINT],
  },
  {
    asks: 'SEARCHING_BUDGET',
    needsFreeCounter: true,
    by: 'Efetivar orçamento',
    goesOn: 'no',
    no: ['Voltar'],
    yes: ['Confirmar', 'CONFIRMING_BILL_BUDGET'],
  },
  {
    asks: 'CONFIRMING_BILL_BUDGET',
    needsFreeCounter: true,
    by: ['Efetivar orçamento', 'Confirmar'],
    no: ['Cancelar'],
    yes: ['Confirmar'],
  },
  {
    asks: 'WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT',
    needsFreeCounter: true,
    by: 'Recebimento de cliente',
    no: ['Cancelar'],
    yes: [[cpf], BILLS],
  },
  {
    asks: BILLS,
    needsFreeCounter: true,
    by: ['Recebimento de cliente', cpf],
    goesOn: 'no',
    no: ['Voltar para vendas'],
    yes: ['Visualizar extrato', 'VIEWING_CUSTOMER_STATEMENT'],
  },
  {
    asks: 'VIEWING_CUSTOMER_STATEMENT',
    needsFreeCounter: true,
    by: ['Recebimento de cliente', cpf, 'Visualizar extrato'],
    no: ['Cancelar ação', BILLS],
    yes: ['Cancelar ação', BILLS],
  },
  {
    asks: 'SHOWING_PROMOTION_SUMARY',
    startsSale: true,
    by: [biscuits, 'Finalizar'],
    no: ['Ok', PAYMENT],
    yes: ['Ok', PAYMENT],
  },
  {
    asks: 'CANCELLING_PAYMENT',
    at: PAYMENT,
    by: ['Dinheiro', '1', '0', '0', 'Confirmar', 'Cancelar pagamento'],
    no: ['Cancelar ação', PAYMENT],
    yes: ['Confirmar ação', PAYMENT],
  },
  {
    asks: 'WAITING_PAYMENT_CHANGE',
    at: PAYMENT,
    by: ['Dinheiro', '2', '0', '0', '0', '0', 'Confirmar'],
    no: ['Confirmar', PRINT],
    yes: ['Confirmar', PRINT],
  },
  {
    asks: 'WAITING_CUSTOMER_EMAIL',
    at: PRINT,
    by: 'Enviar por e-mail',
    no: ['Cancelar', PRINT],
    yes: [['a', '@gmail.com', 'Confirmar']],
  },
  {
    asks: 'SEARCHING_DOCUMENT_RELOAD',
    needsFreeCounter: true,
    by: 'Localizar última venda',
    goesOn: 'no',
    no: ['Voltar'],
    yes: ['Confirmar', 'VIEWING_DOCUMENT_RELOAD'],
  },
  {
    asks: 'VIEWING_DOCUMENT_RELOAD',
    needsFreeCounter: true,
    by: ['Localizar última venda', 'Confirmar'],
    no: ['Voltar', 'SEARCHING_DOCUMENT_RELOAD'],
    yes: ['Recarregar como nova venda'],
  },
  {
    asks: 'SEARCHING_DOCUMENT_KITCHEN',
    needsFreeCounter: true,
    by: 'Enviar ao preparo',
    no: ['Voltar'],
    yes: ['Confirmar', 'NOTICE'],
  },
  {
    asks: CARD_MENU,
    by: 'Abrir menu TEF',
    no: ['Teste de comunicação', 'NOTICE'],
    yes: ['Reimpressão de comprovante', 'NOTICE'],
  },
  {
    asks: 'Valor da fatura',
    needsFreeCounter: true,
    by: 'Pagar fatura do cartão',
    no: ['Cancelar', 'NOTICE'],
    yes: [['5', '0', '0', 'Confirmar']],
  },
  {
    asks: 'new',
    needsFreeCounter: true,
    by: ['Encomendas com sinal', 'Nova'],
    no: ['Voltar', 'MANAGING_CUSTOMER_ORDER'],
    yes: ['Voltar', 'MANAGING_CUSTOMER_ORDER'],
  },
]
/** Asked on the way. */
const OTHERS: Question[] = [
  { asks: PRINT, at: PAYMENT, by: ['Dinheiro', 'Confirmar'], no: ['Não'], yes: ['Sim, imprimir'] },
  { asks: 'MANAGING_CUSTOMER_ORDER', no: ['Cancelar ação'], yes: ['Cancelar ação'] },
]

// OTHERS covers what comes up between the questions: 'Confirmar 2' on the finish question leads to
// PRINT, which OTHERS can answer either way.
tryEach(QUESTIONS, OTHERS)
