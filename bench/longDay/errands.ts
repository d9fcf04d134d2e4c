/** What an operator does besides plain selling. Each begins and ends on an empty sale, and keeps the tally. */

import { setTimeout as sleep } from 'node:timers/promises'
import { waitFor } from '../../test/operator/ShellProcess'
import type { Terminal } from '../../test/terminal'
import { choosePurchase, type Purchase, payWithVoucher } from './purchases'
import { cutPower, enterProduct, goToPayment, type PowerCut, ringUp, writeAmount } from './ringUp'
import { METHODS, type Voucher } from './Tally'
import type { Till } from './Till'

const PATIENCE_MS = 60_000

export async function enter(terminal: Terminal, text: string): Promise<void> {
  await terminal.type(text)
  await terminal.press('Enter')
}

async function reachEmptySale(terminal: Terminal): Promise<void> {
  await terminal.reach(
    'SceneSale',
    sale => sale.saleStatus === 'STATUS_WAITING_PRODUCT' && !sale.productList.length && !sale.selectedPreSale,
  )
  await terminal.reach('HelperLoading', ({ show }) => !show)
}

/** After a power cut the operator looks whether the movement is in the history, and else repeats it. */
export async function moveCash(till: Till, operation: 'bleed' | 'reinforcement', cutMs?: number): Promise<void> {
  const { terminal, dice, tally } = till
  const cents = dice.between(1, operation === 'bleed' ? Math.floor(tally.drawer / 2) : 5000)
  await terminal.action('CASHIER_MOVEMENT')
  await terminal.page.waitForSelector('.moveType .btn:focus')
  if (operation === 'bleed') await terminal.press('ArrowRight')
  await terminal.press('Enter')
  await terminal.press('Enter')
  await terminal.page.waitForSelector('.paymentMethod .btn:focus')
  await terminal.press('Enter')
  await enter(terminal, writeAmount(till, cents))
  await terminal.press('Enter')
  const countMoved = async () => (await terminal.rows('cashiercontrolmovement')).length
  const movedBefore = await countMoved()
  await terminal.press('Enter')
  if (cutMs !== undefined) {
    await sleep(cutMs)
    await cutPower(till)
    // The wizard stands open again, at its beginning.
    if ((await terminal.state('HelperCashierMovement')).visible) await terminal.press('Escape')
    if ((await countMoved()) === movedBefore) return moveCash(till, operation)
  }
  await terminal.reach('HelperCashierMovement', ({ visible, saving }) => !visible && !saving)
  await reachEmptySale(terminal)
  tally.moved[operation] += cents
  till.count(operation === 'bleed' ? 'sangrias' : 'reforços')
}

/** Sells one product, and takes it back for cash however it was paid. */
export async function sellAndTakeBack(till: Till): Promise<void> {
  const { terminal, tally } = till
  const purchase = choosePurchase(till, 'single', tally.drawer < 2000 ? 'cash' : undefined)
  await ringUp(till, purchase)
  await chooseReturn(terminal, 'd')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_CPFCNPJ')
  await enter(terminal, '11144477735')
  await terminal.reachStatus('STATUS_WAITING_CUSTOMER_NAME')
  await enter(terminal, 'Rita')
  await finishReturn(till)
  tally.addReturn(purchase.cents, 'cash')
}

/** Sells one product, and takes it back for a voucher. */
export async function sellForVoucher(till: Till): Promise<Voucher> {
  const { terminal, tally } = till
  const { cents, ...purchase } = choosePurchase(till, 'single')
  await ringUp(till, { cents, ...purchase })
  await chooseReturn(terminal, 'v')
  await finishReturn(till)
  tally.addReturn(cents, 'voucher')
  const returns = (await terminal.rows('document')).filter(({ return_type }) => return_type === 'exchange-voucher')
  const numbers = returns.map(({ document_number }) => String(document_number))
  return { number: numbers.sort().at(-1) ?? '', cents }
}

async function chooseReturn(terminal: Terminal, refund: 'd' | 'v'): Promise<void> {
  await chooseLastSale(terminal, 'START_SALE_RETURN')
  await terminal.reachStatus('STATUS_CONFIRMING_PRODUCTS_FOR_RETURN')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_CHOOSING_RETURN_TYPE')
  await terminal.press(refund)
}

async function finishReturn({ terminal, count }: Till): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_CONFIRMING_FINISH_DOCUMENT')
  await terminal.press('Enter')
  if ((await terminal.state('HelperSettings')).printer.askBeforePrinting) {
    await terminal.reachStatus('STATUS_CONFIRMING_DOCUMENT_PRINT')
    await terminal.press('Enter')
  }
  await reachEmptySale(terminal)
  count('devoluções')
}

/** Pays with the voucher until nothing is left of it. Then it must not pay once more. */
export async function spendVoucher(till: Till, voucher: Voucher, cut?: PowerCut): Promise<void> {
  const { terminal, dice } = till
  while (voucher.cents > 0) {
    const purchase = payWithVoucher(choosePurchase(till, 'any'), voucher, dice.chance(0.5))
    await ringUp(till, purchase, cut)
    const [{ cents, refund = 0 }] = purchase.payments
    voucher.cents -= cents + refund
  }
  const purchase = choosePurchase(till, 'single', 'cash')
  await goToPayment(till, purchase)
  await terminal.click(METHODS['vale-troca'])
  await terminal.reachStatus('STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT')
  await enter(terminal, voucher.number)
  await terminal.see(/vale-troca já utilizado em outra venda/i)
  await ringUp(till, purchase)
}

/** The cash goes back by hand, the card by its reversal. */
export async function sellAndCancel(till: Till): Promise<void> {
  const { terminal, tally } = till
  const purchase = choosePurchase(till, 'any')
  await ringUp(till, purchase)
  await chooseLastSale(terminal, 'CANCEL_SALE')
  await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
  await terminal.press('Enter')
  await terminal.see('Venda cancelada com sucesso!', PATIENCE_MS)
  await reachEmptySale(terminal)
  tally.cancelSale(purchase.payments)
  till.count('cancelamentos')
}

async function chooseLastSale(terminal: Terminal, action: string): Promise<void> {
  await terminal.action(action)
  await terminal.see(/a venda.* a ser (devolvida|cancelada)/i)
  await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length > 0)
  await terminal.press('Enter')
}

async function openComanda(terminal: Terminal, number: string, lines: number): Promise<void> {
  await terminal.action('START_PRESALE')
  await terminal.reachStatus('STATUS_WAITING_PRESALE_IDENTIFICATOR')
  await enter(terminal, number)
  await reachComanda(terminal, number, lines)
}

async function reachComanda(terminal: Terminal, number: string, lines: number): Promise<void> {
  await terminal.reach(
    'SceneSale',
    sale =>
      sale.selectedPreSale?.identificator === number &&
      sale.saleStatus === 'STATUS_WAITING_PRODUCT' &&
      sale.productList.length === lines,
  )
  await terminal.reach('HelperLoading', ({ show }) => !show)
}

/** What is served at one checkout is paid at the other. */
export async function serveComanda(
  { terminal }: Till,
  number: string,
  { products }: Purchase,
  served = 0,
): Promise<void> {
  await openComanda(terminal, number, served)
  for (const [index, product] of products.entries()) {
    await enterProduct(terminal, product)
    await terminal.reachLines(served + index + 1)
  }
  await terminal.action('SAVE_PRESALE')
  await reachEmptySale(terminal)
}

/** A checkout that has seen a comanda can bill it while its line is down. */
export async function lookIntoComanda({ terminal }: Till, number: string, { products }: Purchase): Promise<void> {
  await openComanda(terminal, number, products.length)
  await terminal.action('SAVE_PRESALE')
  await reachEmptySale(terminal)
}

export async function billComanda(till: Till, number: string, purchase: Purchase, cut?: PowerCut): Promise<void> {
  await openComanda(till.terminal, number, purchase.products.length)
  await ringUp(till, purchase, cut)
  till.count('comandas')
}

/** Bills a comanda without a network, from the list of those that the checkout has seen. */
export async function billComandaOffline(till: Till, number: string, purchase: Purchase): Promise<void> {
  const { terminal } = till
  await terminal.action('MANAGE_PRESALE_DEFAULT')
  await terminal.page.waitForSelector('.PreSaleListPanel input:focus')
  await terminal.type(number)
  await terminal.reach('SceneSale', ({ selectedPreSale }) => selectedPreSale?.identificator === number)
  await terminal.press('Enter')
  await reachComanda(terminal, number, purchase.products.length)
  await ringUp(till, purchase)
  till.count('comandas')
}

/** The stand-in's orders, and what each is worth to the store: a fee for the marketplace's own rider is not. */
export const ORDERS = {
  ifood: { number: '1001', cents: 2590, scene: '/IFoodManager', table: 'ifoodorder' },
  food99: { number: '4712', cents: 899, scene: '/Food99Manager', table: 'food99order' },
} as const

/** An order rings at both checkouts, and the first of them bills it. It is found by its customer's name. */
export async function billOrder(tills: readonly Till[], method: keyof typeof ORDERS, name: string): Promise<void> {
  const [{ terminal, tally, count }] = tills
  await acceptOrder(tills, method, name)
  await confirm(terminal, 'Gerar cupom fiscal')
  await terminal.see('Imprimir cupom fiscal', PATIENCE_MS)
  await terminal.reach('HelperLoading', ({ show }) => !show)
  tally.addSale([{ method, cents: ORDERS[method].cents }])
  count('pedidos')
  await Promise.all(tills.map(till => goTo(till.terminal, '/Sale', 'INFORME O PRODUTO')))
}

/** Answers the order's id. */
export async function acceptOrder(tills: readonly Till[], method: keyof typeof ORDERS, name: string): Promise<string> {
  const [{ terminal }] = tills
  const { number, scene, table } = ORDERS[method]
  await Promise.all(tills.map(till => goTo(till.terminal, scene, 'Pedidos d')))
  const customer = method === 'ifood' ? { customer: { name } } : { receive_address: { name } }
  const id = await terminal.portal.order(number, customer)
  await Promise.all(tills.map(till => receiveOrder(till.terminal, table, id)))
  await terminal.click(`Cliente: ${name}`)
  if (method === 'ifood') {
    await confirm(terminal, 'Confirmar pedido')
    await terminal.see('Iniciar preparo', PATIENCE_MS)
  }
  return id
}

async function confirm(terminal: Terminal, button: string): Promise<void> {
  await terminal.click(button)
  await terminal.see('Deseja')
  await terminal.click('Confirmar')
}

/** Waits for the order, and closes the dialog that announces it. */
async function receiveOrder(terminal: Terminal, table: string, id: string): Promise<void> {
  let calmLooks = 0
  await waitFor(async () => {
    await sleep(100)
    const order = (await terminal.rows(table)).find(row => row[`id${table}`] === id)
    const isAsked = (await terminal.state('HelperDialog')).dialogs.length > 0
    if (isAsked) await terminal.press('Enter')
    calmLooks = !isAsked && order ? calmLooks + 1 : 0
    // It opens once nothing has been touched for two seconds.
    return calmLooks >= 25
  }, PATIENCE_MS)
}

export async function goTo(terminal: Terminal, scene: string, title: string): Promise<void> {
  await terminal.evaluate(address => window._history?.push(address), scene)
  await terminal.see(title)
}
