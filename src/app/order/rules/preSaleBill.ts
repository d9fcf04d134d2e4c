/** A bill is made of the presales whose lines were read into the sale. */

import { sumBy } from '@/helper/Function/lists'
import { getSaleTotals } from '@/sale/state/getSaleTotals'
import { splitByLargestRemainder, toCents } from '@/sale/totals/splitCents'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'
import { PRESALETYPE_DEFAULT, type PreSaleType } from '@/type/sale'
import { withoutLines, withoutPayments } from './comandaRows'

export function getPreSaleType({ presaletype }: Pick<PreSale, 'presaletype'>): PreSaleType {
  return (presaletype || PRESALETYPE_DEFAULT) as PreSaleType
}

/** What a write sends as `lastUpdate`: the Portal refuses it when somebody else wrote since. */
export function getUpdateStamp({
  update,
  creation,
}: Pick<PreSaleRecord, 'update' | 'creation'>): string | number | null {
  return update || creation || null
}

/** A presale that is only selected, as in the manager, is not in the bill. */
export function isInBill({ preSaleListForPayment }: SceneSaleState, { idpresale }: PreSale): boolean {
  return preSaleListForPayment.some(preSale => preSale.idpresale === idpresale)
}

/** The sale's customer, note and seller are those of the bill's first presale; one that joined keeps its own. */
export function isFirstOfBill(sale: SceneSaleState, { idpresale }: PreSale): boolean {
  return (sale.preSaleListForPayment[0] ?? sale.selectedPreSale)?.idpresale === idpresale
}

/** The lines and payments of one presale of the bill; what was entered here belongs to the selected one. */
export function getShareOfBill(sale: SceneSaleState, { idpresale }: PreSale) {
  const selected = sale.selectedPreSale?.idpresale
  return {
    lines: sale.productList.filter(line => (line.idpresale || selected) === idpresale),
    payments: getPaymentsOf(sale.paymentList, idpresale, selected),
  }
}

/** What the sale has added to its presales since they were read. */
export function listLinesAddedHere({
  productList = [],
  preSaleListForPayment = [],
}: Partial<Pick<SceneSaleState, 'productList' | 'preSaleListForPayment'>>): SaleProduct[] {
  return withoutLines(
    productList,
    preSaleListForPayment.flatMap(({ asRead }) => asRead?.lines ?? []),
  )
}

/** The payments of one presale. Of one that pays others too it has its part. */
export function getPaymentsOf(payments: readonly SalePayment[], idpresale: string, selected?: string): SalePayment[] {
  return payments.flatMap(payment => {
    const { shares, ...whole } = payment
    if (!shares) return (payment.idpresale || selected) === idpresale ? [payment] : []
    const share = shares.find(other => other.idpresale === idpresale)
    if (!share) return []
    const { value, earned = 0 } = share
    return {
      ...whole,
      ...(whole.idcashierpayment && { idcashierpayment: `${whole.idcashierpayment}/${idpresale}` }),
      ...{ idpresale, value, received: value, change: 0, split_reference: idpresale },
      paymentmethod_discount: Math.max(0, earned),
      paymentmethod_surcharge: Math.max(0, -earned),
    }
  })
}

/** The payments less those parts of them that are counted elsewhere. */
export function withoutCountedPayments(payments: readonly SalePayment[], counted: readonly SalePayment[]) {
  return payments.flatMap(payment => {
    const parts = payment.shares?.flatMap(({ idpresale }) => getPaymentsOf([payment], idpresale)) ?? [payment]
    const left = withoutPayments(parts, counted)
    return left.length < parts.length ? left : payment
  })
}

/** What a payment takes off the bill, in cents: with what its method gave, and without what it took. */
const getWorth = ({ value, paymentmethod_discount, paymentmethod_surcharge }: Partial<SalePayment>) =>
  toCents(value) + toCents(paymentmethod_discount) - toCents(paymentmethod_surcharge)

/** What exceeds the selected presale pays the others of the bill; undefined while it is worth that one alone. */
export function sharePayment(sale: SceneSaleState, payment: Partial<SalePayment>): SalePayment['shares'] {
  const { selectedPreSale, preSaleListForPayment: bill } = sale
  if (!selectedPreSale || bill.length < 2) return undefined
  let left = getWorth(payment)
  const takeShare = (preSale: PreSale) => {
    const { lines, payments } = getShareOfBill(sale, preSale)
    const { totalFinal } = getSaleTotals({ productList: lines, paymentList: [] })
    // What the methods earned lies on the lines of the whole bill: each presale owes what it did before that.
    const earned = sumBy(lines, line =>
      line.cancelled
        ? 0
        : toCents(line.prorated_paymentmethod_discount) - toCents(line.prorated_paymentmethod_surcharge),
    )
    const cents = Math.min(left, Math.max(0, toCents(totalFinal) + earned - sumBy(payments, getWorth)))
    left -= cents
    return { idpresale: preSale.idpresale, cents }
  }
  const others = bill.filter(({ idpresale }) => idpresale !== selectedPreSale.idpresale)
  const shares = [selectedPreSale, ...others].map(takeShare).filter(({ cents }) => cents > 0)
  const [first] = shares
  if (!first || (shares.length === 1 && first.idpresale === selectedPreSale.idpresale)) return undefined
  // Rounded one by one, the presales may differ from the bill by a cent.
  first.cents += left
  const values = splitByLargestRemainder(
    toCents(payment.value),
    shares.map(({ cents }) => cents),
  )
  return shares.map(({ idpresale, cents }, index) => {
    const value = values[index] ?? 0
    return { idpresale, value: value / 100, earned: (cents - value) / 100 }
  })
}
