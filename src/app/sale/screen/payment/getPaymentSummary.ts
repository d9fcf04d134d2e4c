/*
 * Turns the totals of a sale into labelled rows in a fixed order and drops the rows that are not
 * above zero. It only reads the state.
 */
import { roundDecimals } from '@/helper/Function/numbers'
import { sumComboDiscounts } from '@/payment/pricing/comboLines'
import type { SceneSaleState } from '@/type/SceneSale'

export interface PaymentSummaryRow {
  label: string
  value: number
  kind?: 'vip' | 'enhanced'
  /** Under the label. */
  hint?: string
}

/** The sums of the payment. What a combo saves lowers the sale's total and is no discount of its own. */
export function getPaymentSummary(sale: SceneSaleState): PaymentSummaryRow[] {
  // Taken off the items as well as the discount, so that a combo counts once: items of 100 and a
  // discount of 15, of which 10 come from combos, give a total of 90 and a discount of 5.
  const comboDiscounts = sumComboDiscounts(sale.productList)
  const rows: PaymentSummaryRow[] = [
    { label: 'Total da venda', value: sale.totalItems - comboDiscounts },
    { label: 'Total promoções', value: roundDecimals(sale.totalPromotion - sale.totalVipDiscount, 2) },
    { label: 'Desconto VIP', value: sale.totalVipDiscount, kind: 'vip', hint: 'Você economizou!' },
    { label: 'Total desconto', value: roundDecimals(sale.totalDiscount - comboDiscounts, 2) },
    { label: 'Taxa de entrega', value: sale.totalDeliveryFee },
    { label: 'Total acréscimo', value: sale.totalSurcharge - sale.totalDeliveryFee },
    { label: 'Total pago', value: sale.totalReceived },
    { label: 'Total restante', value: sale.totalRemaining, kind: 'enhanced' },
    { label: 'Total de troco', value: sale.totalChange, kind: 'enhanced' },
  ]
  // Kept even at zero. The texts must equal the labels above.
  const always = ['Total da venda', 'Total pago']
  return rows.filter(({ label, value }) => value > 0 || always.includes(label))
}
