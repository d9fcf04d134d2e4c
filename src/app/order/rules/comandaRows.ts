/** Adds and subtracts the lines and payments of a comanda, to which several checkouts and waiters write. */

import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'

/** What a bill gave or charged on a line was settled with that bill. */
const NO_ADJUSTMENTS = {
  unit_discount: 0,
  total_discount: 0,
  unit_surcharge: 0,
  total_surcharge: 0,
  unit_promotion: 0,
  total_promotion: 0,
  returnableDiscount: 0,
  returnableUsedQuantity: 0,
  returnableVouchers: [],
  prorated_service_fee: 0,
  prorated_paymentmethod_discount: 0,
  prorated_paymentmethod_surcharge: 0,
}

/** The lines less the others. Of one that holds more than its like, the rest stays. */
export function withoutLines(lines: readonly SaleProduct[], others: readonly SaleProduct[]): SaleProduct[] {
  const counts = new Map<string, number>()
  const count = ({ internal_uuid }: SaleProduct, quantity: number) =>
    counts.set(internal_uuid, (counts.get(internal_uuid) ?? 0) + quantity)
  for (const other of others) if (!other.cancelled) count(other, other.quantity)
  return lines.flatMap(line => {
    if (line.cancelled) return []
    const taken = Math.min(line.quantity, counts.get(line.internal_uuid) ?? 0)
    if (taken === 0) return [line]
    count(line, -taken)
    const quantity = roundDecimals(line.quantity - taken, 3)
    return quantity > 0 ? [{ ...line, ...NO_ADJUSTMENTS, quantity }] : []
  })
}

/** More of a line goes into that line: as a second one of its identity, the kitchen would take it for made. */
export function joinLines(lines: readonly SaleProduct[], added: readonly SaleProduct[]): SaleProduct[] {
  const isOf = (line: SaleProduct) => (other: SaleProduct) =>
    !other.cancelled && other.internal_uuid === line.internal_uuid
  const grown = lines.map(line => {
    const more = line.cancelled ? 0 : sumBy(added.filter(isOf(line)), ({ quantity }) => quantity)
    return more ? { ...line, quantity: roundDecimals(line.quantity + more, 3) } : line
  })
  return [...grown, ...added.filter(line => !lines.some(isOf(line)))]
}

/**
 * What the Portal holds now, and what was entered here since the last save, each once: also when that save had arrived, and
 * only its answer was lost. What others have billed meanwhile does not come back.
 */
export function withEnteredLines(
  there: readonly SaleProduct[],
  here: readonly SaleProduct[],
  known: readonly SaleProduct[],
): SaleProduct[] {
  const late = withoutLines(there, known)
  const entered = withoutLines(here, [...known, ...late])
  const getUnit = ({ comboInstanceUuid, internal_uuid }: SaleProduct) => comboInstanceUuid || internal_uuid
  const changedThere = new Set([...late, ...withoutLines(known, there)].map(getUnit))
  // What grew here alone stays whole: a combo's discount is that of all its parts.
  const grown = new Set(entered.map(getUnit).filter(unit => !changedThere.has(unit)))
  const isGrown = (line: SaleProduct) => !line.cancelled && grown.has(getUnit(line))
  const rest = entered.filter(line => !isGrown(line))
  const more = rest.map(({ idpresaleproduct: _, ...line }) => ({ ...line, internal_uuid: crypto.randomUUID() }))
  return [...there.filter(line => !isGrown(line)), ...here.filter(isGrown), ...more]
}

/** One that was taken by other software may have no identity: an equal one stands for it. */
const getPaymentId = ({ idcashierpayment, idpaymentmethod, value, card_nsu }: SalePayment) =>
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
