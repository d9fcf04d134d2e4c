/** What guests are asked at the self-checkout, and at the menu on their table. */

import { beforeAll, describe } from 'vitest'
import { changeSettings } from './operator/changeSettings'
import { openCounter } from './operator/openCounter'
import type { Question } from './operator/Questioner'

const PAYMENT = 'WAITING_PAYMENT_METHOD'
const PRINT = 'CONFIRMING_DOCUMENT_PRINT'
const CANCEL_SALE = 'CONFIRMING_CURRENT_SALE_CANCELATION'
const PIN = 'WAITING_COVENANT_PIN'
const NAME = 'WAITING_CUSTOMER_NAME'
/**
 * The tables use these names without the prefix that the terminal's status has: takeRice waits for
 * 'STATUS_SECURITY_BALANCE_GRACE', the same state as TO_BAG.
 */
const TO_BAG = 'SECURITY_BALANCE_GRACE'
const WRONG_WEIGHT = 'SECURITY_BALANCE_MISMATCH'

/**
 * The counter opens as the menu on the table, held to number 40 by fixedPresaleIdentificator. The
 * self-checkout group later changes the model and clears that number. The product record makes the
 * hamburger ask for a note.
 */
const { tryEach, cpf, badge, scan, fingers, getTerminal } = openCounter({
  // Staff opens a cashier here, and none at the self-checkout.
  saleModel: 'SALEMODEL_CATALOG',
  records: { product: [{ reference: 'hamburguer', add_note_on_sale: 1 }] },
  settings: {
    general: { enableBalanceProductOnSelfCheckout: true },
    presale: {
      active: true,
      fixedPresaleIdentificator: '40',
      askCustomerName: 'product',
      generatePreSaleOnFinalizeSale: true,
      askConsumptionTypeOnSelfCheckout: true,
      askPriorityType: true,
    },
    printer: { askBeforePrinting: true },
    covenant: { active: true, enableOnSelfCheckout: true, requirePinOnSelfCheckout: true },
  },
})
/** The kitchen makes it: it is asked where and how soon. */
const SNACK = ['Incluir produto', 'Lanches', 'Coxinha de Frango', 'Finalizar compra']

/**
 * The longer paths build on each other. SNACK leads to the consumption type, 'Para viagem' from
 * there to the priority, and 'Normal' to PAYMENT. In the same way 'Convênio' asks for a CPF, the
 * CPF leads to PIN, and the four digits lead to PRINT.
 */
const SELF_CHECKOUT: Question[] = [
  {
    asks: 'WAITING_PRODUCT_COMPLEMENTS',
    by: ['Incluir produto', 'Lanches', 'Açaí 500 ml'],
    no: ['Cancelar'],
    yes: [['Mais Granola', 'Confirmar']],
  },
  {
    asks: 'WAITING_PRODUCT_WEIGHT',
    by: ['Incluir produto', 'Hortifruti', 'Banana Prata'],
    no: ['Cancelar'],
    yes: [['5', '0', '0', 'Confirmar']],
  },
  { asks: 'Informe seu CPF', by: 'Informar CPF', no: ['Cancelar'], yes: [[cpf]] },
  {
    asks: PAYMENT,
    by: 'Finalizar compra',
    goesOn: 'no',
    no: ['Voltar ao carrinho'],
    yes: ['Débito', PRINT],
  },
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
  { asks: PRINT, at: PAYMENT, by: 'Débito', no: ['Não imprimir'], yes: ['Sim, imprimir'] },
  {
    asks: 'WAITING_CUSTOMER_EMAIL',
    at: PRINT,
    by: 'Enviar por e-mail',
    no: ['Cancelar', PRINT],
    yes: [['a', '@gmail.com', 'Confirmar']],
  },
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
  { asks: CANCEL_SALE, by: 'Cancelar compra', no: ['Voltar'], yes: ['Confirmar'] },
]

/** What must be weighed of the cart, and so many grams more. */
const bag =
  (more = 0) =>
  async () => {
    // The cart is read when the step runs, not when the table is built, so the weight fits
    // whatever lines are in it by then.
    const { productList } = await getTerminal().state('SceneSale')
    // A line without securityweightcheck adds nothing, nor does one whose securityweight is null.
    // Two pieces of a checked product of 500 g add 1000.
    const grams = productList.map(line => (line.securityweightcheck ? line.quantity * (line.securityweight ?? 0) : 0))
    // `more` is the start value of the sum. With 5000 g to be bagged, bag() puts 5000 on the scale
    // and bag(-1000) puts 4000, which is the wrong weight that raises the alarm. An empty cart
    // with bag() gives 0.
    getTerminal().scale.put(grams.reduce((sum, weight) => sum + weight, more))
  }
const emptyBags = async () => getTerminal().scale.put(0)
/**
 * Silence differs from a weight of 0: with no reading at all, the screen has nothing to judge and
 * stays where it is. SECURITY_BALANCE_VERIFYING is held open this way until bag() or emptyBags
 * puts a weight on the scale.
 */
const silenceScale = async () => getTerminal().scale.fallSilent()
/**
 * Bagging must be accepted before the next step. If the bags were emptied earlier, the counter
 * could still be waiting for the rice, and the question would not be the one about removed goods.
 */
const reachCart = () => getTerminal().reachStatus('STATUS_WAITING_PRODUCT')
/** The alarm stands until the badge is looked up: a second touch would fall on the next screen. */
const release = [
  'Liberar',
  badge,
  () => getTerminal().reach('SceneSale', ({ saleStatus }) => !/MISMATCH|REMOVED/.test(saleStatus ?? '')),
]
/** Until it is bagged, the scale says nothing. */
const takeRice = [silenceScale, scan('7891000000304'), () => getTerminal().reachStatus('STATUS_SECURITY_BALANCE_GRACE')]
/** Nobody weighs coffee and cola. */
const unweighed = [scan('7896000110015'), scan('7896000110022')]
const buyUnweighed = async () => {
  // An empty cart expects empty bags, so weight left over from an earlier question has to go. With
  // lines in the cart the scale is left alone, as its weight may belong to them.
  if ((await getTerminal().state('SceneSale')).productList.length === 0) await emptyBags()
  // Reversing changes the shared array itself, so calls take turns: the first scans 7896000110022,
  // the second 7896000110015, and so on. The same code twice in quick succession could pass for
  // one scan read twice.
  unweighed.reverse()
  await unweighed[0]?.()
}

/**
 * Each entry sets the scale up for one state. Less weight than the cart needs leads from TO_BAG to
 * WRONG_WEIGHT. Emptying the bags after reachCart leads to the removed state, which putting the
 * goods back also ends.
 */
const BAGS: Question[] = [
  { asks: TO_BAG, startsSale: true, by: takeRice, no: [[bag(-1000)], WRONG_WEIGHT], yes: [[bag()]] },
  {
    asks: WRONG_WEIGHT,
    at: TO_BAG,
    by: [bag(-1000)],
    no: [['Liberar', 'Cancelar'], WRONG_WEIGHT],
    yes: [release],
  },
  {
    asks: 'SECURITY_BALANCE_REMOVED',
    startsSale: true,
    by: [...takeRice, bag(), reachCart, emptyBags],
    no: [[bag()]],
    yes: [release],
  },
  {
    asks: 'SECURITY_BALANCE_VERIFYING',
    startsSale: true,
    by: [...takeRice, bag(), reachCart, silenceScale, 'Finalizar compra'],
    no: [[emptyBags], WRONG_WEIGHT],
    yes: [[bag()], PAYMENT],
  },
]
/**
 * Both answers to PAYMENT go back to the cart, so a question that only passes through it does not
 * pay for the sale.
 */
const ON_THE_WAY: Question[] = [
  { asks: PAYMENT, no: ['Voltar ao carrinho'], yes: ['Voltar ao carrinho'] },
  { asks: CANCEL_SALE, by: 'Cancelar compra', no: ['Voltar'], yes: ['Confirmar'] },
]

/** The menu on the table has no scanner. */
const TABLE: Question[] = [
  { asks: NAME, no: ['Cancelar'], yes: [['a', 'n', 'a', 'Confirmar']] },
  { asks: 'WAITING_PRODUCT_NOTE', by: 'HAMBURGUER', no: ['Cancelar'], yes: ['Confirmar', NAME] },
  {
    asks: 'WAITING_PRODUCT_COMPLEMENTS',
    by: 'Açaí 500 ml',
    no: ['Cancelar'],
    yes: [['Mais Granola', 'Confirmar'], NAME],
  },
  { asks: 'LISTING_PRESALE_PRODUCTS', by: 'Meu pedido', no: ['Voltar ao cardápio'], yes: ['Continuar pedindo'] },
]

describe('menu on the table', () => {
  // The third argument puts a product into the sale. Here it is a touch on the menu, in place of a
  // scan.
  tryEach(TABLE, [], () => fingers.touch('Água com Gás 500 ml'))
})

describe('self-checkout', () => {
  // It runs after the table group, which needs the catalog model and the fixed number that are
  // replaced here.
  beforeAll(async () => {
    const presale = { fixedPresaleIdentificator: null }
    await changeSettings(getTerminal(), { general: { saleModel: 'SALEMODEL_SELFCHECKOUT' }, presale })
  }, 60_000)
  // These questions run before the nested group, whose hook switches the scale under the bags on.
  // Until then no product has to be bagged.
  tryEach(SELF_CHECKOUT)

  describe('scale under the bags', () => {
    beforeAll(async () => {
      // The port is read inside the hook, when the terminal is there to give it. A check every 0.2
      // seconds lets a new weight be noticed soon after it is put.
      const securityBalance = { active: true, port: getTerminal().scale.path, checkIntervalSeconds: 0.2 }
      await changeSettings(getTerminal(), { general: { enableSecurityBalance: true }, securityBalance })
    }, 60_000)
    // buyUnweighed fills the cart with products that need no bagging, so that the filling itself
    // raises no question about weight.
    tryEach(BAGS, ON_THE_WAY, buyUnweighed)
  })
})
