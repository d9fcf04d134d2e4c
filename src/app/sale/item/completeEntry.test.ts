// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { readScaleWeight } from '@/device/scale/readScaleWeight'
import { increaseProductQuantity } from '@/sale/engine/line/changeQuantity'
import { setSaleSeller, skipSeller } from '@/sale/engine/seller'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SettingsPatch } from '@/type/HelperSettings'
import { addProduct } from './addProduct'
import { addProductsInSequence } from './addProductsInSequence'
import { confirmProduct } from './confirmProduct'
import { confirmProductNote } from './confirmProductNote'
import { confirmProductPrice } from './confirmProductPrice'
import { confirmProductQuantity } from './confirmProductQuantity'
import { confirmProductWeight } from './confirmProductWeight'
import { CATALOGUE, openCounter, putProducts } from './counterFixture'
import { resetProduct } from './resetProduct'
import { checkLabelWeight, readProductWeightFromScale } from './scaleReadings'
import { searchProductByCode } from './searchProductByCode'
import { selectProduct } from './selectProduct'

// These tests follow a product from its code or a direct entry to its line in the sale, with the
// scale mocked and a fresh counter per test. Entering a product moves `saleStatus` to whatever is
// still missing; a test then puts the answer into the state and dispatches the matching confirm
// step, which goes on to the next question or adds the line. Refusals are read from
// `interactiveError`, and lines and totals from the sale. Several tests interrupt an entry halfway
// to check that nothing of it leaks into the next product or sale.
vi.mock('@/device/scale/readScaleWeight')
beforeEach(() => {
  // A scale that gives no weight is the starting point; a test that needs a reading sets its own.
  vi.mocked(readScaleWeight).mockResolvedValue(null)
})

/**
 * The defaults stand before the spread, so catalogue values win over them. An id that is not in
 * the catalogue yields the first catalogue product, not an error, so a misspelt id tests the wrong
 * goods.
 */
const productOf = (idproduct: string) => {
  const { codes: _codes, ...product } = CATALOGUE.find(each => each.idproduct === idproduct) ??
    CATALOGUE[0] ?? { idproduct, name: '' }
  return { active: 1, price: 0, unit: 'UN', ...product }
}

// The questions come in a fixed order: quantity, complements, note. Each answer has to survive the
// next confirmation. The price is per unit, 10 + 2 × 2 = 14, and is not multiplied by the quantity
// of 3.
test('everything that is asked for a product comes together on its line', async () => {
  const { dispatch, sale } = await openCounter({
    settings: { general: { alwaysAskQuantity: true, askForProductNote: true } },
  })
  await putProducts([
    { idproduct: 'acai', name: 'AÇAÍ', price: 10, complementgroups: '[{"name":"Extras"}]', codes: [['plu', '9']] },
  ])
  await dispatch(searchProductByCode('9'))
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_QUANTITY')
  dispatch(updateSaleReducer({ productQuantity: '3' }))
  await dispatch(confirmProductQuantity())
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_COMPLEMENTS')
  const productComplements = { Extras: { Banana: { price: 2, quantity: 2 } } }
  dispatch(updateSaleReducer({ productComplements }))
  await dispatch(confirmProduct())
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_NOTE')
  await dispatch(confirmProductNote('sem açúcar'))
  expect(sale().productList).toMatchObject([
    { quantity: 3, price: 14, note: 'sem açúcar', complements: productComplements },
  ])
})

test('a service is refused where none may be sold', async () => {
  const { dispatch, sale } = await openCounter()
  await putProducts([{ idproduct: 'barra', name: 'AJUSTE DE BARRA', item_kind: 'service', codes: [['plu', '9']] }])
  await dispatch(searchProductByCode('9'))
  expect(sale()).toMatchObject({
    saleStatus: 'STATUS_WAITING_PRODUCT',
    interactiveError: 'A venda de serviços não está liberada neste caixa.',
  })
})

test('a note given to a line does not reach the next product', async () => {
  const { dispatch, sale } = await openCounter()
  await dispatch(searchProductByCode('101'))
  // The line is selected first, so that the note goes to it and not to a product being entered. A
  // note left behind in `productNote` would be copied onto the next line.
  dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_PRODUCT_NOTE_SELECTION', selectedProductListIndex: 0 }))
  dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_PRODUCT_NOTE', productNote: 'gelada' }))
  await dispatch(confirmProductNote())
  await dispatch(searchProductByCode('103'))
  expect(sale().productList.map(line => line.note)).toEqual(['gelada', null])
})

// An absent or zero weight asks for one, while a weight that is too small or too large is called
// invalid. In each case the status stays on the weight question, so the operator can type again.
test.each([
  ['', 'Informe o peso do produto'],
  ['0', 'Informe o peso do produto'],
  ['0,0005', 'Peso inválido para o produto'],
  ['1000000', 'Peso inválido para o produto'],
])('the typed weight "%s" is refused', async (productQuantity, interactiveError) => {
  const { dispatch, sale } = await openCounter()
  await dispatch(searchProductByCode('45'))
  dispatch(updateSaleReducer({ productQuantity }))
  await dispatch(confirmProductWeight())
  expect(sale()).toMatchObject({ interactiveError, saleStatus: 'STATUS_WAITING_PRODUCT_WEIGHT', productList: [] })
})

test('Enter without a weight sells none, even after a key that left a quantity of 1', async () => {
  const { dispatch, sale } = await openCounter()
  // Asking for a weight resets the quantity to null. Without that reset, this 1 would pass for a
  // weight and sell a whole kilogram at 39.90.
  dispatch(updateSaleReducer({ productQuantity: 1 }))
  await dispatch(searchProductByCode('45'))
  await dispatch(confirmProductWeight())
  expect(sale()).toMatchObject({ interactiveError: 'Informe o peso do produto', productList: [] })
})

test('a weight that comes too late weighs nothing', async () => {
  const { dispatch, sale, lines } = await openCounter()
  await dispatch(searchProductByCode('45'))
  dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_FOR_BALANCE_READING' }))
  // The promise hands its resolver out through `settle`, so the test decides when the first
  // reading arrives.
  let settle = (_weight: number) => {}
  vi.mocked(readScaleWeight).mockReturnValueOnce(
    new Promise(resolve => {
      settle = resolve
    }),
  )
  // The reading is not awaited here: it stays pending until `settle` is called, and awaiting it
  // would hang the test.
  const reading = dispatch(readProductWeightFromScale())
  dispatch(resetProduct())
  await dispatch(searchProductByCode('45'))
  dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_FOR_BALANCE_READING' }))
  vi.mocked(readScaleWeight).mockResolvedValue(1.25)
  const nextReading = dispatch(readProductWeightFromScale())
  // The old reading arrives after its entry was reset, while the same product is waiting for a
  // weight again. Product and status look alike for both readings, so neither is enough to tell
  // the stale one; 9.999 must not reach the line.
  settle(9.999)
  await Promise.all([reading, nextReading])
  expect(lines()).toEqual(['1.25 x 39.9 QUEIJO PRATO'])
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT')
})

// A gap of 30 g on 500 g is 6 % and passes, while 60 g is 12 % and fails. The 15 g on 100 g are 15
// % and still pass, so a percentage alone does not decide: small weights have a minimum allowance
// in grams. The last two rows repeat the passing pairs with both tolerance settings emptied.
test.each([
  { labelWeight: 0.5, read: 0.47, passes: true },
  { labelWeight: 0.5, read: 0.44, passes: false },
  { labelWeight: 0.1, read: 0.085, passes: true },
  { labelWeight: 0.5, read: 0.47, passes: true, tolerance: '' },
  { labelWeight: 0.1, read: 0.085, passes: true, tolerance: '' },
])('a label of $labelWeight kg weighed at $read kg, tolerance "$tolerance"', async entry => {
  const { labelWeight, read, passes, tolerance } = entry
  const emptied = { labelWeightTolerance: tolerance, labelWeightToleranceMinGrams: tolerance }
  // The operator may not release a weight difference, so a failed check opens the permission
  // request instead of passing.
  const { dispatch, sale, permission } = await openCounter({
    operator: { can_release_security_balance: 0 },
    settings: tolerance === undefined ? {} : { balance: emptied },
  })
  dispatch(
    updateSaleReducer({
      product: productOf('queijo'),
      productPrice: 39.9,
      productQuantity: labelWeight,
      productQuantityInformed: true,
      labelWeight,
      saleStatus: 'STATUS_WAITING_LABEL_WEIGHT_CHECK',
    }),
  )
  vi.mocked(readScaleWeight).mockResolvedValue(read)
  await dispatch(checkLabelWeight())
  expect(sale().productList).toHaveLength(passes ? 1 : 0)
  if (passes) return
  expect(permission().extraText).toBe('Peso não confere. Etiqueta: 0,500 kg. Balança: 0,440 kg.')
  // After the supervisor's approval the line takes the label's 0.5, not the 0.44 that was read,
  // and the release is recorded on the sale.
  await permission().success({ iduser: 'sup', name: 'Sup' }, { scanned: false })
  expect(sale()).toMatchObject({ productList: [{ quantity: 0.5 }], labelWeightReleaseActionIds: [expect.any(String)] })
})

test('equal goods share a line, goods prepared in another way do not', async () => {
  const { dispatch, sale, lines } = await openCounter({
    settings: { general: { accumulateProductQuantity: true, moveAccumulatedProductToEnd: true } },
  })
  const burger = { product: productOf('hamburguer') }
  await dispatch(addProduct({ ...burger, note: 'com bacon' }))
  await dispatch(addProduct({ ...burger, note: 'com queijo' }))
  await dispatch(addProduct({ ...burger, complements: { Ponto: { Bem: { price: 0, quantity: 1 } } } }))
  await dispatch(addProduct({ ...burger, price: 11 }))
  // This entry matches the first line in product, price and note, so that line becomes 2 and moves
  // to the end, shifting the other three up. The total is 12 + 12 + 11 + 2 × 12 = 59.
  await dispatch(addProduct({ ...burger, note: 'com bacon' }))
  expect(lines()).toEqual(['1 x 12 HAMBURGUER', '1 x 12 HAMBURGUER', '1 x 11 HAMBURGUER', '2 x 12 HAMBURGUER'])
  expect(sale()).toMatchObject({ selectedProductListIndex: 3, alteredProductIndexList: [3, 0, 1, 2], totalFinal: 59 })

  const label = {
    product: productOf('queijo'),
    quantity: 0.5,
    entryMethod: 'scale_label',
    code: '2000045005006',
  } as const
  // Both labels show the same product and weight but different codes, so each keeps its own line:
  // four burgers and two labels make six.
  await dispatch(addProduct(label))
  await dispatch(addProduct({ ...label, code: '2000045005105' }))
  expect(lines()).toHaveLength(6)
})

test('a marketplace order keeps its lines as they were sold', async () => {
  const { dispatch, sale } = await openCounter({
    settings: {
      general: { accumulateProductQuantity: true, activeSellerControl: true, askUserSellerOnStartSale: true },
    },
  })
  dispatch(updateSaleReducer({ food99Order: { idfood99order: '1' } }))
  // The entry invites changes that an ordinary sale could make: two equal halves to merge, a
  // wholesale price of 1 and a seller to ask for. The order must still keep two lines of 0.5 at 4
  // and go straight back to waiting for a product.
  const entry = {
    product: { ...productOf('lata'), wholesale_price: 1, wholesale_quantity: 1 },
    quantity: 0.5,
    price: 4,
    code: '7891000000106',
  }
  await dispatch(addProductsInSequence([entry, entry]))
  expect(sale()).toMatchObject({
    saleStatus: 'STATUS_WAITING_PRODUCT',
    productList: [
      { quantity: 0.5, price: 4 },
      { quantity: 0.5, price: 4 },
    ],
  })
})

// The quantity 0.0001 is above zero and still refused as nothing. The value limit looks at the
// whole line: 1000 × 4.50 = 4500 against 1000.
test.each<{ name: string; entry: object; settings?: SettingsPatch; message: string }>([
  { name: 'nothing', entry: { quantity: 0.0001 }, message: 'A quantidade do produto deve ser maior que zero.' },
  { name: 'too many', entry: { quantity: 1_000_000 }, message: 'Quantidade inválida para o produto' },
  {
    name: 'more than the terminal takes',
    entry: { quantity: 51 },
    settings: { general: { maxItemQuantity: 50 } },
    message:
      'Quantidade do item (51) acima do limite do caixa (50). Confira a quantidade/peso e lance o item novamente',
  },
  {
    name: 'a line worth too much',
    entry: { quantity: 1000 },
    settings: { general: { maxItemTotal: 1000 } },
    message:
      'Valor do item (R$ 4.500) acima do limite do caixa (R$ 1.000). Confira a quantidade/peso e lance o item novamente',
  },
])('an entry of $name is refused, and ends a sequence', async ({ entry, settings, message }) => {
  const { dispatch, sale } = await openCounter({ settings })
  const product = productOf('lata')
  let isDone = false
  // The bad entry stands in the middle. The first product stays in the sale, the third is not
  // tried, so there are two outcomes, and the callback for a finished sequence does not run.
  const outcomes = await dispatch(
    addProductsInSequence([{ product }, { product, ...entry }, { product }], () => {
      isDone = true
    }),
  )
  expect(outcomes).toMatchObject([{ added: true }, { added: false, message }])
  expect(isDone).toBe(false)
  expect(sale()).toMatchObject({ interactiveError: message, productList: [{ quantity: 1 }] })
})

test('a combo is sold by its children, and asks once after all of them', async () => {
  const { dispatch, sale, lines } = await openCounter({
    settings: {
      general: { activeSellerControl: true, askUserSellerOnStartSale: true, askCustomerNameOnStartSale: true },
    },
  })
  // Both start-of-sale questions wait until the last child is in. Asked after the first child,
  // they would interrupt the combo. They then come one after the other, seller before customer
  // name.
  await dispatch(searchProductByCode('106'))
  expect(lines()).toEqual(['1 x 10.91 HAMBURGUER', '1 x 9.09 SUCO'])
  expect(sale()).toMatchObject({
    totalFinal: 20,
    totalDiscount: 0,
    saleStatus: 'STATUS_WAITING_USER_SELLER',
    comboCurrentItem: null,
  })
  expect(new Set(sale().productList.map(line => line.comboInstanceUuid)).size).toBe(1)

  await dispatch(setSaleSeller({ iduser: 'caio', name: 'Caio' }))
  expect(sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_CUSTOMER_NAME', userSeller: { iduser: 'caio' } })
})

test('Esc while a child of a combo is being completed takes the whole combo out', async () => {
  const { dispatch, sale, lines } = await openCounter()
  // The first child goes in at once, while this one now asks for a note. That leaves the combo
  // half entered, with its first child already on a line beside the can.
  await putProducts([{ idproduct: 'suco', name: 'SUCO', price: 10, add_note_on_sale: 1 }])
  await dispatch(searchProductByCode('101'))
  await dispatch(searchProductByCode('106'))
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_NOTE')
  expect(lines()).toHaveLength(2)
  // Dropping only the open child would leave the hamburger in the sale at its combo price, so the
  // reset takes out the finished child as well and recalculates the total.
  dispatch(resetProduct())
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA'])
  expect(sale().totalFinal).toBe(4.5)
})

test('without its required seller a sale just begun ends; one that is to be paid stays', async () => {
  const settings = {
    general: { activeSellerControl: true, userSellerIsRequired: true, askUserSellerOnStartSale: true },
  }
  const { dispatch, sale } = await openCounter({ settings })
  await dispatch(searchProductByCode('101'))
  expect(sale().saleStatus).toBe('STATUS_WAITING_USER_SELLER')
  await dispatch(skipSeller())
  expect(sale().productList).toEqual([])

  const line = { product: productOf('arroz') }
  // A seller is set so that the line can go in without the question. The next dispatch clears the
  // seller and raises the question by hand, as it would come up later in a sale. Skipping then
  // keeps the line, and `userSellerAsked` is false.
  dispatch(updateSaleReducer({ userSeller: { iduser: 'x', name: 'X' } }))
  await dispatch(addProduct(line))
  dispatch(updateSaleReducer({ userSeller: null, saleStatus: 'STATUS_WAITING_USER_SELLER' }))
  await dispatch(skipSeller())
  expect(sale()).toMatchObject({
    saleStatus: 'STATUS_WAITING_PRODUCT',
    userSellerAsked: false,
    productList: [{ price: 10 }],
  })
})

test('an entry that outlives its sale does not reach the next one', async () => {
  const { dispatch, sale } = await openCounter()
  // The entry is deliberately not awaited, so the reset happens while it is still running. When it
  // finishes, it must notice that its sale is gone and write neither a product nor a line.
  const entering = dispatch(searchProductByCode('101'))
  await dispatch(resetSaleState())
  await entering
  expect(sale()).toMatchObject({ productList: [], product: null, saleStatus: 'STATUS_WAITING_PRODUCT' })
})

test('a self-checkout sells nothing that needs a price or a scale', async () => {
  const { dispatch, sale, lines } = await openCounter({
    settings: { general: { saleModel: 'SALEMODEL_SELFCHECKOUT' } },
  })
  await dispatch(searchProductByCode('47891000000401'))
  expect(sale().interactiveError).toBe('Produto indisponível para venda')
  // The product is picked, not scanned, and `productOf` has taken its codes off. The EAN on the
  // line therefore comes from the stored codes, and the entry method is manual.
  await dispatch(selectProduct(productOf('lata')))
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA'])
  expect(sale().productList[0]).toMatchObject({ product_code: '7891000000106', entry_method: 'manual' })
})

test('a guest types the weight where weighed goods are sold and no scale is connected', async () => {
  const { dispatch, sale, lines } = await openCounter({
    settings: { general: { saleModel: 'SALEMODEL_SELFCHECKOUT', enableBalanceProductOnSelfCheckout: true } },
  })
  // With the setting on, weighed goods are not refused. As no scale is connected, the status goes
  // to typing the weight instead of waiting for a reading.
  await dispatch(selectProduct(productOf('queijo')))
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_WEIGHT')
  dispatch(updateSaleReducer({ productQuantity: 0.5 }))
  await dispatch(confirmProductWeight())
  expect(lines()).toEqual(['0.5 x 39.9 QUEIJO PRATO'])
})

test('what the sale already holds counts against the stock, however it came in', async () => {
  const { portal, dispatch, sale, lines } = await openCounter({
    settings: { stock: { active: true, preventOutOfStockSale: true }, general: { accumulateProductQuantity: true } },
  })
  // The portal answers 3 every time, however much is already in the sale, so the check itself has
  // to count the units on the lines.
  await portal.script({ path: '/product/stock', times: Number.POSITIVE_INFINITY, body: { quantity: 3 } })
  const refusal = 'Produto sem estoque suficiente para a venda.'
  await dispatch(searchProductByCode('101'))
  await dispatch(searchProductByCode('101'))
  await dispatch(increaseProductQuantity(0))
  expect([lines(), sale().interactiveError]).toEqual([['3 x 4.5 REFRIGERANTE LATA'], ''])
  // Three units are in, by two scans and one increase, so a fourth must be refused both ways. The
  // error is cleared before each attempt; otherwise the second could pass on the message left by
  // the first.
  for (const more of [searchProductByCode('101'), increaseProductQuantity(0)]) {
    await dispatch(updateSaleReducer({ interactiveError: '' }))
    await dispatch(more)
    expect([lines(), sale().interactiveError]).toEqual([['3 x 4.5 REFRIGERANTE LATA'], refusal])
  }
})

// The product costs 10 and the limit is 10 %, so 9 is the lowest price allowed and 8.99 is
// refused. The prices 5 and 4 in the first three rows break that limit too, yet give their own
// messages, which shows that promotion, discount and combo are checked before it.
test.each([
  {
    name: 'a promotion',
    line: { total_promotion: 1 },
    price: 5,
    message: 'Este item está em promoção e o preço não pode ser alterado.',
  },
  {
    name: 'a discount above the new price',
    line: { total_discount: 5 },
    price: 4,
    message: 'Este item tem 5,00 de desconto. Cancele o desconto antes de baixar o preço.',
  },
  {
    name: 'a combo',
    line: { comboInstanceUuid: 'c' },
    price: 5,
    message: 'Este item faz parte de um combo e não pode ser editado individualmente.',
  },
  {
    name: 'a price below the limit',
    line: {},
    price: 8.99,
    message: 'Redução de preço maior que o desconto máximo permitido para este item.',
  },
  { name: 'a price within the limit', line: {}, price: 9, message: '' },
])('editing the price of a line: $name', async ({ line, price, message }) => {
  const { dispatch, sale } = await openCounter({ settings: { store: { maxDiscountPercent: 10 } } })
  await dispatch(addProduct({ product: productOf('arroz') }))
  const productList = sale().productList.map(each => ({ ...each, ...line }))
  dispatch(updateSaleReducer({ productList, selectedProductListEditingIndex: 0, productPrice: price }))
  await dispatch(confirmProductPrice())
  // Editing ends whether the price was taken or not. A refused price leaves the line at 10.
  expect(sale()).toMatchObject({ interactiveError: message, selectedProductListEditingIndex: null })
  expect(sale().productList[0]?.price).toBe(message ? 10 : 9)
})
