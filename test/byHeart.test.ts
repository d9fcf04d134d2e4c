/** The day of an operator who knows each way by heart, and goes it without a look at the screen. */

import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal

/**
 * Empties the open sale through a function that the page puts on its window, and waits for the
 * promise it returns.
 */
const startAnew = ({ evaluate }: Terminal) =>
  evaluate(() => (window as unknown as { resetSaleState: () => Promise<void> }).resetSaleState())

describe.each(['SALEMODEL_TRADITIONAL', 'SALEMODEL_CATEGORIZED'])('%s', saleModel => {
  beforeAll(async () => {
    terminal = await openTerminal({ saleModel })
  }, 120_000)
  afterAll(() => terminal?.close())

  test.each([0, 30, 100, 200])('a sale with all its questions, and the next customer, %i ms a key', async pace => {
    // The four paces share one terminal, so its documents pile up and the new one is counted
    // against this number.
    const before = (await terminal.rows('document')).length
    // The rice at 10,00 gets a discount of 5,00, which the supervisor releases with name and
    // password, so 5,00 is left to pay.
    await terminal.hands.typeOn('F9 24815360294 Enter 103 Enter F1 F5 500 Enter sup Tab 9999 Enter', pace)
    // 2000 is 20,00 in cash, with 15,00 change. The keys then run on into the next customer's can
    // without a pause.
    await terminal.hands.typeOn('Enter 2000 Enter Enter 101 Enter', pace)
    // 4,50 is the can of the next customer. A key that was lost or landed in the wrong question
    // would leave another total.
    await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 4.5)
    const documents = await terminal.rows<DocumentRecord>('document')
    const payments = await terminal.rows<DocumentPaymentRecord>('documentpayment')
    expect(documents).toHaveLength(before + 1)
    // Goes over the sales of the earlier paces, too, since all of them were typed alike.
    for (const document of documents) {
      expect(document).toMatchObject({ total_document: 5, customer_cpf_cnpj: '248.153.602-94' })
    }
    for (const payment of payments) {
      expect(payment).toMatchObject({ total_payment: 5, total_received: 20, total_change: 15 })
    }
    // The next customer's can is still in the sale and would be added to the total of the next
    // pace.
    await startAnew(terminal)
  })
})

/** Typed at 100 ms a key, without a look at what opens. */
const WAYS = [
  { name: 'a price', types: '104 Enter 1500 Enter 103 Enter', sells: ['DIVERSOS 15', 'ARROZ 5KG 10'] },
  { name: 'a name that begins with the letter of a command', types: 'ham Enter', sells: ['HAMBURGUER 12'] },
  {
    name: 'a cancelled item',
    types: '101 Enter F3 Enter Enter 103 Enter',
    sells: ['REFRIGERANTE LATA 4.5', 'ARROZ 5KG 10'],
  },
  { name: 'a cancelled sale', types: '101 Enter F4 Enter 103 Enter', sells: ['ARROZ 5KG 10'] },
  {
    name: 'the next customer, over the change',
    types: '101 Enter F1 Enter 2000 Enter 103 Enter',
    sells: ['ARROZ 5KG 10'],
  },
]

test('what is known by heart', async () => {
  const shop = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: 'sup' })
  onTestFinished(() => shop.close())
  // The ways share one terminal and are told apart by the message of the poll.
  for (const { name, types, sells } of WAYS) {
    await shop.hands.typeOn(types, 100)
    const readLines = async () =>
      (await shop.state('SceneSale')).productList.map(({ product_name, price }) => `${product_name} ${price}`)
    // Typing ends before the page has worked off the keys, hence the poll. The comparison is
    // exact, so a cancelled item or a line from the sale before would show.
    await expect.poll(readLines, { message: name, timeout: 5000 }).toEqual(sells)
    await startAnew(shop)
  }
}, 60_000)

test.each([100, 200])('a restaurant whose Portal takes its time, %i ms a key', async pace => {
  // With these settings a new comanda asks for its table and for the guest's name, which the first
  // keys answer with 6 and rui.
  const presale = { active: true, activePlaceControl: true, askCustomerName: 'presale' }
  const restaurant = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', settings: { presale } })
  onTestFinished(() => restaurant.close())
  // At 100 ms a key about three keys fall into each wait of 300 ms, so they have to be kept until
  // the Portal has answered.
  await restaurant.portal.script({ path: '/presale/*', times: Number.POSITIVE_INFINITY, delayMs: 300 })

  // The number, the table, the guest; a soft drink, and açaí with granola.
  await restaurant.hands.typeOn('F12 70 Enter 6 Enter rui Enter 101 Enter 255 Enter ArrowRight Enter', pace)
  await restaurant.reach('SceneSale', ({ totalFinal }) => totalFinal === 4.5 + 18)
  // F11 saves the comanda and puts it away, which shows as no selected comanda.
  await restaurant.hands.typeOn('F11', pace)
  await restaurant.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale === null)
  const served = (await restaurant.portal.records('presale')).find(({ identificator }) => identificator === '70')
  expect(served).toMatchObject({ place: '6', customername: 'rui' })

  // From here F12 takes only the number. The terminal learns of the change by the synchronization,
  // so that must come before the next keys.
  await restaurant.portal.settings({ presale: { activePlaceControl: false, askCustomerName: 'none' } })
  await restaurant.synchronize()
  // Whoever knows the list types on, too, and a guest gives his CPF in between.
  await restaurant.hands.typeOn('p 70 Enter F11 F12 7 Enter F9 24815360294 Enter F12 70 Enter F12 8 Enter F1', pace)
  // The guest looks for his money.
  await sleep(700)
  // Each payment saves the comanda under the veil.
  await restaurant.hands.typeOn('Enter 2000 Enter Enter Enter F12 9 Enter 255 Enter ArrowRight Enter', pace)
  // Comanda 9 with its 18,00 is the last thing typed, so reaching it means that the payment before
  // it has gone through.
  await restaurant.reach(
    'SceneSale',
    ({ selectedPreSale, totalFinal }) => selectedPreSale?.identificator === '9' && totalFinal === 18,
  )
  // Comanda 70 brings 4,50 and 18,00, and 7 and 8 together the other 10,00. The 32,50 is paid in
  // two parts, 20,00 and then the rest, yet makes a single document.
  const paid = { total_document: 10 + 4.5 + 18, customer_cpf_cnpj: '248.153.602-94' }
  expect(await restaurant.rows('document')).toMatchObject([paid])
  // The Portal hears of one paid comanda after the other.
  const readUnpaid = async () =>
    (await restaurant.portal.records('presale')).filter(({ identificator }) =>
      ['7', '70', '8'].includes(String(identificator)),
    )
  // The comandas are settled at the slow Portal after the sale has ended, so this may take several
  // seconds.
  await expect.poll(readUnpaid, { timeout: 10_000 }).toEqual([])

  await restaurant.hands.typeOn('F11', pace)
  await restaurant.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale === null)
  await restaurant.portal.settings({
    general: { activeSellerControl: true },
    presale: { askUserSellerEveryOpening: true },
  })
  await restaurant.synchronize()
  // The long number answers the question for the seller, and the sale then belongs to the user
  // sup.
  await restaurant.hands.typeOn('F12 10 Enter 12345678909 Enter 103 Enter', pace)
  await restaurant.reach('SceneSale', ({ userSeller, totalFinal }) => userSeller?.iduser === 'sup' && totalFinal === 10)
})

test('what the hand has not looked at sells nothing less, and pays nothing', async () => {
  const shop = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    settings: { stock: { active: true, preventOutOfStockSale: true } },
  })
  onTestFinished(() => shop.close())
  await shop.portal.script({ path: '/customer/*', times: Number.POSITIVE_INFINITY, delayMs: 300 })
  // Only the first question about stock is answered with zero, so the can is refused while the
  // rice after it can be sold.
  await shop.portal.script({ path: '/product/stock', times: 1, body: { quantity: 0 } })

  // The first product is sold out, and the customer pays by card.
  await shop.hands.typeOn('101 Enter 103 Enter F1 F9 31674925034 Enter ArrowDown', 150)
  // Without a selected index the first method counts as the selected one.
  const isAtCard = ({ saleStatus, paymentMethodList, selectedPaymentMethodIndex }: SceneSaleState) =>
    saleStatus === 'STATUS_WAITING_PAYMENT_METHOD' &&
    paymentMethodList[selectedPaymentMethodIndex ?? 0]?.name === 'Crédito'
  // The customer's data comes 300 ms late, and the arrow key must have moved to credit all the
  // same.
  await shop.reach('SceneSale', sale => sale.customerCpfCnpj !== null && isAtCard(sale))

  await shop.hands.typeOn('n', 150)
  await shop.reachStatus('STATUS_REVIEWING_CUSTOMER')
  // Fifteen blind Enters run through the customer's fields and beyond. The surplus ones must not
  // start a payment, so the sale has to end up at the choice of method with an empty payment list.
  await shop.hands.typeOn('Enter '.repeat(15).trim(), 150)
  await shop.reach(
    'SceneSale',
    ({ saleStatus, paymentList }) => saleStatus === 'STATUS_WAITING_PAYMENT_METHOD' && paymentList.length === 0,
  )
})
