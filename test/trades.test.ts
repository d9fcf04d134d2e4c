/** What makes a trade its own: pizzas, complements, service orders, orders with a deposit, returnable bottles. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CashierControlMovementRecord, DocumentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const RICE = '7891000000304' // 10,00
const COFFEE = '7896000110015' // 18,90

const plu = (idproduct: string, code: string) => ({ reference: `${idproduct}-plu`, idproduct, codetype: 'plu', code })
/**
 * The id joins product and flavor, so each pair has one price of its own.
 */
const flavorPrice = (idproduct: string, idpizzaflavor: string, price: number) => ({
  idpizzaflavorprice: `${idproduct}-${idpizzaflavor}`,
  idproduct,
  idpizzaflavor,
  price,
})
const item = (sequential: number, idproduct: string, fields: object) => ({
  idserviceorderitem: `os-42-${sequential}`,
  sequential,
  idproduct,
  ...fields,
})

/**
 * The figures are chosen for the sums below. A price of 0 means that the flavor isn't sold in that
 * size. The service order lists its items out of sequence, and its part costs 3 x 3.333 = 9.999,
 * billed as 10; with the service at 80 - 5 = 75 that makes 85.
 */
const RECORDS = {
  product: [
    { reference: 'parafuso', name: 'PARAFUSO', price: 3.4 },
    { reference: 'conserto', name: 'CONSERTO', price: 80, item_kind: 'service' },
    { reference: 'cerveja-600', price: 12, alcoholic: 0 },
  ],
  productcode: [plu('pizza-grande', '801'), plu('cerveja-600', '807')],
  pizzaflavorprice: [
    flavorPrice('pizza-grande', 'calabresa', 42),
    flavorPrice('pizza-media', 'calabresa', 35),
    flavorPrice('pizza-grande', 'queijos', 49.95),
    flavorPrice('pizza-media', 'queijos', 40),
    flavorPrice('pizza-grande', 'portuguesa', 45.5),
    flavorPrice('pizza-media', 'portuguesa', 0),
  ],
  serviceorder: [
    {
      idserviceorder: 'os-42',
      code: '42',
      totalserviceorder: 85,
      items: [
        item(2, 'conserto', { itemkind: 'service', quantity: 1, unitprice: 80, totaldiscount: 5, totalitem: 75 }),
        item(1, 'parafuso', { quantity: 3, unitprice: 3.333, totalitem: 10 }),
      ],
    },
  ],
}

let terminal: Terminal
// One terminal serves all tests of this file, and its documents, orders and printed papers pile up
// from one to the next, so the order of the tests matters.
beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    number: 3,
    settings: {
      general: { activeReturnableControl: true },
      pizza: { enabled: true },
      presale: {
        active: true,
        generatePreSaleOnFinalizeSale: true,
        generatePreSaleOnlyWithProductionItem: true,
        activeRemotePrinter: true,
      },
      printer: { printProductComplements: true },
      customerOrder: { active: true },
      serviceOrder: { active: true, posSale: true },
      hotkey: { LOAD_SERVICE_ORDER: 45, SEND_TO_PRODUCTION: 46 },
    },
    records: RECORDS,
  })
  // The kitchen gets the address of the same test printer, so readPrintout finds kitchen papers
  // and receipts alike.
  await terminal.portal.records('productionplace', [{ reference: 'cozinha', address: terminal.printer.address }])
}, 180_000)
afterAll(() => terminal?.close())

/**
 * Without a text it only presses Enter, which accepts what is offered or skips a field.
 */
async function enter(text = '') {
  await terminal.type(text)
  await terminal.press('Enter')
}

/** Waits until the printer has put out a paper with this text, and answers it. */
async function readPrintout(text: string) {
  // Takes the newest paper that has the text. An older one satisfies it at once, so a text that
  // was printed before needs a further check by the caller.
  const find = async () =>
    (await terminal.printer.jobs()).map(({ lines }) => lines.join('\n')).findLast(paper => paper.includes(text))
  await expect.poll(find, { timeout: 15_000 }).toBeDefined()
  return find()
}

/**
 * Typed keys go to whatever has the focus, so a test waits for the field before it types.
 */
const reachFocus = (selector: string) => terminal.page.waitForSelector(`${selector}:focus`)
const reachCalm = () => terminal.reach('HelperLoading', ({ show }) => !show)

async function goToPayment() {
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
}

/**
 * Both are needed: the lines of the paid sale must be gone and the counter must accept a product
 * again.
 */
async function reachNextSale() {
  await terminal.reachLines(0)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
}

/**
 * Expects the choice of payment to be open. Enter without a number accepts the offered amount, so
 * the method pays the whole sale.
 */
async function payWith(method: string) {
  await terminal.click(method)
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await enter()
  await reachNextSale()
}

/**
 * The quantity must be typed before the action, which applies it to the code that follows.
 */
async function multiply(quantity: string, code: string) {
  await terminal.type(quantity)
  await terminal.action('MULTIPLY_PRODUCT')
  await enter(code)
}

async function leaveSale() {
  await terminal.click('Voltar ao menu')
  await terminal.see(/deseja retornar ao menu/i)
  await enter()
}

test('two half-and-half pizzas with a crust, and one that changes its size, by keyboard', async () => {
  // 801 is the large pizza. The two halves average (42 + 49.95) / 2 = 45.975, shown as 45,98.
  await multiply('2', '801')
  await terminal.see('Quatro Queijos')
  await enter('cala')
  await enter('quatro')
  await terminal.see(/média dos sabores:\s*R\$\s45,98/)
  await enter()
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_COMPLEMENTS')
  // Moves on to a crust, which adds 8.00: 45.98 + 8.00 = 53.98 for each pizza.
  await terminal.action('MOVE_RIGHT')
  await terminal.see(/Total da pizza:\s*R\$\s53,98/)
  await enter()
  // 2 x 53.98 = 107.96. The second condition waits until no pizza is being put together any more,
  // so the next code starts a new one.
  await terminal.reach('SceneSale', sale => sale.totalFinal === 107.96 && !sale.product)

  await enter('801')
  await terminal.see('Portuguesa')
  // Three flavors now: (42 + 45.50 + 49.95) / 3 = 45.8167, shown as 45,82.
  for (const flavor of ['cala', 'port', 'quatro']) await enter(flavor)
  await terminal.see(/média dos sabores:\s*R\$\s45,82/)
  // The smaller size has no price for Portuguesa, so that flavor drops out and the rest average
  // (35 + 40) / 2 = 37.50. No crust is added: 107.96 + 37.50 = 145.46.
  await terminal.click('Pizza Média')
  await terminal.see('Saiu da pizza: Portuguesa (sem preço neste tamanho).')
  await terminal.see(/R\$\s37,50/)
  await enter()
  await terminal.reach('SceneSale', sale => sale.totalFinal === 145.46 && !sale.product)

  await goToPayment()
  await payWith('DINHEIRO')
  // Two lines with two halves each. The first line stands for two pizzas but is printed once.
  expect((await readPrintout('Borda: Catupiry'))?.match(/1\/2 (Calabresa|Quatro Queijos)/g)).toHaveLength(4)
  expect(await terminal.rows('document')).toMatchObject([{ presale_identificator: '31' }])
  expect(await terminal.portal.calls('/presale/document/print')).toHaveLength(1)
  expect(await readPrintout('COZINHA')).toMatch(
    /PEDIDO 31\s+2 x Pizza Grande\s+1\/2 Calabresa\s+1\/2 Quatro Queijos\s+Borda: Catupiry/,
  )
})

test('a deposit whose answer is lost counts once, and what the sale does not need of it goes back in cash', async () => {
  await terminal.action('CUSTOMER_ORDER')
  await terminal.see('Pedro Rocha')
  await reachCalm()
  // Opens the form for a new order. The wait for its focus keeps the scan from arriving too early.
  await terminal.type('1')
  await reachFocus('.OrderForm input')
  await terminal.scan(RICE) // a product is no name
  await terminal.see('1 leitura(s) não lançada(s) na venda')
  // One text per field, from the name to the unit of the item; the empty ones skip a field or end
  // the list.
  for (const text of ['João Prado', '11988887777', '', '', 'Pernil', '3', 'PC', '']) await enter(text)
  await reachFocus('[data-confirms]')
  await enter()
  await terminal.see('Escolha a forma de pagamento do sinal:')
  await terminal.see('Dinheiro')
  await terminal.reach('SceneSale', sale => sale.customerOrderList.length === 2)

  // For one call the Portal's answer gets lost, so the terminal can't tell whether the deposit was
  // booked. Sending it again must not book it twice.
  await terminal.portal.script({ path: '/customerorder/deposit', times: 1, lose: true })
  await enter()
  await terminal.see(/valor do sinal/i)
  await enter('5000')
  await terminal.see(/Confirma o sinal de R\$\s50,00 em Dinheiro para a encomenda 302 \(João Prado\)/)
  await enter()
  await terminal.see('Sinal lançado no caixa')
  expect(await readPrintout('SINAL DE ENCOMENDA')).toMatch(/Pernil \(3,000 PC\).*Saldo do sinal: R\$ 50,00/s)
  await reachCalm()
  await enter()
  await terminal.reach('HelperDialog', ({ dialogs }) => dialogs.length === 0)
  await terminal.see('João Prado - (11) 98888-7777')
  await terminal.action('CANCEL')
  await reachNextSale()
  await terminal.synchronize()
  const readOrder = async () => (await terminal.portal.records('customerorder')).find(({ code }) => code === '302')
  // Twice booked, the balance would be 100.
  expect(await readOrder()).toMatchObject({ balance: 50 })

  // 3 x 10.00 = 30.00, less than the deposit of 50.00, so 20.00 is left to give back.
  await multiply('3', RICE)
  await terminal.reachLines(1)
  await goToPayment()
  await terminal.click('SINAL DE ENCOMENDA')
  await terminal.see(/número da encomenda/i)
  await enter('302')
  await terminal.see(/tem R\$\s50,00 de sinal e a venda precisa de só R\$\s30,00/)
  await enter()
  await reachNextSale()
  await readPrintout('sinal da encomenda 302')
  const document = (await terminal.rows<DocumentRecord>('document')).find(row => row.id_customer_order)
  expect(document).toMatchObject({ total_document: 30, customer_order_refund: 20 })
  const movements = await terminal.rows<CashierControlMovementRecord>('cashiercontrolmovement')
  // Sorted by amount so that the order of the rows doesn't matter. The lists must also be equally
  // long, so a deposit booked twice would fail here. The refund is tied to the sale by the
  // reference in its document.
  expect(movements.toSorted((a, b) => a.amount - b.amount)).toMatchObject([
    { operation: 'cash-refund', amount: 20, idcashiercontrolmovement: document?.customer_order_refund_reference },
    { operation: 'income', amount: 50 },
  ])
  await terminal.synchronize()
  expect(await readOrder()).toMatchObject({ status: 'collected' })
})

test('an order left without a deposit is printed once; a cancelled one gives its deposit back', async () => {
  await terminal.action('CUSTOMER_ORDER')
  await terminal.see('Pedro Rocha')
  await reachCalm()
  await terminal.type('1')
  await reachFocus('.OrderForm input')
  // '2812' is a date without its year. The form can be walked through to the end, but it refuses
  // to save and asks for the date again.
  for (const text of ['Rita', '', '', '2812', 'Bolo', '', '', '', '']) await enter(text)
  await terminal.see('Complete a data, com o ano.')
  for (const text of ['28122026', '', '', '', '', '', '']) await enter(text)
  await terminal.reach('SceneSale', sale => sale.customerOrderList.length === 2)
  await reachCalm()
  // Leaving at the question for the deposit keeps the order with a balance of 0,00 and prints its
  // paper.
  await terminal.action('CANCEL')
  // The m flag lets the heading stand on a line of its own, which a 'SINAL DE ENCOMENDA' would not
  // match; the s flag lets the gaps run over several lines.
  expect(await readPrintout('Cliente: Rita')).toMatch(
    /^\s*ENCOMENDA\s*$.*Retirada prevista: 28\/12\/2026.*Saldo do sinal: R\$ 0,00/ms,
  )

  await terminal.see('Encomendas abertas')
  await terminal.type('4')
  await reachFocus('.OrderForm input')
  await enter('Desistiu')
  await enter()
  // The 10,00 show that an older order was cancelled, as the new one had no deposit to give back.
  expect(await readPrintout('DEVOLUCAO DE SINAL')).toContain('Valor devolvido: R$ 10,00')
  await terminal.reach('SceneSale', sale => sale.customerOrderList.length === 1)
  await reachCalm()
  await terminal.action('CANCEL')
  await reachNextSale()
})

test('six bottles come in, four pay for beer, two go back', async () => {
  await leaveSale()
  await terminal.click('Rotinas')
  await reachFocus('[name=plucode]')
  await enter('807')
  await reachFocus('[inputmode=numeric]')
  // The next bottle, scanned by habit, is no quantity.
  await terminal.scan(RICE)
  await enter('6')
  await enter()
  await terminal.click('Confirmar recebimento dos produtos')
  // The number printed under the bars is the one scanned at the payment and typed at the return
  // further down.
  expect(await readPrintout('VALE-DESCONTO')).toMatch(/Quantidade: 6\s.*\(1002\).*\*00001002\*/s)

  await terminal.click('Voltar')
  await terminal.click('Iniciar Venda')
  await reachNextSale()
  await multiply('4', '807')
  await terminal.reachLines(1)
  await goToPayment()
  await terminal.action('RETURNABLE_DISCOUNT')
  await terminal.scan('00001002')
  // 4 x 12 = 48, less 8 for four bottles. Six bottles would take off 12, so the discount stops at
  // the number of beers sold. The status has to be back as well before a method can be clicked.
  await terminal.reach(
    'SceneSale',
    sale => sale.totalFinal === 40 && sale.saleStatus === 'STATUS_WAITING_PAYMENT_METHOD',
  )
  await payWith('DINHEIRO')
  // 6 received - 4 used = 2 to hand back.
  expect(await readPrintout('DEVOLUCAO DE EMBALAGEM RETORNAVEL')).toContain('Quantidade: 2')
  await terminal.synchronize()

  await leaveSale()
  await terminal.click('Rotinas')
  // The first visit returns the two bottles that are left; the second asks for the same receipt
  // and must find nothing more to return.
  for (const isFirstVisit of [true, false]) {
    await terminal.click('Devolução')
    await reachFocus('[name=sequential]')
    await enter('1002')
    if (!isFirstVisit) break
    await terminal.see(/6\s+4\s+2/)
    await terminal.click('Devolver produtos restantes')
    await terminal.click('Ok')
  }
  await terminal.see('Não há produtos para devolução.')
  // Another number is another receipt.
  await terminal.type('3')
  await terminal.reach('SceneRoutineReturnable', ({ productListOut }) => productListOut.length === 0)
  await terminal.click('Histórico')
  await terminal.see('-2')
  await terminal.click('Voltar')
  await terminal.click('Iniciar Venda')
  await reachNextSale()
})

test('a service order keeps its prices beside a coffee, and is not billed again before the Portal knows', async () => {
  // Keeps the documents from reaching the Portal. The high count holds for the rest of the file,
  // so the next test runs under it too.
  await terminal.portal.script({ path: '/synchronize/document', times: 1000, drop: true })
  await terminal.action('LOAD_SERVICE_ORDER')
  await terminal.reachStatus('STATUS_WAITING_SERVICE_ORDER_CODE')
  await enter('42')
  await terminal.see('OS nº 42 carregada.')
  await terminal.scan(COFFEE)
  // 85 for the order and 18.90 for the coffee.
  await terminal.reach('SceneSale', sale => sale.totalFinal === 103.9)
  await goToPayment()
  await terminal.click('PIX')
  // PIX takes off 1.89, a tenth of the coffee alone. The prices of the service order stay as
  // agreed.
  await terminal.reach('SceneSale', sale => sale.totalFinal === 102.01 && sale.paymentValue === 102.01)
  await enter()
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await enter()
  await reachNextSale()
  const documents = (await terminal.rows<DocumentRecord>('document')).filter(row => row.service_order_code === '42')
  // The sale splits into service and goods: 75 for the service, and 10 + 18.90 - 1.89 = 27.01 for
  // the part and the coffee. The shared group ties the two together.
  expect(documents.map(row => row.total_document).sort()).toEqual([27.01, 75])
  expect(documents[0].document_group).toBe(documents[1].document_group)

  await terminal.action('LOAD_SERVICE_ORDER')
  await terminal.reachStatus('STATUS_WAITING_SERVICE_ORDER_CODE')
  await enter('42')
  await terminal.see('A OS nº 42 já foi cobrada neste caixa e o documento ainda não foi enviado ao Portal.')
  // The one call is from the first loading. The second attempt is refused at the terminal itself,
  // without asking the Portal.
  expect(await terminal.portal.calls('/serviceorder/load')).toHaveLength(1)
  expect(await terminal.portal.calls('/serviceorder/release')).toHaveLength(0)
  await terminal.click('Ok')
})

test('what the kitchen could not hear of is made once the operator sends it again', async () => {
  // Offline from before the product enters, so the sale is paid and closed while its order can't
  // reach the kitchen.
  await terminal.page.setOfflineMode(true)
  await enter('107')
  await terminal.reachLines(1)
  await goToPayment()
  await payWith('DINHEIRO')
  await terminal.see(/o pedido 3\d+ não foi enviado para o preparo/)
  await terminal.click('Ok')
  await terminal.page.setOfflineMode(false)
  await terminal.action('SEND_TO_PRODUCTION')
  await terminal.reachStatus('STATUS_SEARCHING_DOCUMENT_KITCHEN')
  await terminal.see('12,00')
  await terminal.press('Enter')
  await terminal.see(/Pedido 3\d+ enviado ao preparo/)
  // The pizzas already left a kitchen paper, which readPrintout would find at once. The outer poll
  // therefore goes on until the newest one shows the hamburger.
  await expect.poll(() => readPrintout('COZINHA'), { timeout: 15_000 }).toMatch(/PEDIDO 3\d+\n1 x HAMBURGUER/)
}, 60_000)
