/**
 * A comanda lies at the Portal, and several checkouts and waiters write to it. What others did meanwhile is found as in
 * version control: `base` is what Portal and checkout last agreed on, `here` what the open sale has of it, and `there` what
 * the Portal answers now.
 */

import { roundDecimals } from '@/helper/Function/numbers'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'

export interface Comanda {
  lines: readonly SaleProduct[]
  payments: readonly SalePayment[]
}

/** The base, as the last reading or save has left it in the local copy. */
export const getBase = (copy: Pick<PreSaleRecord, 'productList' | 'paymentList'> | null): Comanda => ({
  lines: copy?.productList ?? [],
  payments: copy?.paymentList ?? [],
})

export interface Changes<Row> {
  added: Row[]
  removed: Row[]
}

type Without<Row> = (rows: readonly Row[], others: readonly Row[]) => Row[]

/** What others have done since. What was done here as well is one change, not two: the save that told it got no answer. */
export function compareComanda(base: Comanda, here: Comanda, there: Comanda, identify = getLineId) {
  const without: Without<SaleProduct> = (lines, others) => withoutLines(lines, others, identify)
  return {
    lines: compare(without, base.lines, here.lines, there.lines),
    payments: compare(withoutPayments, base.payments, here.payments, there.payments),
  }
}

export const isUntouched = ({ lines, payments }: ReturnType<typeof compareComanda>) =>
  [lines.added, lines.removed, payments.added, payments.removed].every(rows => rows.length === 0)

function compare<Row>(
  without: Without<Row>,
  base: readonly Row[],
  here: readonly Row[],
  there: readonly Row[],
): Changes<Row> {
  return {
    added: without(without(there, base), without(here, base)),
    removed: without(without(base, there), without(base, here)),
  }
}

const getLineId = ({ internal_uuid }: SaleProduct) => internal_uuid

/** What a bill gave or charged on a line was settled with that bill. */
const NO_ADJUSTMENTS = {
  unit_discount: 0,
  total_discount: 0,
  unit_surcharge: 0,
  total_surcharge: 0,
  unit_promotion: 0,
  total_promotion: 0,
  prorated_service_fee: 0,
}

/** The lines less the others. Of one that holds more than its like, the rest stays. */
export function withoutLines(lines: readonly SaleProduct[], others: readonly SaleProduct[], identify = getLineId) {
  const counts = new Map<string, number>()
  const count = (line: SaleProduct, quantity: number) =>
    counts.set(identify(line), (counts.get(identify(line)) ?? 0) + quantity)
  for (const other of others) if (!other.cancelled) count(other, other.quantity)
  return lines.flatMap(line => {
    if (line.cancelled) return []
    const taken = Math.min(line.quantity, counts.get(identify(line)) ?? 0)
    if (taken === 0) return [line]
    count(line, -taken)
    const quantity = roundDecimals(line.quantity - taken, 3)
    return quantity > 0 ? [{ ...line, ...NO_ADJUSTMENTS, quantity }] : []
  })
}

/** One that was taken by other software may have no identity: an equal one stands for it. */
export const getPaymentId = ({ idcashierpayment, idpaymentmethod, value, card_nsu }: SalePayment) =>
  idcashierpayment || `${idpaymentmethod} ${value} ${card_nsu ?? ''}`

/** The payments less the others. */
export function withoutPayments(payments: readonly SalePayment[], others: readonly SalePayment[]): SalePayment[] {
  const left = others.map(getPaymentId)
  return payments.filter(payment => {
    const index = left.indexOf(getPaymentId(payment))
    if (index >= 0) left.splice(index, 1)
    return index < 0
  })
}
