/** What the touch counter asks about the lines of a sale and beside it, up to the payment. */

import { openCounter } from './operator/openCounter'
import type { Question } from './operator/Questioner'

/**
 * Here it is only an outcome: 'Normal' at the priority question lands on it.
 */
const PAYMENT = 'WAITING_PAYMENT_METHOD'
/**
 * Three questions lead here on yes: the confirmed removal of a product, 'Cancelamento', and the
 * confirmed cancellation of the current sale. The settings below require a reason for an item and
 * for a sale alike.
 */
const REASON = 'CHOOSING_CANCELLATION_REASON'

/**
 * `alwaysAskQuantity` and `askForProductNote` put two questions behind a touched product. That is
 * why SNACK goes on with '1' and 'Confirmar' for the quantity, and a second 'Confirmar' for the
 * note, before 'Finalizar'. Switching either off would leave the routes built on SNACK one answer
 * out of step.
 */
const { tryEach, shelf, cpf, fingers, getTerminal } = openCounter({
  settings: {
    general: {
      alwaysAskQuantity: true,
      askForProductNote: true,
      enableDocumentNote: true,
      enableProductSurcharge: true,
      allowAnyTimeCustomerSearch: true,
      requireCancelReasonItem: true,
      requireCancelReasonSale: true,
    },
    presale: { active: true, askPriorityType: true, askConsumptionTypeOnSelfCheckout: true },
    cashier: { active: true },
    covenant: { active: true },
    fidelity: { active: true },
  },
})
/**
 * A step can be a function where touching a label is not enough: the name has to be typed before
 * there is a result to touch. It takes the terminal when it runs, not when the table is built.
 * Both customer rows follow it with 'Confirmar'.
 */
const findJoana = async () => {
  await getTerminal().type('joana')
  await fingers.touch('Joana Alves')
}
/** The kitchen makes it: it is asked where and how soon. */
const SNACK = [shelf('Lanches', 'Coxinha de Frango'), '1', 'Confirmar', 'Confirmar', 'Finalizar']

/**
 * Many rows come in pairs, a selection and then what is done with it, and the second starts `at`
 * the first. Removing a product, for example, runs 'Cancelar produto', 'Confirmar ação',
 * 'Confirmar' and then the reason. The second of a pair may return to the selection on no, as the
 * discount and surcharge values do. In the cashier history both answers lead back to the cashier.
 */
const QUESTIONS: Question[] = [
  // Its lines
  {
    asks: 'WAITING_PRODUCT_QUANTITY',
    by: [shelf('Bebidas', 'Energético 250 ml')],
    no: ['Cancelar'],
    yes: [['2', 'Confirmar'], 'WAITING_PRODUCT_NOTE'],
  },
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
    no: ['Voltar'],
    yes: ['Confirmar', REASON],
  },
  {
    asks: 'Cancelamento',
    by: 'Cancelar',
    no: ['Não'],
    yes: ['Sim, cancelar', REASON],
  },
  {
    asks: 'WAITING_PRODUCT_DISCOUNT_SELECTION',
    goesOn: 'no',
    by: 'Desconto por item',
    no: ['Cancelar ação'],
    yes: ['Confirmar ação', 'WAITING_PRODUCT_DISCOUNT_VALUE'],
  },
  {
    asks: 'WAITING_PRODUCT_DISCOUNT_VALUE',
    at: 'WAITING_PRODUCT_DISCOUNT_SELECTION',
    by: 'Confirmar ação',
    no: ['Cancelar', 'WAITING_PRODUCT_DISCOUNT_SELECTION'],
    yes: [['1', 'Confirmar']],
  },
  {
    asks: 'WAITING_PRODUCT_SURCHARGE_SELECTION',
    goesOn: 'no',
    by: 'Acréscimo por item',
    no: ['Cancelar ação'],
    yes: ['Confirmar ação', 'WAITING_PRODUCT_SURCHARGE_VALUE'],
  },
  {
    asks: 'WAITING_PRODUCT_SURCHARGE_VALUE',
    at: 'WAITING_PRODUCT_SURCHARGE_SELECTION',
    by: 'Confirmar ação',
    no: ['Cancelar', 'WAITING_PRODUCT_SURCHARGE_SELECTION'],
    yes: [['1', 'Confirmar']],
  },
  {
    asks: 'WAITING_PRODUCT_NOTE_SELECTION',
    by: 'Observação no produto',
    no: ['Cancelar ação'],
    yes: ['Confirmar ação', 'WAITING_PRODUCT_NOTE'],
  },

  // Beside the sale
  { asks: 'WAITING_SALE_NOTE', by: 'Observações', no: ['Cancelar'], yes: ['Confirmar'] },
  { asks: 'WAITING_CONSULT_PRICE', by: 'Consultar preço', no: ['Cancelar ação'], yes: [[cpf, 'Cancelar ação']] },
  {
    asks: 'SEARCHING_CUSTOMER',
    goesOn: 'no',
    by: 'Consultar cliente',
    no: ['Voltar'],
    yes: [[findJoana, 'Confirmar'], 'Adicionar cliente à venda'],
  },
  {
    asks: 'Adicionar cliente à venda',
    at: 'SEARCHING_CUSTOMER',
    by: [findJoana, 'Confirmar'],
    no: ['Voltar 1', 'SEARCHING_CUSTOMER'],
    yes: ['Confirmar 2'],
  },
  { asks: 'CREATING_CUSTOMER', by: 'Cadastrar cliente', no: ['Cancelar'], yes: ['Confirmar'] },
  { asks: 'WAITING_FIDELITY_CPFCNPJ', by: 'CPF fidelidade/VIP', no: ['Cancelar'], yes: [[cpf], 'NOTICE'] },
  {
    asks: 'MOVING_CASHIER',
    by: 'Movimentar caixa',
    goesOn: 'no',
    no: ['Voltar'],
    yes: ['Histórico', 'VIEWING_CASHIER_HISTORY'],
  },
  {
    asks: 'VIEWING_CASHIER_HISTORY',
    at: 'MOVING_CASHIER',
    by: 'Histórico',
    no: ['Voltar', 'MOVING_CASHIER'],
    yes: ['Cancelar ação', 'MOVING_CASHIER'],
  },

  // The way to the payment, and the end of a sale
  {
    asks: 'WAITING_CONSUMPTION_TYPE',
    startsSale: true,
    by: SNACK,
    no: ['Voltar'],
    yes: ['Para viagem', 'WAITING_PRIORITY_TYPE'],
  },
  {
    asks: 'WAITING_PRIORITY_TYPE',
    startsSale: true,
    by: [...SNACK, 'Para viagem'],
    no: ['Voltar'],
    yes: ['Normal', PAYMENT],
  },
  {
    asks: 'CONFIRMING_CURRENT_SALE_CANCELATION',
    by: 'Cancelar venda atual',
    no: ['Voltar'],
    yes: ['Confirmar', REASON],
  },
  { asks: REASON, by: ['Cancelar venda atual', 'Confirmar'], no: ['Voltar'], yes: ['Desistência do cliente'] },
]
/** Asked on the way. */
const NOTE: Question = { asks: 'WAITING_PRODUCT_NOTE', no: ['Cancelar'], yes: ['Confirmar'] }

// NOTE goes in separately because it has neither `at` nor `by`, and so no route of its own. It is
// met after the quantity is confirmed and after a product is chosen for a note.
tryEach(QUESTIONS, [NOTE])
