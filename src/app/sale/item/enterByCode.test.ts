// @vitest-environment jsdom
import { createElement } from 'react'
import { createRoot } from 'react-dom/client'
import { ToastContainer } from 'react-toastify'
import { beforeAll, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { confirmProductPrice } from './confirmProductPrice'
import { openCounter, putProducts } from './counterFixture'
import { resetProduct } from './resetProduct'
import { runProductSearch } from './runProductSearch'
import { searchProductByCode } from './searchProductByCode'

/**
 * Toasts are rendered into the body by the container below, so a notice can be found in the text
 * of the page.
 */
const notices = () => document.body.textContent
beforeAll(() => createRoot(document.body).render(createElement(ToastContainer)))

test('a can, two packs of twelve and a code with leading zeros', async () => {
  const { dispatch, sale, lines } = await openCounter()
  await dispatch(searchProductByCode('7891000000106', { entrySource: 'scanner' }))
  dispatch(updateSaleReducer({ productQuantity: '2' }))
  // The pack's code stands for 12 units, so the typed 2 becomes 24. That quantity is used up here,
  // which is why the next code sells 1.
  await dispatch(searchProductByCode('17891000000103'))
  // The fixture stores codes without their leading zeros as normalizedcode, and 000101 has to
  // arrive at the PLU 101.
  await dispatch(searchProductByCode('000101'))
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA', '24 x 4.5 REFRIGERANTE LATA', '1 x 4.5 REFRIGERANTE LATA'])
  // 1 + 24 + 1 = 26 cans at 4.50 make 117.
  expect(sale()).toMatchObject({ totalFinal: 117, saleStatus: 'STATUS_WAITING_PRODUCT', productQuantity: null })
  expect(sale().productList.map(line => line.entry_method)).toEqual(['scanner', 'typed', 'typed'])
  // A short code is stored as the product's EAN.
  expect(sale().productList[2]).toMatchObject({ product_code: '7891000000106', product_plu: '101' })
})

test('an unknown, an inactive and an unreadable code sell nothing; the quantity is for the right one', async () => {
  const { dispatch, sale, lines } = await openCounter()
  // With a product under code 12, the entry '12,5' would sell it if the code were cut at the
  // comma.
  await putProducts([{ idproduct: 'doze', name: 'CODIGO 12', codes: [['plu', '12']] }])
  const cases = [
    ['105', 'Produto inativo no cadastro: BALA ANTIGA (código 105)'],
    ['12,5', 'Produto não encontrado: 12,5'],
    ['ABC', 'Produto não encontrado: ABC'],
    ['<b>1', 'Produto não encontrado: &lt;b&gt;1'],
  ] as const
  // Set once, before the failing codes: none of them may use it up, so the 6 is still there for
  // 0012 at the end.
  dispatch(updateSaleReducer({ productQuantity: '6' }))
  for (const [code, message] of cases) {
    await dispatch(searchProductByCode(code))
    expect(sale()).toMatchObject({ interactiveError: message, saleStatus: 'STATUS_SHOWING_PRODUCT_NOT_FOUND' })
    // Each failed code leaves the sale showing the not-found status, so it is put back to waiting
    // before the next one.
    dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_PRODUCT' }))
  }
  await dispatch(searchProductByCode('0012'))
  expect(lines()).toEqual(['6 x 1 CODIGO 12'])
})

test('who may not pass over an unknown code is asked until somebody who may allows it', async () => {
  const { dispatch, permission } = await openCounter({ operator: { can_proceed_not_found_product: 0 } })
  await dispatch(searchProductByCode('999'))
  expect(permission()).toMatchObject({ visible: true, extraText: 'Produto não encontrado: 999' })
  // Hidden by hand first, so that the visible request expected below can only come from fail()
  // asking again.
  dispatch({ type: 'HELPER_ASKPERMISSION', data: { visible: false } })
  permission().fail()
  expect(permission().visible).toBe(true)
})

test('the setting decides which of two products with the same code is sold', async () => {
  // Both products answer to 777, one as PLU and one as EAN, so only the setting can decide between
  // them.
  const twins = [
    { idproduct: 'a', name: 'POR PLU', codes: [['plu', '777']] },
    { idproduct: 'b', name: 'POR EAN', codes: [['ean13', '777']] },
  ] as Parameters<typeof putProducts>[0]
  for (const [preferEanOverPlu, name] of [
    [false, 'POR PLU'],
    [true, 'POR EAN'],
  ] as const) {
    const { dispatch, lines } = await openCounter({ settings: { general: { preferEanOverPlu } } })
    await putProducts(twins)
    await dispatch(searchProductByCode('777'))
    expect(lines()).toEqual([`1 x 1 ${name}`])
  }
})

test('a scale label sells its weight once; entering it again needs the operator’s word', async () => {
  const { dispatch, sale, lines, dialog } = await openCounter()
  // By the fixture's layout this reads as 2, product 000045, weight 00500 and check digit 6: 500
  // thousandths of a kilo at 39.90 give 19.95.
  const label = '2000045005006'
  await dispatch(searchProductByCode(label, { entrySource: 'scanner' }))
  expect(lines()).toEqual(['0.5 x 39.9 QUEIJO PRATO'])
  expect(sale()).toMatchObject({
    totalFinal: 19.95,
    productList: [{ entry_method: 'scale_label', product_code: label }],
  })

  await dispatch(searchProductByCode(label, { entrySource: 'scanner' }))
  expect(dialog()?.title).toBe('Etiqueta já lançada nesta venda')
  expect(lines()).toHaveLength(1)
  // The option stands for the operator's consent and lets the same label in as a second line.
  await dispatch(searchProductByCode(label, { allowDuplicateLabel: true }))
  expect(lines()).toHaveLength(2)
})

test("of three pieces with the shop's own barcode none is left unpaid", async () => {
  const { dispatch, lines, dialog } = await openCounter()
  // Starts with 2 and has a valid check digit, just as a scale label does, but it is registered as
  // an EAN. Repeated readings are therefore further pieces, and no duplicate question may appear.
  const code = '2000000000602'
  await putProducts([{ idproduct: 'postal', name: 'POSTAL', price: 2, codes: [['ean13', code]] }])
  for (let piece = 1; piece <= 3; piece++) await dispatch(searchProductByCode(code, { entrySource: 'scanner' }))
  expect([lines(), dialog()]).toEqual([['1 x 2 POSTAL', '1 x 2 POSTAL', '1 x 2 POSTAL'], undefined])
})

test('a label of goods that are counted sells units, not thousandths', async () => {
  const { dispatch, lines } = await openCounter()
  await putProducts([{ idproduct: 'bolo', name: 'BOLO', price: 5, codes: [['plu', '46']] }])
  // The quantity digits are 00003. The product has the fixture's default unit UN, so they mean 3
  // pieces and not 0.003.
  await dispatch(searchProductByCode('2000046000031'))
  expect(lines()).toEqual(['3 x 5 BOLO'])
})

test.each([
  { name: 'a bottle is sold whole', product: { unit: 'GF' }, line: '1 x 180 VINHO' },
  { name: 'a unit of weight is enough', product: { unit: 'KG' }, line: '0.001 x 180 VINHO' },
  { name: 'so is the scale', product: { unit: 'LT', weight_balance: 1 }, line: '0.001 x 180 VINHO' },
])('a label with the weight of a gram: $name', async ({ product, line }) => {
  const { dispatch, lines } = await openCounter()
  await putProducts([{ idproduct: 'vinho', name: 'VINHO', price: 180, codes: [['plu', '9001']], ...product }])
  // The quantity digits are 00001. They mean 0.001 when the unit is KG or the product is marked
  // for the scale, and one whole bottle for GF without that mark.
  await dispatch(searchProductByCode('2009001000017', { entrySource: 'scanner' }))
  expect(lines()).toEqual([line])
})

test('a guest types the scale label that his scanner cannot read', async () => {
  const { dispatch, lines } = await openCounter({ settings: { general: { saleModel: 'SALEMODEL_SELFCHECKOUT' } } })
  await dispatch(searchProductByCode('2000045005006', { entrySource: 'typed' }))
  expect(lines()).toEqual(['0.5 x 39.9 QUEIJO PRATO'])
})

test('a label with a wrong check digit is refused', async () => {
  const { dispatch, sale } = await openCounter()
  // The same label as in the weighing test, except that its last digit is 3 where the other digits
  // call for 6.
  await dispatch(searchProductByCode('2000045005003'))
  expect(sale()).toMatchObject({
    productList: [],
    interactiveError:
      'Código de balança inválido (dígito verificador não confere): 2000045005003. Releia ou redigite a etiqueta.',
  })
})

test('a label that is registered as an EAN is that product', async () => {
  const { dispatch, lines } = await openCounter()
  // The catalogue also has the cheese under PLU 45, which this label would otherwise weigh out at
  // 0.5. The registered EAN comes first and sells one piece at the default price of 1.
  await putProducts([{ idproduct: 'x', name: 'PROMOCIONAL', codes: [['ean13', '2000045005006']] }])
  await dispatch(searchProductByCode('2000045005006'))
  expect(lines()).toEqual(['1 x 1 PROMOCIONAL'])
})

test('a scanner that lost digits does not open the scale by itself', async () => {
  const { dispatch, sale, dialog } = await openCounter()
  // 45 is the PLU of a product sold by weight. Flagged as a possibly shortened reading, it must
  // raise a question, and no product may be taken up before the answer.
  await dispatch(searchProductByCode('45', { looksLikeTruncatedScan: true }))
  expect(dialog()).toMatchObject({ title: 'Pesar QUEIJO PRATO?', text: 'Código informado: 45' })
  expect(sale().product).toBeNull()
})

test('the search box takes a quantity times a code, and only with Enter', async () => {
  const { dispatch, sale, lines } = await openCounter()
  // Without the second argument the text is only being typed, so nothing may be sold yet.
  await dispatch(runProductSearch('3 * 7891000000106'))
  expect(lines()).toEqual([])
  await dispatch(runProductSearch('3 * 7891000000106', true))
  // Neither 1.5 cans nor 0 cans can be sold, so both entries leave the list with the single line
  // of 3.
  await dispatch(runProductSearch('1,5*101', true))
  await dispatch(runProductSearch('0*101', true))
  expect(lines()).toEqual(['3 x 4.5 REFRIGERANTE LATA'])
  expect(sale().interactiveError).toBe('Quantidade inválida para o produto')
})

test('entries that come at once stay apart', async () => {
  const { dispatch, sale, lines } = await openCounter()
  // The 2 belongs to the first code alone: the second falls back to 1 and the third brings its own
  // 5. In total 2 x 4.50 + 1 x 10 + 5 x 10 = 69.
  dispatch(updateSaleReducer({ productQuantity: 2 }))
  await Promise.all([
    dispatch(searchProductByCode('101')),
    dispatch(searchProductByCode('103')),
    dispatch(runProductSearch('5*108', true)),
  ])
  expect(lines()).toEqual(['2 x 4.5 REFRIGERANTE LATA', '1 x 10 ARROZ 5KG', '5 x 10 SUCO'])
  expect(sale().totalFinal).toBe(69)
})

test('a product without a fixed price asks for it, and Esc forgets it', async () => {
  const { dispatch, sale, lines } = await openCounter()
  await dispatch(searchProductByCode('104'))
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_PRICE')
  // Gives up the first entry while its price is still open; the second search has to start afresh
  // and sell one line, not two.
  dispatch(resetProduct())
  await dispatch(searchProductByCode('104'))
  // 0 counts as no price, and 999,999.5 is refused because it rounds up to the limit of 1,000,000.
  // The question stays open after both, so a valid price can still follow.
  for (const [price, message] of [
    [0, 'Informe o preço do produto'],
    [999_999.5, 'Preço inválido para o produto'],
  ] as const) {
    dispatch(updateSaleReducer({ productPrice: price }))
    await dispatch(confirmProductPrice())
    expect(sale()).toMatchObject({ interactiveError: message, productList: [] })
  }
  dispatch(updateSaleReducer({ productPrice: 100_000 }))
  await dispatch(confirmProductPrice())
  expect(lines()).toEqual(['1 x 100000 DIVERSOS'])
})

test('a code that the database fails is told, and enters later', async () => {
  const { dispatch, lines } = await openCounter()
  const fail = () => {
    throw new Error('UnknownError')
  }
  // A throwing reading hook makes the database's lookup of codes fail. It is removed before the
  // retry, so the second attempt meets a working table.
  db.productcode.hook('reading', fail)
  await dispatch(runProductSearch('101', true))
  db.productcode.hook('reading').unsubscribe(fail)
  // Polled because the toast reaches the page some time after the search has ended.
  await expect.poll(notices).toContain('Não foi possível lançar a leitura 101')
  // The failed reading must not block the queue: the same code enters normally, and only once.
  await dispatch(runProductSearch('101', true))
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA'])
})

test('a second Enter on a price does not answer the next question', async () => {
  // These settings make the sale ask for a seller next, which gives a surplus confirmation a
  // question it could wrongly answer.
  const { dispatch, sale, lines } = await openCounter({
    settings: { general: { activeSellerControl: true, askUserSellerOnStartSale: true } },
  })
  await dispatch(runProductSearch('104', true))
  dispatch(updateSaleReducer({ productPrice: 7 }))
  // Both confirmations start before either has finished. One line is sold and the seller question
  // is still open, so the second neither repeats the product nor moves the sale on.
  await Promise.all([dispatch(confirmProductPrice()), dispatch(confirmProductPrice())])
  expect(lines()).toEqual(['1 x 7 DIVERSOS'])
  expect(sale().saleStatus).toBe('STATUS_WAITING_USER_SELLER')
})
