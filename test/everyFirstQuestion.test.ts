/** What a curious store asks a finger at the first product of a sale, and at each one. */

import { setTimeout as sleep } from 'node:timers/promises'
import { openCounter } from './operator/openCounter'

const LABEL_CHECK = 'WAITING_LABEL_WEIGHT_CHECK'

const { tryEach, cpf, badge, scan, getTerminal } = openCounter({
  // A supervisor's badge answers for her.
  operator: 'ana',
  settings: {
    general: {
      enableBalanceLabelWeightCheck: true,
      activeSellerControl: true,
      askUserSellerOnStartSale: true,
      userSellerIsRequired: true,
      askCustomerNameOnStartSale: true,
      askCustomerCpfCnpjOnStartSale: true,
      askForProductNote: true,
    },
    pricelist: { active: true, askPriceListEverySale: true },
    balance: { active: true },
  },
})
const weigh = (grams: number) => async () => getTerminal().scale.put(grams)
/** Half a kilo, as its label says. */
const cheese = scan('2000045005006')

tryEach([
  { asks: 'SELECTING_PRICE_LIST', startsSale: true, no: ['Cancelar ação'], yes: ['Atacado', 'WAITING_PRODUCT_NOTE'] },
  {
    asks: 'WAITING_USER_SELLER',
    startsSale: true,
    no: ['Cancelar'],
    yes: [['7', 'Confirmar'], 'WAITING_CUSTOMER_NAME'],
  },
  {
    asks: 'WAITING_CUSTOMER_NAME',
    startsSale: true,
    no: ['Cancelar'],
    yes: [['a', 'n', 'a', 'Confirmar'], 'WAITING_CUSTOMER_CPFCNPJ'],
  },
  { asks: 'WAITING_CUSTOMER_CPFCNPJ', startsSale: true, no: ['Cancelar'], yes: [[cpf]] },
  { asks: 'WAITING_PRODUCT_NOTE', no: ['Cancelar'], yes: ['Confirmar'] },
  {
    asks: 'WAITING_PRODUCT_PRICE',
    by: [scan('104')],
    no: ['Cancelar'],
    yes: [['5', '0', '0', 'Confirmar'], 'WAITING_PRODUCT_NOTE'],
  },
  {
    asks: LABEL_CHECK,
    startsSale: true,
    by: [weigh(0), cheese],
    no: ['Cancelar'],
    yes: [[weigh(500)], 'WAITING_PRODUCT_NOTE'],
  },
  {
    asks: 'PERMISSION',
    at: LABEL_CHECK,
    by: [weigh(800)],
    no: ['Cancelar'],
    yes: [[badge], 'WAITING_PRODUCT_NOTE'],
  },
  {
    asks: 'Etiqueta já lançada nesta venda',
    startsSale: true,
    // A code that comes again at once was read twice.
    by: [weigh(500), cheese, 'Confirmar', () => sleep(700), cheese],
    no: ['Não lançar'],
    yes: ['Lançar mesmo assim', 'WAITING_PRODUCT_NOTE'],
  },
])
