/** A bill is made of the presales whose lines were read into the sale. */

import type { SalePayment } from '@/type/SalePayment'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'
import { PRESALETYPE_DEFAULT, type PreSaleType } from '@/type/sale'

export function getPreSaleType({ presaletype }: Pick<PreSale, 'presaletype'>): PreSaleType {
  return (presaletype || PRESALETYPE_DEFAULT) as PreSaleType
}

/** What a write sends as `lastUpdate`: the Portal refuses it when somebody else wrote since. */
export function getUpdateStamp({ update, creation }: PreSale): string | number | null {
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

/** The numbers of all its presales, as the head of the sale shows them. */
export function getBillNumbers({ preSaleListForPayment: bill, preSaleIdentificator }: SceneSaleState): string | null {
  return bill.length > 1 ? bill.map(({ identificator }) => identificator).join(', ') : preSaleIdentificator
}

/** The lines and payments of one presale of the bill; what was entered here belongs to the selected one. */
export function getShareOfBill(sale: SceneSaleState, { idpresale }: PreSale) {
  const isOwn = (row: { idpresale?: string | null }) => (row.idpresale || sale.selectedPreSale?.idpresale) === idpresale
  return { lines: sale.productList.filter(isOwn), payments: sale.paymentList.filter(isOwn) }
}

/** The payments less one equal payment for each of the others. */
export function withoutPayments(payments: readonly SalePayment[], others: readonly SalePayment[]): SalePayment[] {
  const identify = ({ idpaymentmethod, value, card_nsu }: SalePayment) =>
    `${idpaymentmethod} ${value} ${card_nsu ?? ''}`
  const remaining = [...payments]
  for (const other of others) {
    const index = remaining.map(identify).lastIndexOf(identify(other))
    if (index >= 0) remaining.splice(index, 1)
  }
  return remaining
}
