/**
 * The total of a closing counts the payments of its shift's documents; the drawer holds what was taken and given back at
 * it. The two differ by payments that one cashier takes and another one counts or gives back. Each of these has a page in
 * the book, a row for every drawer that had to do with it: together they hold what the payment is worth. What belongs to
 * no other cashier has no page, as in an ordinary sale.
 */

import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getKnownOpenCashier } from '@/helper/Function/cashier/openCashier'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { groupBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { namePreSale } from '@/order/rules/getPreSaleWords'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { SavedSale } from '@/sale/state/savedSale'
import type { OrderMoney } from '@/type/CashierRow'
import type { CashierControlRecord, DocumentRecord, DrawerPaymentRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'
import type { SalePayment } from '@/type/SalePayment'
import type { SceneSaleState } from '@/type/SceneSale'
import { readCountedPayments } from './readShiftPayments'

interface Booking {
  /** The document that holds the payments. */
  document?: DocumentRecord
  /** What a payment is worth from now on; 0 once the customer has it back. */
  worthOf?: (payment: SalePayment) => number
}

/**
 * Books what these payments are worth: the difference lies in the drawer that is open here. Booked twice, it says the same.
 * Never throws: the money has changed hands already.
 */
export async function bookPayments(
  state: Pick<AppState, 'HelperSettings'>,
  sale: SavedSale,
  payments: readonly SalePayment[],
  { document, worthOf = ({ value }) => value }: Booking = {},
): Promise<void> {
  try {
    const cashier = payments.length > 0 ? await getKnownOpenCashier(state) : null
    if (!cashier) return
    await db.transaction('rw', db.drawerpayment, async () => {
      for (const payment of payments) {
        await bookPayment(cashier.idcashiercontrol, payment, worthOf(payment), nameOrder(sale, payment, document))
      }
    })
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** Books what the document of a sale counts and another cashier took, and all that a budget was paid with. */
export async function bookFinishedSale(
  state: Pick<AppState, 'HelperSettings'>,
  sale: SceneSaleState,
  document: DocumentRecord,
): Promise<void> {
  const cashier = await getKnownOpenCashier(state)
  const isBooked = ({ idcashiercontrol, shares }: SalePayment) =>
    document.operation === 'budget' || shares || idcashiercontrol !== cashier?.idcashiercontrol
  await bookPayments(state, sale, sale.paymentList.filter(isBooked), { document })
}

async function bookPayment(here: string, payment: SalePayment, worth: number, name: string): Promise<void> {
  const { idcashierpayment, idcashiercontrol: taker, idpaymentmethod, type, value } = payment
  if (!idcashierpayment || !taker) return
  // With the rows of its parts, which lay on several comandas until one sale counted them all.
  const page = await db.drawerpayment.where('idcashierpayment').startsWith(idcashierpayment).toArray()
  const own = page.filter(({ idcashiercontrol }) => idcashiercontrol === here)
  const others = page.filter(row => !own.includes(row))
  const write = (idcashiercontrol: string, amount: number, order = name) =>
    db.drawerpayment.put({ idcashierpayment, idcashiercontrol, idpaymentmethod, name: order, amount })

  const isFromElsewhere = taker !== here && !others.some(({ idcashiercontrol }) => idcashiercontrol === taker)
  if (isFromElsewhere) await write(taker, value)
  const heldElsewhere = sumAmounts(others, ({ amount }) => amount) + (isFromElsewhere ? value : 0)
  const difference = roundDecimals(worth - heldElsewhere, 2)
  if (page.length === 0 && !isFromElsewhere && difference === 0) return
  await db.drawerpayment.bulkDelete(own.map(row => [row.idcashierpayment, row.idcashiercontrol]))
  // Of a card that goes back nothing leaves this drawer: the slip lies where it was charged.
  await write(here, type === 'cash' ? difference : Math.max(0, difference), worth === 0 ? own[0]?.name : name)
}

/** "Comanda 12", "NFC-e 118", or "Venda das 14:05" while the sale is open. */
function nameOrder(
  { preSaleListForPayment: bill = [], preSaleTerm = '', saleStartedAt }: SavedSale,
  { idpresale }: SalePayment,
  document?: DocumentRecord,
): string {
  const preSale = bill.find(other => other.idpresale === idpresale)
  if (preSale) return namePreSale(preSale, preSaleTerm)
  if (!document) return `Venda${saleStartedAt ? ` das ${dateLibrary(saleStartedAt).format('HH:mm')}` : ' em aberto'}`
  const kind = document.operation === 'budget' ? 'Orçamento' : document.model === '65' ? 'NFC-e' : 'Venda'
  return `${kind} ${document.document_number ?? ''}`.trim()
}

/** The amounts by which the drawer of a cashier and its total differ, for its closing to name them. */
export async function readOrderMoney(
  cashier: CashierControlRecord,
  settings: StoredSettings['cashier'],
): Promise<OrderMoney[]> {
  const { idcashiercontrol } = cashier
  const rows = await db.drawerpayment.where({ idcashiercontrol }).toArray()
  const counted = rows.length > 0 ? await readCountedPayments(cashier, settings) : []
  const totals = groupBy(counted, ({ idcashierpayment }) => idcashierpayment)
  const differences = rows.flatMap(row => {
    const total = sumAmounts(totals.get(row.idcashierpayment) ?? [], ({ total_payment }) => total_payment)
    return explainDifference(row, total)
  })
  const byOrder = groupBy(differences, ({ name, idpaymentmethod, reason }) => `${reason} ${idpaymentmethod} ${name}`)
  return [...byOrder.values()]
    .map(([first, ...others]) => ({ ...first, amount: sumAmounts([first, ...others], ({ amount }) => amount) }))
    .sort((one, other) => one.name.localeCompare(other.name, 'pt-BR', { numeric: true }))
}

/** `total` is what the documents of the shift count of the payment. */
function explainDifference({ idpaymentmethod, name, amount }: DrawerPaymentRecord, total: number): OrderMoney[] {
  const held = Math.max(0, amount)
  return (
    [
      { reason: 'taken', amount: held - total },
      { reason: 'counted', amount: total - held },
      { reason: 'paid-back', amount: -amount },
    ] as const
  )
    .filter(({ amount }) => amount > 0)
    .map(({ reason, amount }) => ({ idpaymentmethod, name, reason, amount: roundDecimals(amount, 2) }))
}
