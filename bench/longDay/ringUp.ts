import { setTimeout as sleep } from 'node:timers/promises'
import { sumOf } from '../../src/app/helper/Function/lists'
import type { DocumentRecord } from '../../src/app/type/database'
import { lookAtSale, type SaleInView } from '../lookAtSale'
import type { Purchase } from './purchases'
import { METHODS } from './Tally'
import type { Till } from './Till'

const MEMBER = '24815360294'
const NOTE_CENTS = 2000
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
    if (listCash(sale).length > 0 && listCash(sale).length === sale.payments) {
      purchase = { ...planned, payments: [{ method: 'dinheiro', cents: planned.cents }] }
    }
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
  if (purchase.payments.some(({ method }) => method !== 'dinheiro')) count('com cartão')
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
  'STATUS_WAITING_PAYMENT_CHANGE',
]

const isAsking = ({ status, dialog, isBusy }: SaleInView) =>
  dialog !== null || (!isBusy && ASKING.includes(String(status)))

/** Such a sale is being finished, unless a power cut has left it to wait for a key. */
const isPaidAndOpen = ({ status, isUnpaid }: SaleInView) =>
  !isUnpaid && (status === 'STATUS_WAITING_PAYMENT_METHOD' || status === 'STATUS_WAITING_PAYMENT_VALUE')

const describe = ({ status, lines, payments, dialog }: SaleInView) => [status, lines, payments, dialog].join()

/** Waits until the screen has moved on from what was last answered, and rests on a question. */
async function waitForTurn({ terminal }: Till, answered?: SaleInView): Promise<SaleInView> {
  const deadline = performance.now() + PATIENCE_MS
  let last = ''
  let sameLooks = 0
  while (performance.now() < deadline) {
    const sale = await lookAtSale(terminal)
    const inView = JSON.stringify(sale)
    sameLooks = inView === last ? sameLooks + 1 : 0
    const hasMoved = !answered || describe(sale) !== describe(answered)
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
      await (product ? terminal.scan(product.code) : terminal.action('FINISH_SALE'))
      return 'scan'
    case 'STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION':
      if (purchase.isMember) await terminal.type(MEMBER)
      await terminal.press(purchase.isMember ? 'Enter' : 'Escape')
      return
    case 'STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT':
      await terminal.press('Escape')
      return
    case 'STATUS_WAITING_PAYMENT_METHOD':
    case 'STATUS_WAITING_PAYMENT_VALUE':
      if (sale.isUnpaid) return pay(till, purchase, sale)
  }
  await terminal.press('Enter')
}

/** The cents handed over in each cash payment of the sale. */
function listCash({ entries }: SaleInView): number[] {
  const amounts = entries.flatMap(entry => /R\$ ([\d.]+) \(caixa\)/.exec(entry)?.[1] ?? [])
  return amounts.map(amount => Math.round(Number(amount) * 100))
}

/** Cash is handed over in whole notes. */
const inNotes = (cents: number) => Math.ceil(cents / NOTE_CENTS) * NOTE_CENTS

async function pay({ terminal }: Till, purchase: Purchase, sale: SaleInView): Promise<'payment' | undefined> {
  const payment = purchase.payments[sale.payments - listCash(sale).length]
  if (!payment || Math.round(sale.total * 100) !== purchase.cents) {
    throw new Error(`A venda ${JSON.stringify(sale)} não é a compra ${JSON.stringify(purchase)}.`)
  }
  const isCash = payment.method === 'dinheiro'
  if (sale.status === 'STATUS_WAITING_PAYMENT_METHOD') await terminal.click(METHODS[payment.method])
  // A power cut has undone the card, and the screen still asks for the cash that followed it.
  else if (sale.isCard === isCash) await terminal.press('Escape')
  else {
    await terminal.type(String(isCash ? inNotes(payment.cents) : payment.cents))
    await terminal.press('Enter')
    if (payment === purchase.payments.at(-1)) return 'payment'
  }
}

function checkChange({ payments }: Purchase, sale: SaleInView): void {
  const { change } = sale
  const cash = payments.find(({ method }) => method === 'dinheiro')?.cents ?? 0
  const due = sumOf(listCash(sale)) - cash
  if (change !== null && Number(change.replace(/\D/g, '')) !== due) {
    throw new Error(`Troco de ${change} em vez de ${due} centavos.`)
  }
}
