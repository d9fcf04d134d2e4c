/*
 * Drives pizzas through a test sale by the same steps as the operator: select the size, confirm
 * the flavours, add complements or a name, and then read the sale's state. The tests share one
 * small catalogue of two sizes and two flavours, priced alike in both sizes. They cover refusals,
 * the second check before the line, the customer name on a comanda, and a change of size followed
 * by a double confirmation.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { confirmCustomerName } from '@/payment/customer/customerName'
import { openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import { confirmProduct } from '@/sale/item/confirmProduct'
import { selectProduct } from '@/sale/item/selectProduct'
import type { ProductRecord } from '@/type/database'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_WAITING_CUSTOMER_NAME } from '@/type/sale'
import { confirmPizzaFlavors } from './confirmPizzaFlavors'
import { changePizzaSize } from './pizzaAssembly'

const complementgroups = '[{"name":"Borda"}]'
/**
 * Only this size has a complement group, so it waits for the crust after the flavours, while the
 * small one goes straight on. Both have price 0, so a line's price can come only from flavours and
 * complements.
 */
const LARGE = { idproduct: 'large', name: 'GRANDE', active: 1, price: 0, complementgroups } as ProductRecord
const SMALL = { idproduct: 'small', name: 'BROTO', active: 1, price: 0 } as ProductRecord
/**
 * The order counts: Calabresa comes first and survives a cut to one flavour, while Queijos is
 * dearer and sets the price under the "highest" rule.
 */
const PRICES = { Calabresa: 42, Queijos: 49.95 }
const selection = Object.keys(PRICES).map(name => ({ idpizzaflavor: name, name, note: '' }))

/**
 * A section passed in replaces the default one whole: `pizza: { enabled: false }` also drops the
 * price rule.
 */
function openPizzeria(settings: TestSaleOptions['settings'] = {}) {
  return openTestSale({
    settings: { sound: { active: false }, pizza: { enabled: true, priceRule: 'highest' }, ...settings },
    records: {
      product: [LARGE, SMALL],
      pizzasize: [
        { idproduct: 'large', maxflavors: 2 },
        { idproduct: 'small', maxflavors: 1 },
      ],
      pizzaflavor: selection.map(flavor => ({ ...flavor, active: 1, displayorder: 0 })),
      pizzaflavorprice: ['large', 'small'].flatMap(idproduct =>
        Object.entries(PRICES).map(([idpizzaflavor, price]) => ({ idproduct, idpizzaflavor, price })),
      ),
    },
  })
}

// The first case has pizza switched off as well, yet expects the self-checkout message, because
// `refusePizza` looks at the sale model before the switch.
test.each([
  {
    settings: { pizza: { enabled: false }, general: { saleModel: 'SALEMODEL_SELFCHECKOUT' } },
    says: 'autoatendimento',
  },
  { settings: { pizza: { enabled: false } }, says: 'não está liberado' },
  { entry: { productQuantity: '1,5' }, says: 'número inteiro' },
  { entry: { productTotalValue: 20 }, says: 'por valor informado' },
])('a pizza is refused: $says', async ({ settings, entry = {}, says }) => {
  const { dispatch, sale, fill } = await openPizzeria(settings as TestSaleOptions['settings'])
  await fill(entry)
  await dispatch(selectProduct(LARGE))
  // `product: null` shows that the refused pizza was dropped and the message written after the
  // reset, which did not wipe it.
  expect(sale()).toMatchObject({ interactiveError: expect.stringContaining(says), product: null, pizzaDraft: null })
})

// The dearer flavour, 49.95, plus the crust at 8 makes 57.95.
test.each([
  { isWithdrawn: false, totalFinal: 57.95, interactiveError: '' },
  { isWithdrawn: true, totalFinal: 0, interactiveError: 'O sabor Queijos não está mais disponível neste tamanho.' },
])('the line is checked again after the crust: $totalFinal', async ({ isWithdrawn, ...expected }) => {
  const { dispatch, sale, fill } = await openPizzeria()
  await dispatch(selectProduct(LARGE))
  await dispatch(confirmPizzaFlavors({ selection, note: '' }))
  // Withdrawn after the flavours were accepted, so only the check in `buildAssembledPizza` can
  // notice it.
  if (isWithdrawn) await db.pizzaflavor.update('Queijos', { active: 0 })
  await fill({ productComplements: { Borda: { Catupiry: { price: 8, quantity: 1 } } } })
  await dispatch(confirmProduct())
  expect(sale()).toMatchObject(expected)
})

test('a pizza on a comanda asks whose it is, whoever ordered the product before', async () => {
  const { dispatch, sale, fill } = await openPizzeria({ presale: { askCustomerName: 'product' } })
  await fill({ selectedPreSale: { idpresale: 'comanda-7' } as PreSale })
  // Two rounds are needed: the second must ask again and not take over João from the first.
  for (const name of ['João', 'Rita']) {
    await dispatch(selectProduct(SMALL))
    // The small size allows one flavour, so the selection is cut to Calabresa.
    await dispatch(confirmPizzaFlavors({ selection: selection.slice(0, 1), note: '' }))
    expect(sale().saleStatus).toBe(STATUS_WAITING_CUSTOMER_NAME)
    await dispatch(confirmCustomerName(name))
  }
  expect(sale().productList).toMatchObject([{ customer_name: 'João' }, { customer_name: 'Rita' }])
})

test('a smaller size keeps the first flavours, and a second "Continuar" sells no second pizza', async () => {
  const { dispatch, sale } = await openPizzeria()
  await dispatch(selectProduct(LARGE))
  // The large size held both flavours; the limit of 1 keeps Calabresa and returns Queijos with the
  // reason.
  const changed = await dispatch(changePizzaSize(SMALL, selection))
  expect(changed.removed).toMatchObject([{ name: 'Queijos', reason: 'acima do limite de 1 sabores' }])
  const confirm = () => dispatch(confirmPizzaFlavors({ selection: changed.selection ?? [], note: '' }))
  // Without complements the first confirmation goes through to the line, and the second must join
  // it: one line at 42, not two.
  await Promise.all([confirm(), confirm()])
  expect(sale().productList).toMatchObject([{ idproduct: 'small', price: 42 }])
})
