import { joinLines, withoutLines, withoutPayments } from '@/order/rules/comandaRows'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { cachePreSaleItems, getCachedPreSale } from './preSaleCache'
import { fetchComanda, IN_BACKGROUND, postPreSaleChange } from './preSaleCalls'

interface OpenSale {
  lines: readonly SaleProduct[]
  payments: readonly SalePayment[]
  /** The lines go back as they were read. Else they are paid. */
  isGivenUp?: boolean
}

/**
 * Takes the open sale out of a presale: what others have brought is what the Portal holds, less what was last read or
 * saved here. Answers their lines. A paid presale that has none is deleted.
 */
export async function takeOutOfPreSale(preSale: PreSale, sale: OpenSale): Promise<SaleProduct[]> {
  const { idpresale, presaletype, asRead } = preSale
  const there = await fetchComanda(preSale, IN_BACKGROUND)
  if (!there) return []
  const read = asRead?.lines ?? []
  const known = (await getCachedPreSale(idpresale))?.productList ?? read
  const late = withoutLines(there.lines, [...known, ...withoutLines(sale.lines, known)])
  const request = { idpresale, presaletype, lastUpdate: there.lastUpdate }
  if (!sale.isGivenUp && late.length === 0) {
    await postPreSaleChange('/presale/delete', request)
    return late
  }
  const lines = joinLines(sale.isGivenUp ? read : [], late)
  const payments = withoutPayments(there.payments, sale.payments)
  const data = { products: lines.map(withSerializedPizzaSnapshot), payments }
  const stamp = await postPreSaleChange('/presale/update', { ...request, data })
  await cachePreSaleItems({ ...there.listed, ...stamp }, lines, payments)
  return late
}
