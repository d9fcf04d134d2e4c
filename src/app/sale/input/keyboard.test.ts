// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { putProducts } from '@/sale/item/counterFixture'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getAvailableActionGroups } from './actionGroups'
import { handleSaleKeyPress } from './handleSaleKeyPress'
import { openKeyboard } from './keyboardFixture'

// On a vertical touch screen the sale's summary may hide the search field.
const COUNTERS = [is.SALEMODEL_TRADITIONAL, is.SALEMODEL_CATEGORIZED] as const
test.each(COUNTERS)('a quantity, the multiply key and a code sell that many: %s', async saleModel => {
  const { type, lines, sale } = await openKeyboard({ settings: { general: { saleModel } } })
  // The multiply key moves the 12 from the input line into productQuantity, which leaves the line
  // free for the code 101 alone.
  await type('12*101')
  expect(sale()).toMatchObject({ productQuantity: '12', interactiveHumanIn: '101' })
  await type(['Enter'])
  // Entering a product may go on after the key press has been handled, so the lines are polled and
  // not read once.
  await expect.poll(lines).toEqual(['12 x 4.5 REFRIGERANTE LATA'])

  // Zero is no quantity: the multiply key is passed over without a message, and the 0 stays on the
  // line as the beginning of a code.
  await type('0*')
  expect(sale()).toMatchObject({ productQuantity: null, interactiveHumanIn: '0' })
  // Backspace first takes away the 0 left from above. A million is too much for a quantity, and
  // this time the refusal shows a message and empties the line.
  await type(['Backspace', ...'1000000*'])
  expect(sale()).toMatchObject({ interactiveError: 'Quantidade inválida para o produto', interactiveHumanIn: '' })
})

test('digits build a code with one comma; the first letter searches by name', async () => {
  const { type, sale } = await openKeyboard()
  // The leading comma is dropped, the point is written as a comma, and the last comma is dropped
  // because the code already has one: ",1.5," becomes "1,5".
  await type(',1.5,')
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, interactiveHumanIn: '1,5' })
  // Escape empties the line, so 7 begins a new code. The letter then changes the status and takes
  // the 7 along as the first character of the name.
  await type(['Escape', ...'7a'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_SEARCHING_PRODUCT, interactiveHumanIn: '7a' })
  // Two steps back empty "7a", and the empty line leads from the search by name back to waiting
  // for a code.
  await type(['Backspace', 'Backspace'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, interactiveHumanIn: '' })
})

test('an Enter that overtakes the search sells what the typed name finds', async () => {
  const { type, press, lines, sale } = await openKeyboard()
  await type('l')
  // This waits for the result of "l", so that a wrong product stands at the top of the list when
  // the next keys come.
  await expect.poll(() => sale().searchProductResult[0]?.name).toEqual('COMBO LANCHE')
  // The keys are not awaited one by one: "lat" is confirmed while the list may still be that of
  // "l". If Enter took the first entry as it stands, COMBO LANCHE would be sold.
  for (const key of ['a', 't', 'Enter', 'Enter']) press(key)
  await expect.poll(lines).toEqual(['1 x 4.5 REFRIGERANTE LATA'])
})

test('a name is found as it is written, cedilla and all', async () => {
  const { type, sale } = await openKeyboard()
  await putProducts([{ idproduct: 'acucar', name: 'AÇÚCAR CRISTAL' }])
  // The search passes over case and a missing accent, as "açu" has to find "AÇÚ". The cedilla
  // itself must reach the line, though its key code, 186 in the fixture, is not that of a letter.
  await type('açu')
  await expect.poll(() => sale().searchProductResult.map(({ name }) => name)).toEqual(['AÇÚCAR CRISTAL'])
})

test('a part is found by its number, minus and all', async () => {
  const { type, sale } = await openKeyboard()
  // The name holds nothing like "bk-7", so only the code can lead to this product. It also shows
  // that the minus is kept as text once letters have been typed.
  await putProducts([{ idproduct: 'vela', name: 'VELA DE IGNIÇÃO', codes: [['plu', 'BK-7']] }])
  await type('bk-7')
  await expect.poll(() => sale().searchProductResult.map(({ name }) => name)).toEqual(['VELA DE IGNIÇÃO'])
})

test.each([
  // F4 is taken by the cancellations, so letters go on searching.
  { hotkey: 115, sale: { saleStatus: is.STATUS_SEARCHING_PRODUCT } },
  {
    hotkey: 75,
    sale: {
      interactiveHumanIn: '7',
      interactiveError: 'Tecla sem função. Aperte k para buscar produto pelo nome',
    },
  },
])('where letters do not search, the message names the key that does: $hotkey', async ({ hotkey, sale: expected }) => {
  const { type, sale } = await openKeyboard({
    settings: { general: { disableAutoProductNameSearch: true }, hotkey: { SEARCH_PRODUCT_BY_NAME: hotkey } },
  })
  // The digit is there to show what becomes of the line: where the letter searches, 7 goes along
  // into the name; where it is refused, 7 stays alone beside the message.
  await type('7a')
  expect(sale()).toMatchObject(expected)
})

test('a letter bound to a command acts alone, never inside a scanned code', async () => {
  const { type, press, scan, lines, sale } = await openKeyboard({
    settings: { general: { activeSellerControl: true } },
  })
  // The two codes have the command's letter at either end: as the first character there is nothing
  // before it to tell a code, and as the last one it comes right before Enter.
  await putProducts([
    { idproduct: 'tenis', name: 'TÊNIS', price: 100, codes: ['v12', '41v'].map(code => ['plu', code]) },
  ])
  await scan('41v')
  await expect.poll(lines).toEqual(['1 x 100 TÊNIS'])
  // The quantity is typed by hand and the code is scanned. The v that follows must neither open
  // the choice of seller nor lose the 2 that is waiting for its product.
  await type('2*')
  await scan('v12')
  await expect.poll(lines).toEqual(['1 x 100 TÊNIS', '2 x 100 TÊNIS'])
  await press('v')
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_USER_SELLER)
})

test('Enter only takes note of a message; a digit clears it and is typed', async () => {
  const { type, fill, sale } = await openKeyboard()
  await fill({ interactiveError: 'Algo deu errado', interactiveHumanIn: '101', interactiveHumanOut: '101' })
  // The code 101 is on the line and would be sold by a plain Enter. With a message showing, Enter
  // is used up by clearing it, so the list stays empty.
  await type(['Enter'])
  expect(sale()).toMatchObject({ interactiveError: '', interactiveHumanIn: '101', productList: [] })
  await fill({ interactiveError: 'Algo deu errado' })
  // Unlike Enter, a digit is not used up by the message: 5 is added to the 101 that was kept,
  // which gives 1015.
  await type('5')
  expect(sale()).toMatchObject({ interactiveError: '', interactiveHumanIn: '1015' })
})

test('a typed code cancels the line that is still charged, not the one already cancelled', async () => {
  const { type, fill, sale } = await openKeyboard()
  const line = { idproduct: 'lata', product_code: '101' }
  await fill({ productList: [makeLine({ ...line, cancelled: true }), makeLine(line), makeLine({ product_code: '7' })] })
  await type(['F3', ...'101', 'Enter'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_CONFIRMING_PRODUCT_CANCELATION, selectedProductListIndex: 1 })
  // Choosing the line only asks for confirmation; this second Enter cancels it.
  await type(['Enter'])
  await expect.poll(() => sale().productList.map(({ cancelled }) => cancelled)).toEqual([true, true, false])

  // Now both lines with this code are cancelled, so the same code finds nothing, and the question
  // stays open with its message.
  await type(['F3', ...'101', 'Enter'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_CANCELLING_PRODUCT, interactiveError: 'Produto não encontrado' })
  // Without a code the selected line is meant, and there is none.
  await type(['Backspace', 'Backspace', 'Backspace', 'Enter'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_CANCELLING_PRODUCT, interactiveError: '' })
})

test('a refused code or amount stays until it is taken back', async () => {
  const { type, fill, sale } = await openKeyboard({ settings: { general: { paymentChangeLimit: 100 } } })
  await fill({ productList: [makeLine({ idproduct: 'lata', product_code: '101' })] })
  await type(['F3', ...'102', 'Enter'])
  expect(sale()).toMatchObject({ interactiveError: 'Produto não encontrado', interactiveHumanIn: '102' })
  // Backspace clears the message and takes off the last character in one press: 102 becomes 10,
  // then 101. If it only took note of the message, the line would read 1021 and be refused again.
  await type(['Backspace', '1', 'Enter'])
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_CONFIRMING_PRODUCT_CANCELATION)

  const cash = { idpaymentmethod: 'dinheiro', name: 'DINHEIRO', active: 1 as const, allowchange: 1 as const }
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_VALUE, paymentMethodList: [cash], selectedPaymentMethodIndex: 0 })
  // The first Enter has the amount judged, the second takes note of the refusal.
  await type([...'20000', 'Enter', 'Enter', 'Backspace', '5'])
  // Amounts are typed in cents. 20000 is R$ 200,00 and goes beyond the change limit of 100. The
  // refused digits stay, so Backspace leaves 2000, and 5 makes it 20005, which is R$ 200,05.
  expect(sale().interactiveHumanOut).toBe('Informe o valor R$ 200,05')
})

test.each([
  ['1', is.STATUS_WAITING_PRODUCT_WEIGHT, []],
  ['2', is.STATUS_WAITING_PRODUCT, [{ idproduct: 'queijo', quantity: 2 }]],
])('"%s*" before cheese: one is no weight', async (typed, saleStatus, productList) => {
  const { type, sale } = await openKeyboard()
  // The code 45 is the cheese, which is sold by weight. A quantity of 1 says nothing about the
  // weight, so it is still asked for; 2 is taken as the quantity and the line is sold at once.
  await type([...typed, '*', ...'45', 'Enter'])
  await expect.poll(sale).toMatchObject({ saleStatus, productList })
})

test('an amount that was typed and taken back pays nothing', async () => {
  const { type, fill, sale } = await openKeyboard()
  const cash = { idpaymentmethod: 'dinheiro', name: 'DINHEIRO', active: 1 as const, allowchange: 1 as const }
  await fill({ productList: [makeLine()], paymentMethodList: [cash], selectedPaymentMethodIndex: 0, paymentValue: 10 })
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_VALUE })
  // Once a digit has been typed, the 10 that was offered as paymentValue must not come back: the
  // empty entry stands for 0,00.
  await type(['5', 'Backspace'])
  expect(sale().interactiveHumanOut).toBe('Informe o valor R$ 0,00')
  // Enter on zero neither records a payment nor leaves the question. Falling back on the offered
  // 10 here would pay the whole sale.
  await type(['Enter'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_VALUE, paymentList: [] })
  // 700 is R$ 7,00, and 3 of the 10 remain to be paid.
  await type([...'700', 'Enter'])
  await expect.poll(() => sale().totalRemaining).toBe(3)
})

test('the arrows walk through two columns of payment methods and stop at their ends', async () => {
  const { type, fill, sale } = await openKeyboard()
  const method = (idpaymentmethod: string) => ({ idpaymentmethod, active: 1 as const, name: idpaymentmethod })
  const CASES = [
    [0, 'ArrowRight', 1],
    [0, 'ArrowDown', 2],
    [0, 'ArrowUp', 0],
    [4, 'ArrowRight', 4],
    [4, 'ArrowDown', 4],
    [4, 'ArrowUp', 2],
    [3, 'ArrowDown', 3],
    [3, 'ArrowRight', 3],
    [3, 'ArrowLeft', 2],
  ] as const
  // Five methods make the rows 0 1, 2 3 and 4. Left and right move by one within a row, up and
  // down by two. From 3, right does not run on to 4, and down does not slip to it either, as
  // nothing stands below 3.
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, paymentMethodList: [...'abcde'].map(method) })
  for (const [from, key, to] of CASES) {
    await fill({ selectedPaymentMethodIndex: from })
    await type([key])
    // The start and the key are compared along with the result, so that a failure names the case
    // it belongs to.
    expect([from, key, sale().selectedPaymentMethodIndex]).toEqual([from, key, to])
  }
})

test('a CPF is masked as it grows and ends at fourteen characters', async () => {
  const { type, fill, sale } = await openKeyboard()
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  // Eleven digits make a full CPF. The mask is only in what is shown; the raw line keeps the bare
  // digits.
  await type('52998224725')
  expect(sale().interactiveHumanOut).toBe('529.982.247-25')
  // Eleven and four would make fifteen characters; the last one, the 4, is dropped.
  await type('1234')
  expect(sale().interactiveHumanIn).toBe('52998224725123')
  // With something typed, Escape empties the line and stays in the question.
  await type(['Escape'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ, interactiveHumanIn: '' })
})

test('a discount typed for the sale changes nothing before Enter', async () => {
  const { type, fill, sale } = await openKeyboard()
  await fill({ productList: [makeLine({ total_discount: 2, unit_discount: 2 })] })
  // The payment status comes before the discount, so that there is a status to go back to when the
  // question is left.
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await fill({ saleStatus: is.STATUS_WAITING_SALE_DISCOUNT })
  // The 5,00 is only shown. The line of 10 keeps its discount of 2, so that leaving with Escape
  // finds a total of 8 and has nothing to undo.
  await type('500')
  expect(sale()).toMatchObject({ totalDiscount: 2, interactiveHumanOut: 'Desconto R$ 5,00' })
  await type(['Escape'])
  await expect
    .poll(() => [sale().saleStatus, sale().totalDiscount, sale().totalFinal])
    .toEqual([is.STATUS_WAITING_PAYMENT_METHOD, 2, 8])
})

test('the number that a line holds is read in the other unit', async () => {
  const { type, fill, sale } = await openKeyboard({ settings: { general: { selectProductBySequential: true } } })
  await fill({ productList: [makeLine({ price: 50, total_discount: 5, unit_discount: 5 })] })
  // F5, 1 and Enter choose the line by its place in the list. The key p changes the unit and not
  // the number: R$ 5,00 is read as 5 %, not converted to the 10 % that it is of 50.
  await type(['F5', '1', 'Enter', 'p'])
  expect(sale().interactiveHumanOut).toBe('Desconto % 5,00')
  await type(['Enter'])
  // 5 % of 50 is 2.5, which replaces the former discount of 5.
  await expect.poll(() => sale().totalDiscount).toBe(2.5)
})

test('a discount is typed in per cent, for a line and for the sale', async () => {
  const { type, fill, sale } = await openKeyboard({ settings: { general: { selectProductBySequential: true } } })
  await fill({ productList: [makeLine({ price: 50 })] })
  await type(['F5', '1', 'Enter', 'p'])
  expect(sale().interactiveHumanOut).toBe('Desconto % 0,00')
  await type('100')
  // Twice p goes to the amount and back again, and the digits 100 outlive both changes.
  await type('p')
  await type('p')
  expect(sale().interactiveHumanOut).toBe('Desconto % 1,00')
  // One more digit turns 100 into 1000, which is 10,00 %; of a price of 50 that is 5.
  await type(['0', 'Enter'])
  await expect.poll(() => sale().totalDiscount).toEqual(5)

  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, typeOfValueEntered: 'value' })
  await fill({ saleStatus: is.STATUS_WAITING_SALE_DISCOUNT })
  await type('p')
  expect(sale().interactiveHumanOut).toBe('Desconto % 0,00')
  await type('2000')
  expect(sale().interactiveHumanOut).toBe('Desconto % 20,00')
  await type(['Enter'])
  // 20 % of the price of 50 is 10. It takes the place of the earlier 5: added to it the result
  // would be 15, and reckoned on the reduced 45 it would be 9.
  await expect.poll(() => sale().totalDiscount).toEqual(10)
})

test('the name asked with the first product is typed on the line, and kept as it was written', async () => {
  const { type, scan, lines, sale } = await openKeyboard({
    settings: { general: { askCustomerNameOnStartSale: true, accumulateProductQuantity: true } },
  })
  await scan('101')
  await expect.poll(() => sale().saleStatus).toEqual(is.STATUS_WAITING_CUSTOMER_NAME)
  // Capitals, a cedilla, a space and a digit are all part of the name here; none of them may act
  // as a command or begin a code.
  await type('Ana Graça 2')
  await type(['Enter'])
  await expect.poll(() => [sale().saleStatus, sale().customerName]).toEqual([is.STATUS_WAITING_PRODUCT, 'Ana Graça 2'])
  await scan('101')
  // A quantity of 2 shows that the first scan was not lost to the question about the name: it
  // entered once, and the second scan was added to its line.
  await expect.poll(lines).toEqual(['2 x 4.5 REFRIGERANTE LATA'])
})

test('Enter with nothing typed changes neither the discount nor the surcharge of the sale', async () => {
  const { type, fill, sale } = await openKeyboard()
  // The line comes to 100 - 30 + 5 = 75. Were the empty entry read as zero per cent, Enter would
  // remove the discount of 30 or the surcharge of 5.
  const line = makeLine({ price: 100, total_discount: 30, unit_discount: 30, total_surcharge: 5, unit_surcharge: 5 })
  await fill({ productList: [line], typeOfValueEntered: 'percent' })
  for (const saleStatus of [is.STATUS_WAITING_SALE_DISCOUNT, is.STATUS_WAITING_SALE_SURCHARGE] as const) {
    await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
    await fill({ saleStatus })
    await type(['Enter'])
    await expect.poll(() => [sale().saleStatus, sale().totalFinal]).toEqual([is.STATUS_WAITING_PAYMENT_METHOD, 75])
  }
})

test("the key of a delivery order's fee is taken by no surcharge that the shop does not give on products", async () => {
  const settings = { delivery: { active: true, feeActive: true } }
  const { type, fill, sale, getState } = await openKeyboard({ settings })
  const selectedPreSale = { idpresale: 'order', presaletype: 'delivery' } as SceneSaleState['selectedPreSale']
  await fill({ selectedPreSale, preSaleType: is.PRESALETYPE_DELIVERY })
  for (const productList of [[], [makeLine()]]) {
    // The last discount was one in percent.
    await fill({ productList, saleStatus: is.STATUS_WAITING_PRODUCT, typeOfValueEntered: 'percent' })
    // The groups themselves are not looked at: F6 has to open the same question after the bar's
    // actions have been worked out, with an empty list as well as with a product.
    getAvailableActionGroups(getState())
    await type(['F6'])
    expect(sale().saleStatus).toBe(is.STATUS_WAITING_SALE_SURCHARGE)
  }
  // The entry begins as an amount although the last one was in per cent, so 800 is a fee of R$
  // 8,00.
  await type('800')
  expect(sale().interactiveHumanOut).toBe('Taxa de entrega R$ 8,00')
  await type(['p'])
  expect(sale().interactiveHumanOut).toBe('Taxa de entrega % 8,00')
  // The second p returns to the amount before Enter. The fee of 8 is then added to the line of 10,
  // which gives 18.
  await type(['p', 'Enter'])
  await expect.poll(sale).toMatchObject({ totalDeliveryFee: 8, totalFinal: 18 })
})

test('the service fee is added on the payment screen and leaves the sale there', async () => {
  // 119 is the key code of F8. Ten per cent of 30 is 3, hence the total of 33 below.
  const { type, fill, sale } = await openKeyboard({ settings: { hotkey: { TEN_PERCENT_SURCHARGE: 119 } } })
  await fill({ productList: [makeLine({ price: 30 })], saleStatus: is.STATUS_WAITING_PRODUCT })
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await type(['F8'])
  await expect.poll(() => [sale().totalFinal, sale().saleStatus]).toEqual([33, is.STATUS_WAITING_PAYMENT_METHOD])
})

test('a product scanned over a question for the customer is neither his name nor his CPF', async () => {
  const { type, scan, fill, sale } = await openKeyboard({ settings: { general: { validadeCustomerCpfCnpj: false } } })
  for (const saleStatus of [is.STATUS_WAITING_CUSTOMER_NAME, is.STATUS_WAITING_CUSTOMER_CPFCNPJ] as const) {
    await fill({ saleStatus })
    // The thirteen digits would do as a name, and with the check of the CPF switched off nothing
    // else would refuse them there. Both questions must stay open and empty.
    await scan('7891000000106')
    expect(sale()).toMatchObject({ saleStatus, interactiveHumanIn: '', customerName: null, customerCpfCnpj: null })
    await type(['Escape'])
  }
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  // A scanned code is not refused as such: these eleven digits are a CPF and are taken as the
  // answer, with the mask.
  await scan('52998224725')
  await expect.poll(() => sale().customerCpfCnpj).toEqual('529.982.247-25')
})

test('a key pressed right after the one to finish acts in the payment', async () => {
  const { press, fill, sale } = await openKeyboard()
  await fill({ productList: [makeLine()] })
  // F9 is sent before F1 has been carried out. It must act on the payment screen that F1 opens,
  // which is why that screen is expected as the status behind the CPF question.
  await Promise.all([press('F1'), press('F9')])
  await expect
    .poll(() => [sale().saleStatus, sale().lastSaleStatus])
    .toEqual([is.STATUS_WAITING_CUSTOMER_CPFCNPJ, is.STATUS_WAITING_PAYMENT_METHOD])
})

test('Enter beside the search field of the touch grid takes the words in it for no code', async () => {
  const { press, fill, sale } = await openKeyboard({ settings: { general: { saleModel: is.SALEMODEL_CATEGORIZED } } })
  // The words of the search field are also in the input line. Looking them up as a code would end
  // in a message or an emptied line.
  await fill({ interactiveHumanIn: 'cafe', interactiveHumanOut: 'cafe' })
  await press('Enter')
  expect(sale()).toMatchObject({ interactiveHumanIn: 'cafe', interactiveError: '' })
})

test.each([
  { name: 'goods that come back', kind: { operation: is.OPERATION_SALE_RETURN as is.SaleOperation } },
  { name: 'the order of a marketplace', kind: { ifoodOrder: { idifoodorder: '1' } as SceneSaleState['ifoodOrder'] } },
])('$name would come back as a plain sale: it is not put aside', async ({ kind }) => {
  const { dispatch, fill, sale } = await openKeyboard({ settings: { waitsale: { active: true, activePortal: true } } })
  await fill({ productList: [makeLine()], ...kind })
  // The request comes as from a button, without a key. The refusal has to hold here too, not only
  // in what the bar offers.
  await dispatch(handleSaleKeyPress({ keyAction: 'SAVE_PRESALE' }))
  // The empty object stands for one line of whatever content: the goods are still in the sale, and
  // it has not become a presale.
  expect(sale()).toMatchObject({ productList: [{}], preSaleType: null, ...kind })
})
