/** What a curious store asks a finger at the first product of a sale, and at each one. */

import { openCounter } from './operator/openCounter'

const { tryEach, cpf, scan } = openCounter({
  settings: {
    general: {
      activeSellerControl: true,
      askUserSellerOnStartSale: true,
      userSellerIsRequired: true,
      askCustomerNameOnStartSale: true,
      askCustomerCpfCnpjOnStartSale: true,
      askForProductNote: true,
    },
    pricelist: { active: true, askPriceListEverySale: true },
  },
})

tryEach([
  { asks: 'SELECTING_PRICE_LIST', startsSale: true, no: ['Cancelar'], yes: ['Atacado', 'WAITING_PRODUCT_NOTE'] },
  {
    asks: 'WAITING_USER_SELLER',
    startsSale: true,
    no: ['Cancelar'],
    yes: [['7', 'Confirmar'], 'WAITING_CUSTOMER_NAME'],
  },
  {
    asks: 'WAITING_CUSTOMER_NAME',
    startsSale: true,
    no: ['Cancelar', 'WAITING_CUSTOMER_CPFCNPJ'],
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
])
