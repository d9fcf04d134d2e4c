/** The cashier's side of the comandas: choosing one, joining two, paying without a network, printing an order. */

import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

/**
 * For what happens in the background, such as gate files and refreshes, where the short default of
 * a poll would give up too soon.
 */
const PATIENT = { timeout: 30_000 }
const gate = mkdtempSync(path.join(tmpdir(), 'catraca-'))
let terminal: Terminal

/**
 * One letter per comanda, in the order asked. In these tests C marks a comanda that still owes and
 * L one whose guest may leave. A file without the mark adds nothing, so the string comes out
 * shorter and the comparison fails.
 */
const readGate = (...comandas: string[]) =>
  comandas.map(comanda => /EVENTO="(.)"/.exec(readFileSync(path.join(gate, `${comanda}.xml`), 'utf8'))?.[1]).join('')
/**
 * Undefined means that the Portal no longer has the comanda, 0 that it exists and is empty. The
 * tests depend on that difference.
 */
const totalsOnPortal = async (...numbers: string[]) => {
  const preSales = await terminal.portal.records('presale')
  return numbers.map(number => preSales.find(({ identificator }) => identificator === number)?.totalpresale)
}
const rest = () => terminal.reach('HelperLoading', veil => !veil.show)
const reachNewSale = () =>
  terminal.reach('SceneSale', sale => sale.saleStatus === 'STATUS_WAITING_PRODUCT' && !sale.selectedPreSale)

/**
 * The total is that of the whole bill, not of the comanda just added: opening 15 after 12 must
 * reach 19 + 19.95 = 38.95.
 */
async function reachBill(number: string, total: number) {
  await terminal.reach(
    'SceneSale',
    sale => sale.preSaleListForPayment.at(-1)?.identificator === number && sale.totalFinal === total,
  )
}

async function open(number: string, total: number) {
  await terminal.action('START_PRESALE')
  await terminal.reachStatus('STATUS_WAITING_PRESALE_IDENTIFICATOR')
  await terminal.type(number)
  await terminal.press('Enter')
  await reachBill(number, total)
}

/**
 * Typing the number only moves the selection. Opening the comanda with Enter or leaving with
 * Escape is up to the caller.
 */
async function chooseInManager(number: string) {
  await terminal.action('MANAGE_PRESALE_DEFAULT')
  await terminal.page.waitForSelector('.PreSaleListPanel input:focus')
  await terminal.type(number)
  await terminal.reach('SceneSale', sale => sale.selectedPreSale?.identificator === number)
}

async function goToPayment() {
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
}

/**
 * Serves only amounts above the total, since it waits for the change step, which an exact payment
 * does not have.
 */
async function payCash(cents: string, change: RegExp) {
  await terminal.click('DINHEIRO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.type(cents)
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_CHANGE')
  await terminal.see(change)
  await terminal.press('Enter')
  await reachNewSale()
}

/**
 * Starts from the payment step: Escape returns to the items, and only there can the open sale be
 * cancelled. The comandas themselves are not deleted.
 */
async function giveUpChanges() {
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.action('CANCEL_OPEN_SALE')
  await terminal.reachStatus('STATUS_CONFIRMING_CURRENT_SALE_CANCELATION')
  await terminal.press('Enter')
  await reachNewSale()
}

beforeAll(async () => {
  const presale = {
    active: true,
    externalControl: true,
    activeRemotePrinter: true,
    ticketGateModel: 'henry',
    ticketGateDirName: gate,
  }
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    pace: 4,
    settings: { presale, general: { allowOfflinePresalePayment: true }, printer: { columns: 48 } },
  })
}, 120_000)
afterAll(async () => {
  // The terminal is given this folder for its gate files, so it has to stop before the folder is
  // removed.
  await terminal?.close()
  rmSync(gate, { recursive: true })
})

test('two comandas on one bill stay apart on the Portal until it is paid, and both guests may leave', async () => {
  // Comandas 12 and 15 have something to pay, while 21 is still empty.
  await expect.poll(() => readGate('12', '15', '21'), PATIENT).toBe('CCL')
  await open('12', 19)
  await open('15', 38.95)
  await goToPayment()
  await giveUpChanges()
  // Going to payment with both on one bill and then giving up must not have merged or moved any
  // item: each keeps its own total.
  expect(await totalsOnPortal('12', '15')).toEqual([19, 19.95])

  await open('12', 19)
  await open('15', 38.95)
  await goToPayment()
  await payCash('4000', /1,05/)
  await expect.poll(() => totalsOnPortal('12', '15'), PATIENT).toEqual([undefined, undefined])
  await expect.poll(() => readGate('12', '15'), PATIENT).toBe('LL')
}, 120_000)

test('a comanda is paid without a network, and its card starts empty for the next guest', async () => {
  // Opening and saving 7 while online leaves a local copy that can be paid later. Comanda 21 is
  // only selected and left again, so offline it is listed but cannot be opened.
  await open('7', 10)
  await terminal.action('SAVE_PRESALE')
  await reachNewSale()
  await chooseInManager('21')
  await terminal.press('Escape')
  await terminal.page.setOfflineMode(true)
  await chooseInManager('21')
  await terminal.see('Sem conexão — exibindo comandas salvas localmente, que podem estar desatualizadas')
  await terminal.press('Enter')
  await terminal.see('Comanda indisponível offline. Conecte à internet para carregá-la ao menos uma vez.')
  await terminal.click('Ok')
  await chooseInManager('7')
  await terminal.press('Enter')
  await reachBill('7', 10)
  await goToPayment()
  await payCash('1100', /1,00/)
  const paid = (await terminal.rows('presale')).find(({ identificator }) => identificator === '7')
  // The local row stays after the sale, tied to the document that paid it, until the Portal can be
  // told.
  expect(paid).toMatchObject({ reconcileStatus: 1, consumedByDocument: expect.any(String) })

  await terminal.page.setOfflineMode(false)
  await terminal.synchronize()
  // Undefined shows that the paid comanda is gone. The 0 after it is opened and saved again
  // belongs to a fresh one with the same number.
  expect(await totalsOnPortal('7')).toEqual([undefined])
  await open('7', 0)
  await terminal.action('SAVE_PRESALE')
  await reachNewSale()
  expect(await totalsOnPortal('7')).toEqual([0])
}, 120_000)

// Two comandas are left by now, 21 and the reopened 7. The second row is chosen because a
// selection reset to the top would then be noticed.
test('a refresh moves the selection neither under the operator nor behind the question to delete', async () => {
  const countLists = async () =>
    (await terminal.portal.calls('/presale/list')).filter(call => call.fields.filterdevice).length
  await terminal.action('MANAGE_PRESALE_DEFAULT')
  await terminal.reach('SceneSale', sale => sale.preSaleListFiltered.length === 2)
  await terminal.press('ArrowDown')
  const chosen = (await terminal.state('SceneSale')).preSaleListFiltered[1]?.idpresale
  const lists = await countLists()
  // More than one further list request, so that the list has been refreshed at least once since
  // the arrow moved.
  await expect.poll(countLists, PATIENT).toBeGreaterThan(lists + 1)
  // The slowed answers give a refresh the chance to land while the question to delete is on
  // screen. The identifier sent with the deletion must still be the row chosen before.
  await terminal.portal.script({ path: '/presale/list', times: 3, delayMs: 1500 })
  await expect.poll(countLists, PATIENT).toBeGreaterThan(lists + 2)
  await terminal.action('CANCEL_SALE')
  await terminal.see(/Deseja excluír a comanda\?/i)
  await terminal.press('Enter')
  await terminal.reach('SceneSale', sale => sale.preSaleListFiltered.length === 1)
  expect((await terminal.portal.calls('/presale/delete')).at(-1)?.fields.idpresale).toBe(chosen)
  await terminal.portal.script()
  await terminal.press('Escape')
  await reachNewSale()
}, 120_000)

test('an order of the ERP opens the same after it was on its way to payment', async () => {
  // The first pass goes as far as payment and gives up; the second must find the order with the
  // same total of 20 and not one changed by that attempt.
  for (const _time of ['first', 'second']) {
    await terminal.action('MANAGE_PRESALE_ERP')
    await terminal.see('ARROZ 5KG')
    await terminal.press('Enter')
    await reachBill('900', 20)
    await rest()
    await goToPayment()
    await giveUpChanges()
  }
}, 120_000)

test('a guest keeps his name when an item is added, and what is ordered while he pays is not lost', async () => {
  const juice = { idproduct: 'suco', product_name: 'SUCO', product_unit: 'UN', quantity: 1, price: 10 }
  const comanda = { idpresale: 'comanda-40', identificator: '40', presaletype: 'default', status: 'open' }
  await terminal.portal.records('presale', [{ ...comanda, customername: 'Joana', products: [], payments: [] }])
  await open('40', 0)
  await rest()
  await terminal.scan('7891000000106')
  await reachBill('40', 4.5)
  await goToPayment()
  const saved = (await terminal.portal.records('presale')).find(({ identificator }) => identificator === '40')
  expect(saved?.customername).toBe('Joana')

  // The saved lines and the juice become one flat list, written to the Portal behind the
  // checkout's back while its bill still says 4,50.
  const products = [saved?.products, juice].flat()
  await terminal.portal.records('presale', [{ ...comanda, update: 'waiter', products }])
  await payCash('500', /0,50/)
  await terminal.see('ficou na comanda 40, para cobrar: 1 x SUCO.')
  await terminal.screenshot('comanda-late-order.png')
  await terminal.click('Ok')
  // The can was paid and is gone; only the juice of 10,00 remains. Since the guest owes again, the
  // gate must hold him.
  expect(await totalsOnPortal('40')).toEqual([10])
  await expect.poll(() => readGate('40'), PATIENT).toBe('C')
}, 120_000)

test('what was paid while the Portal alone was silent is closed there by the next synchronization', async () => {
  await open('41', 0)
  await terminal.scan('7891000000106')
  await reachBill('41', 4.5)
  await terminal.action('SAVE_PRESALE')
  await reachNewSale()
  await open('41', 4.5)
  await goToPayment()
  // The network stays up while every call to the Portal is dropped, which the terminal meets
  // differently from being offline. The rule has no end of its own and lasts until it is cleared
  // below.
  await terminal.portal.script({ path: '*', times: Number.POSITIVE_INFINITY, drop: true })
  await payCash('500', /0,50/)
  await terminal.portal.script()
  await terminal.synchronize()
  expect(await totalsOnPortal('41')).toEqual([undefined])
}, 120_000)

test('a sale brings its coupon, and for each piece a ticket of each kind', async () => {
  const tickets = { printWithdrawVia: true, individualizeProductsOnWithdrawVia: true }
  const coupons = { printExchangeCoupon: true, individualizeProductsOnExchangeCoupon: true }
  await terminal.portal.settings({ printer: { ...tickets, ...coupons } })
  await terminal.synchronize()
  await terminal.reach('HelperSettings', ({ printer }) => printer.printWithdrawVia)
  // Earlier slips are thrown away so that the ten jobs read below all come from this sale.
  terminal.printer.clear()
  await terminal.type('3*101')
  await terminal.press('Enter')
  await terminal.reachLines(1)
  await terminal.scan('2000045005006')
  await terminal.reachLines(2)
  await goToPayment()
  // 3 x 4,50 + 0,500 kg x 39,90 = 13,50 + 19,95 = 33,45, which leaves 6,55 from R$ 40,00.
  await payCash('4000', /6,55/)
  // Each job is reduced to its title and item. The drawer job matches nothing and becomes
  // undefined.
  const papers = (await terminal.printer.jobs(10)).map(({ lines }) =>
    lines
      .join('\n')
      .match(/^TOTAL|VIA DE RETIRADA|CUPOM DE TROCA|\S+ (UN|KG) x .+/gm)
      ?.join(': '),
  )
  // Three pieces give three tickets, but a weighed item gives one. With four of each kind, the
  // coupon and the drawer, that makes the ten jobs awaited.
  const items = [...Array(3).fill('1 UN x REFRIGERANTE LATA'), '0,500 KG x QUEIJO PRATO']
  const ticketsOf = (title: string) => items.map(item => `${title}: ${item}`)
  // The first job opens the drawer.
  const expected = [undefined, 'TOTAL', ...ticketsOf('VIA DE RETIRADA'), ...ticketsOf('CUPOM DE TROCA')]
  // Sorted on both sides, so the order of printing is not checked; sort puts undefined last in
  // both lists.
  expect(papers.sort()).toEqual(expected.sort())
}, 120_000)

test('a delivery order that arrives is printed with its forecast, its fee and its change', async () => {
  // The items are 2 x 4,50 + 10,00 = 19,00, and the fee of 5,00 makes 24,00. The fee is carried by
  // the first item as a surcharge, yet it must be printed on its own line and leave that item at
  // 9,00.
  const products = [
    {
      product_name: 'REFRIGERANTE LATA',
      product_unit: 'UN',
      quantity: 2,
      price: 4.5,
      total_surcharge: 5,
      prorated_delivery_fee: 5,
    },
    { product_name: 'ARROZ 5KG', product_unit: 'UN', quantity: 1, price: 10 },
  ]
  const order = { idpresale: 'order-58', identificator: '58', presaletype: 'delivery', totalpresale: 24 }
  const forecastdeliverydate = '2026-12-28 19:30:00'
  await terminal.portal.records('presale', [
    { ...order, forecastdeliverydate, products, payments: [{ value: 24, change: 6 }] },
  ])
  await terminal.portal.requests({ type: 'pedizapOrder', input: { ...order, autoPrint: true } })
  const paper = async () => (await terminal.printer.jobs()).at(-1)?.lines.join('\n')
  // Waiting for the forecast makes sure that the last job is this order before the other lines are
  // read from it.
  await expect.poll(paper, PATIENT).toMatch(/ENTREGA PREVISTA\s+28\/12\/2026 as 19:30/)
  expect(await paper()).toContain(
    [
      '001 REFRIGERANTE        2 UN X 4,50         9,00',
      '002 ARROZ 5KG           1 UN X 10,00       10,00',
      '                              Subtotal     19,00',
      '                       Taxa de entrega      5,00',
      '                                 TOTAL     24,00',
    ].join('\n'),
  )
  expect(await paper()).toMatch(/PAGO +24,00\s+RESTANTE +0,00\s+TROCO +6,00/)
}, 120_000)
