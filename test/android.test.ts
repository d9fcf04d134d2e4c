/** The built page on a pretended Android device: its plugins note what they got, and its system ends the page. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { approveCharge } from '../standins/card/approveCharge'
import { changeSettings } from './operator/changeSettings'
import { openTerminal, type Terminal } from './terminal'

/**
 * This one terminal serves the whole suite, so documents, payments and the count of charges carry
 * over and the tests depend on their order.
 */
const COFFEE = '7896000110015' // 18,90
const RICE = '7891000000304'
const CAN = '7891000000106'
const BANANAS = '123'

let terminal: Terminal
/**
 * Both flags live in the test process and so survive a kill of the terminal. The first makes the
 * card device stay silent, the second tells that it was asked.
 */
let isCustomerSlow = false
let isCardAsked = false

beforeAll(async () => {
  terminal = await openTerminal({
    android: true,
    saleModel: 'SALEMODEL_TRADITIONAL',
    card: 'elgin',
    settings: {
      printer: { connection: 'manufacturer', address: 'sunmi' },
      // Copied from a desktop.
      balance: { active: true },
      fiscal: { printDanfe55: true },
    },
  })
  // Counts answered charges across the tests. The number ends up in the NSU, so the first approved
  // card prints NSU 000000001 and the second 000000002.
  let charges = 0
  terminal.device?.answer('ElginTEF.startTransaction', ({ paymentValue, paymentType }) => {
    isCardAsked = true
    // This promise never settles, like a customer who does not act. It returns before the count
    // goes up, so the unanswered charge uses up no number.
    if (isCustomerSlow) return new Promise(() => {})
    charges += 1
    return approveCharge(
      { value: paymentValue, type: paymentType, installments: 1, model: 'elgin', coupon: null },
      charges,
    )
  })
  terminal.device?.answer('Sunmi.startScanner', () => {
    throw new Error('O leitor não responde.')
  })
}, 180_000)
afterAll(() => terminal?.close())

const listPrintouts = () =>
  terminal.device?.calls.filter(({ name }) => name === 'Sunmi.printEscPos').map(({ data }) => data[0])

/**
 * Without cents nothing is typed, and Enter takes the amount that the field offers, which pays the
 * rest of the sale.
 */
async function chargeCard(cents = ''): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('DÉBITO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.type(cents)
  await terminal.press('Enter')
}

test('a card charged for a part is still in the sale after the system ended the page', async () => {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await chargeCard('500')
  // The payment must be part of the sale before the page is killed, or the restart would have
  // nothing to bring back.
  await terminal.reach('SceneSale', ({ paymentList }) => paymentList.length === 1)

  await terminal.kill()
  await terminal.start()
  // 18,90 less the 5,00 on the card leaves 13,90 for cash.
  await terminal.see('R$ 13,90')
  await terminal.click('DINHEIRO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await terminal.reachLines(0)
  const payments = await terminal.rows('documentpayment')
  // One row for the card and one for the cash: the restart neither lost the card nor recorded it
  // twice.
  expect(payments).toHaveLength(2)
  expect(payments).toContainEqual(expect.objectContaining({ total_payment: 5, card_nsu: '000000001' }))
  await expect.poll(() => listPrintouts()).toContainEqual(expect.stringContaining('NSU 000000001'))
  const [registration] = await terminal.portal.calls('/register')
  expect(registration.fields).toMatchObject({ systemname: 'android', devicename: 'Terminal M10', systemversion: '13' })
})

test('without scale and sheet printer the weight is typed, and an NF-e leaves its coupon and the slips', async () => {
  await terminal.action('REQUEST_NFE')
  await terminal.see(/Informe o CPF ou CNPJ/i)
  await terminal.type('24815360294')
  await terminal.press('Enter')
  await terminal.see('Nome do cliente')
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.type(BANANAS)
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_WEIGHT')
  // The settings switch a scale on, yet the weight is asked on the screen and typed like a price.
  await terminal.type('500')
  await terminal.press('Enter')
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await chargeCard()
  await terminal.reachLines(0)
  await expect.poll(() => listPrintouts()).toContainEqual(expect.stringContaining('NOTA FISCAL ELETRONICA'))
  await expect.poll(() => listPrintouts()).toContainEqual(expect.stringContaining('NSU 000000002'))
})

test('a charge that nobody saw end is told before the card is charged again', async () => {
  isCustomerSlow = true
  // Earlier charges have set this flag, so without the reset the wait below would pass before the
  // card is asked.
  isCardAsked = false
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await chargeCard('500')
  // Killing earlier could end the page before the charge went out, and then there would be nothing
  // to tell.
  await expect.poll(() => isCardAsked).toBe(true)
  await terminal.kill()
  // From here the device answers again, so the second charge can end the sale.
  isCustomerSlow = false
  await terminal.start()
  await terminal.see(/Cobrança interrompida\s.*R\$ 5,00/)
  await terminal.click('Ok, resolvido')
  await chargeCard()
  await terminal.reachLines(0)
})

/**
 * Stands for the device's scanner by raising its event in the page, with the code as a property of
 * the event. The void keeps the result of dispatchEvent from being sent back.
 */
const readBuiltIn = (product: string) =>
  terminal.evaluate(code => void dispatchEvent(Object.assign(new Event('codeReadEvent'), { code })), product)

test("on the waiter's pad the built-in scanner and one on Bluetooth enter their products", async () => {
  await changeSettings(terminal, {
    general: { saleModel: 'SALEMODEL_PRESALECOLLECTOR' },
    presale: { active: true },
  })
  await terminal.click('Número')
  await terminal.type('77')
  await terminal.press('Enter')
  await terminal.see('Comanda: 77')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.reach('HelperLoading', ({ show }) => !show)
  // Paired with the products by index: built-in, Bluetooth, built-in.
  const reads = [readBuiltIn, (code: string) => terminal.scan(code), readBuiltIn]
  for (const [index, code] of [COFFEE, RICE, CAN].entries()) {
    // The third read arrives while the search field has the focus, and must still enter a product.
    if (index === 2) await terminal.page.click('#categorizedSelectionSearch')
    await reads[index]?.(code)
    // The comanda is read back once it has the product.
    await terminal.reach(
      'SceneSale',
      ({ productList }) => productList.length === index + 1 && productList.every(line => line.idpresaleproduct),
    )
    // The next read waits until the loading veil is gone.
    await terminal.reach('HelperLoading', ({ show }) => !show)
  }
})

test('at the self-checkout both enter them over the open shelves, too', async () => {
  await changeSettings(terminal, { general: { saleModel: 'SALEMODEL_SELFCHECKOUT', showProductsCategorized: true } })
  await terminal.click('Toque na tela')
  for (const [index, read] of [readBuiltIn, (code: string) => terminal.scan(code)].entries()) {
    await terminal.click('Incluir produto')
    await terminal.reachStatus('STATUS_SEARCHING_PRODUCT')
    // The built-in scanner reads the coffee at index 0, the other one the rice at index 1.
    await read(index ? RICE : COFFEE)
    await terminal.reachLines(index + 1)
  }
})
