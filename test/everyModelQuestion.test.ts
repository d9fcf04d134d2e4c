/** What a finger is asked at the counter with a keyboard, and on the waiter's pad. */

import { beforeAll, describe } from 'vitest'
import { changeSettings } from './operator/changeSettings'
import { openCounter } from './operator/openCounter'
import type { Question } from './operator/Questioner'

/**
 * As `at`, this is where the questions about cash and printing begin; as a second item, it is
 * where a cancelled payment value returns to.
 */
const PAYMENT = 'WAITING_PAYMENT_METHOD'
const PRINT = 'CONFIRMING_DOCUMENT_PRINT'
const CANCEL_SALE = 'CONFIRMING_CURRENT_SALE_CANCELATION'
const NAME = 'WAITING_CUSTOMER_NAME'
const LIST = 'LISTING_PRESALES'
const MENU = 'SHOWING_PRESALE_MENU'

/**
 * One counter serves both models, so these settings cover both tables. askCustomerName 'product'
 * is why the waiter's answers to note, complements and pizza lead to NAME, and the record makes
 * the hamburger ask for its note.
 */
const { tryEach, shelf, cpf, fingers, getTerminal } = openCounter({
  saleModel: 'SALEMODEL_TRADITIONAL',
  records: { product: [{ reference: 'hamburguer', add_note_on_sale: 1 }] },
  settings: {
    presale: { active: true, askCustomerName: 'product' },
    pizza: { enabled: true },
    balance: { active: true },
    printer: { askBeforePrinting: true },
  },
})
/**
 * The selector takes only an enabled button, so a comanda that can't be opened is passed over. It
 * is both answers to LIST, since opening a comanda is the way out of that list.
 */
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

/**
 * NAME has no `by`, as adding a product is enough to raise it. The longest path goes 'Concluir' to
 * LIST, 'Opções de 12' to MENU and 'Editar dados' to the edit form, so a comanda 12 must be in the
 * list. The entry for the balance cancels either way, because no weight is put on the scale.
 */
const WAITER: Question[] = [
  { asks: NAME, no: ['Cancelar'], yes: [['a', 'n', 'a', 'Confirmar']] },
  {
    asks: 'WAITING_PRODUCT_NOTE',
    by: [shelf('Lanches', 'HAMBURGUER')],
    no: ['Cancelar'],
    yes: ['Confirmar', NAME],
  },
  {
    asks: 'WAITING_PRODUCT_COMPLEMENTS',
    by: [shelf('Lanches', 'Açaí 500 ml')],
    no: ['Cancelar'],
    yes: ['Confirmar', NAME],
  },
  {
    asks: 'WAITING_PIZZA_ASSEMBLY',
    by: [shelf('Lanches', 'Pizza Média')],
    no: ['Cancelar'],
    yes: [['Calabresa', 'Continuar'], NAME],
  },
  {
    asks: 'WAITING_FOR_BALANCE_READING',
    by: [shelf('Lanches', 'REFEIÇÃO POR KG')],
    no: ['Cancelar'],
    yes: ['Cancelar'],
  },
  { asks: LIST, by: 'Concluir', no: [[openComanda]], yes: [[openComanda]] },
  { asks: 'LISTING_PRESALE_PRODUCTS', by: 'Ver os produtos', no: ['Voltar aos itens'], yes: ['Concluir', LIST] },
  { asks: MENU, at: LIST, by: 'Opções de 12', no: ['Voltar', LIST], yes: ['Incluir produtos'] },
  { asks: 'SHOWING_PRESALE_EDIT', at: MENU, by: 'Editar dados', no: ['Voltar', LIST], yes: ['Confirmar', LIST] },
  { asks: 'SHOWING_PRESALE_MERGE', at: LIST, by: 'Unir comandas', no: ['Cancelar', LIST], yes: ['Cancelar', LIST] },
  { asks: 'Efetuar fechamento', at: MENU, by: 'Efetuar fechamento', no: ['Não', MENU], yes: ['Sim, fechar', LIST] },
]

/**
 * Each row ties a table to the model whose buttons it names. The labels differ between the two:
 * the counter says 'Cancelar ação' where the pad says 'Cancelar'.
 */
const MODELS = [
  { saleModel: 'SALEMODEL_TRADITIONAL', questions: TRADITIONAL },
  { saleModel: 'SALEMODEL_PRESALECOLLECTOR', questions: WAITER },
]
// $saleModel in the title is filled from the row, so a failure shows which model it came from.
describe.each(MODELS)('$saleModel', ({ saleModel, questions }) => {
  // The hook returns the promise, so the questions wait until the model has changed. Each group
  // sets its own model and does not rely on what the other left behind.
  beforeAll(() => changeSettings(getTerminal(), { general: { saleModel } }), 60_000)
  // No second table is needed: each question that an answer leads to, such as NAME, LIST or PRINT,
  // has an entry in the same table.
  tryEach(questions)
})
