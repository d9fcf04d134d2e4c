import { db } from '@/helper/Database/database'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SceneSaleState } from '@/type/SceneSale'
import { fetchPreSaleItems, IN_BACKGROUND } from './preSaleCalls'
import { isPortalOutOfReach } from './preSaleFailures'

/**
 * What vouchers and accounts have paid on comandas and parked sales that this terminal knows, but for those of the bill on
 * screen. The Portal takes it off the voucher or the account only once it is a sale, hours later.
 */
export async function readPaymentsOnOtherPreSales(
  { preSaleListForPayment: bill }: SceneSaleState,
  isMeant: (payment: SalePayment) => boolean,
): Promise<SalePayment[]> {
  const isElsewhere = ({ idpresale, consumedByDocument, paymentList }: PreSaleRecord) =>
    !consumedByDocument &&
    !bill.some(preSale => preSale.idpresale === idpresale) &&
    Boolean((paymentList as SalePayment[] | null)?.some(isMeant))
  const paid = await db.presale.filter(isElsewhere).toArray()
  return (await Promise.all(paid.map(readPayments))).flat().filter(isMeant)
}

/** No payments when the presale was billed elsewhere meanwhile. */
async function readPayments(preSale: PreSaleRecord): Promise<SalePayment[]> {
  try {
    return (await fetchPreSaleItems(preSale, IN_BACKGROUND)).paymentList
  } catch (error) {
    return isPortalOutOfReach(error) ? (preSale.paymentList as SalePayment[]) : []
  }
}
