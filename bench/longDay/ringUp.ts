import { setTimeout as sleep } from 'node:timers/promises'
import { sumOf } from '../../src/app/helper/Function/lists'
import type { DocumentRecord } from '../../src/app/type/database'
import type { Terminal } from '../../test/terminal'
import { lookAtSale, type SaleInView } from '../lookAtSale'
import type { Product, Purchase } from './purchases'
import { METHODS, type Method } from './Tally'
import type { Till } from './Till'

const MEMBER = '24815360294'
/** The seller, by her CPF. */
const SELLER = '52998224725'
const NOTE_CENTS = 2000
const KEEP_ON_VOUCHER = 'v'
const HAND_OUT = 'd'
const LOOK_MS = 40
const LOOKS_AT_PAID_SALE = 40
const PATIENCE_MS = 60_000
/** Enough to ring a purchase up several times over. */
const MOST_STEPS = 100

/** The power fails so long after the first line is scanned, or the last amount entered. */
export type PowerCut = { after: 'scan' | 'payment'; ms: number }

/**
 * Takes a purchase to its end from wherever the sale stands, and adds it to the tally. The customer stays through a power
 * cut, so he must be charged exactly once.
 */
export async function ringUp(till: Till, planned: Purchase, cut?: PowerCut): Promise<void> {
  const { terminal, tally, count } = till
  let purchase = planned
  let comingCut = cut
  let sale = await waitForTurn(till)
  for (let steps = 0; ; steps += 1) {
    const isEmpty = sale.status === 'STATUS_WAITING_PRODUCT' && sale.lines === 0 && sale.dialog === null
    if (isEmpty && steps > 0 && (await countDocuments(till)) > tally.documents) break
    if (steps > MOST_STEPS) throw new Error(`A venda não termina: ${JSON.stringify(sale)}`)
    // Cash comes last. Where it stands alone, a power cut has undone the card before it, and the customer pays in cash.
    if (sale.payments > 0 && sale.payments === sale.cash.length) {
      purchase = { ...planned, payments: [{ method: 'dinheiro', cents: planned.cents }] }
    }
    for (const nsu of sale.pendingCards) till.pendingCards.add(nsu)
    const step = await doNext(till, purchase, sale)
    if (comingCut && comingCut.after === step) {
      await sleep(comingCut.ms)
      comingCut = undefined
      await cutPower(till)
      sale = await waitForTurn(till)
    } else sale = await waitForTurn(till, sale)
  }
  await terminal.reach('HelperLoading', ({ show }) => !show)
  tally.addSale(purchase.payments)
  count('vendas')
  if (purchase.hasPromotion) count('com promoção')
  if (purchase.isMember) count('do clube')
  const isPaidBy = (...methods: readonly Method[]) => purchase.payments.some(({ method }) => methods.includes(method))
  if (isPaidBy(...till.cards)) count('com cartão')
  if (isPaidBy('pix-qr')) count('com Pix')
  if (isPaidBy('vale-troca')) count('com vale-troca')
}

/** Rings a purchase up as far as the question how it is paid. */
export async function goToPayment(till: Till, purchase: Purchase): Promise<void> {
  let sale = await waitForTurn(till)
  while (sale.status !== 'STATUS_WAITING_PAYMENT_METHOD') {
    await doNext(till, purchase, sale)
    sale = await waitForTurn(till, sale)
  }
}

export async function cutPower({ terminal, count }: Till): Promise<void> {
  await terminal.kill()
  count('quedas de energia')
  await terminal.start()
  await terminal.reach('SceneSale', ({ saleStatus }) => saleStatus !== null)
}

async function countDocuments({ terminal }: Till): Promise<number> {
  return (await terminal.rows<DocumentRecord>('document')).filter(({ document_number }) => document_number).length
}

const ASKING = [
  'STATUS_WAITING_PRODUCT',
  'STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION',
  'STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT',
  'STATUS_SHOWING_PROMOTION_SUMARY',
  'STATUS_WAITING_PAYMENT_METHOD',
  'STATUS_WAITING_PAYMENT_VALUE',
  'STATUS_WAITING_QRCODE_PAYMENT',
  'STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT',
  'STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER',
  'STATUS_WAITING_PAYMENT_CHANGE',
  // What some shops ask besides.
  'STATUS_WAITING_USER_SELLER',
  'STATUS_WAITING_CUSTOMER_CPFCNPJ',
  'STATUS_CONFIRMING_DOCUMENT_PRINT',
  'STATUS_CONFIRMING_EXCHANGECOUPON_PRINT',
  'STATUS_CONFIRMING_WITHDRAWVIA_PRINT',
]

const isAsking = ({ status, dialog, isBusy }: SaleInView) =>
  dialog !== null || (!isBusy && ASKING.includes(String(status)))

/**
 * Whether the sale is paid and still open. It is being finished then, unless a power cut has left it to wait for a key.
 */
const isPaidAndOpen = ({ status, isUnpaid }: SaleInView) =>
  !isUnpaid && (status === 'STATUS_WAITING_PAYMENT_METHOD' || status === 'STATUS_WAITING_PAYMENT_VALUE')

const describe = ({ status, lines, payments, dialog }: SaleInView) => [status, lines, payments, dialog].join()

/** Between the answer about a voucher and its payment the methods are on the screen, and take no key. */
const isVoucherPaying = (answered: SaleInView, { status, payments }: SaleInView) =>
  String(answered.status).includes('EXCHANGE_VOUCHER') &&
  status === 'STATUS_WAITING_PAYMENT_METHOD' &&
  payments === answered.payments

/** Waits until the screen has moved on from what was last answered, and rests on a question. */
async function waitForTurn({ terminal }: Till, answered?: SaleInView): Promise<SaleInView> {
  const deadline = performance.now() + PATIENCE_MS
  let last = ''
  let sameLooks = 0
  while (performance.now() < deadline) {
    const sale = await lookAtSale(terminal)
    const inView = JSON.stringify(sale)
    sameLooks = inView === last ? sameLooks + 1 : 0
    const hasMoved = !answered || (describe(sale) !== describe(answered) && !isVoucherPaying(answered, sale))
    if (hasMoved && isAsking(sale) && sameLooks >= (isPaidAndOpen(sale) ? LOOKS_AT_PAID_SALE : 1)) return sale
    last = inView
    await sleep(LOOK_MS)
  }
  throw new Error(`A venda parou em ${last}`)
}

async function doNext(till: Till, purchase: Purchase, sale: SaleInView): Promise<PowerCut['after'] | undefined> {
  const { terminal } = till
  checkChange(purchase, sale)
  const product = purchase.products[sale.lines]
  switch (sale.dialog === null && sale.status) {
    case 'STATUS_WAITING_PRODUCT':
      await (product ? enterProduct(terminal, product) : terminal.action('FINISH_SALE'))
      return 'scan'
    case 'STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION':
      if (purchase.isMember) await terminal.type(MEMBER)
      await terminal.press(purchase.isMember ? 'Enter' : 'Escape')
      return
    case 'STATUS_WAITING_USER_SELLER':
      await terminal.type(SELLER)
      await terminal.press('Enter')
      return
    case 'STATUS_WAITING_CUSTOMER_CPFCNPJ':
    case 'STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT':
      await terminal.press('Escape')
      return
    case 'STATUS_WAITING_QRCODE_PAYMENT':
      await terminal.portal.records('pixpayment', [{ idpixpayment: String(sale.pixCharge), status: 'approved' }])
      return 'payment'
    case 'STATUS_WAITING_PAYMENT_METHOD':
    case 'STATUS_WAITING_PAYMENT_VALUE':
    case 'STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT':
    case 'STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER':
      if (sale.isUnpaid) return pay(till, purchase, sale)
  }
  await terminal.press('Enter')
}

export async function enterProduct(terminal: Terminal, { quantity, code }: Product): Promise<void> {
  if (!quantity) return terminal.scan(code)
  await terminal.type(quantity)
  await terminal.action('MULTIPLY_PRODUCT')
  await terminal.type(code)
  await terminal.press('Enter')
}

/** As the shop's people type it: the digits alone, or with the comma. */
export function writeAmount({ shop }: Till, cents: number): string {
  return shop.settings.general?.useCommaForCents ? (cents / 100).toFixed(2).replace('.', ',') : String(cents)
}

/** Cash is handed over in whole notes. */
const inNotes = (cents: number) => Math.ceil(cents / NOTE_CENTS) * NOTE_CENTS

async function pay(till: Till, purchase: Purchase, sale: SaleInView): Promise<'payment' | undefined> {
  const { terminal } = till
  const payment = purchase.payments[sale.payments - sale.cash.length]
  if (!payment || Math.round(sale.total * 100) !== purchase.cents) {
    throw new Error(`A venda ${JSON.stringify(sale)} não é a compra ${JSON.stringify(purchase)}.`)
  }
  const { method, cents, voucher, refund } = payment
  const isLast = payment === purchase.payments.at(-1)
  switch (sale.status) {
    case 'STATUS_WAITING_PAYMENT_METHOD':
      await terminal.click(METHODS[method])
      return
    case 'STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER':
      await terminal.press(refund ? HAND_OUT : KEEP_ON_VOUCHER)
      return 'payment'
    case 'STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT':
      await terminal.type(String(voucher?.number))
      await terminal.press('Enter')
      return isLast && voucher?.cents === cents ? 'payment' : undefined
  }
  // A power cut has undone the card, and the screen still asks for the cash that followed it.
  if (sale.method !== method) await terminal.press('Escape')
  else {
    await terminal.type(writeAmount(till, method === 'dinheiro' ? inNotes(cents) : cents))
    await terminal.press('Enter')
    if (isLast && method !== 'pix-qr') return 'payment'
  }
}

function checkChange({ payments }: Purchase, sale: SaleInView): void {
  const { change } = sale
  const cash = payments.find(({ method }) => method === 'dinheiro')?.cents ?? 0
  const due = sumOf(sale.cash) - cash
  if (change !== null && Number(change.replace(/\D/g, '')) !== due) {
    throw new Error(`Troco de ${change} em vez de ${due} centavos.`)
  }
}
