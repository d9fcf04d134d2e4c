/**
 * A guest who names himself for his prices alone wants no CPF on his coupon. What his comanda tells of him lies on its lines,
 * with the id of the comanda: a waiter may move them to another guest's.
 */

import { getPriceMember } from '@/sale/state/saleCustomer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'

export function markPriceMember(
  sale: SceneSaleState,
  { idpresale }: Pick<PreSale, 'idpresale'>,
): Pick<SaleProduct, 'presale_member'> {
  const member = getPriceMember(sale)
  return member ? { presale_member: `${idpresale}/${member}` } : {}
}

export function findPriceMember(
  lines: readonly SaleProduct[],
  { idpresale }: Pick<PreSale, 'idpresale'>,
): string | null {
  const mark = lines.find(line => line.presale_member?.startsWith(`${idpresale}/`))?.presale_member
  return mark?.slice(idpresale.length + 1) ?? null
}
