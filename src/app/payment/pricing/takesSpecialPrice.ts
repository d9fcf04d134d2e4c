import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import type { SaleProduct } from '@/type/SaleProduct'
import { isComboItem } from './comboLines'

/** Whether a line may get a VIP or a wholesale price: nobody and nothing else has set what it costs. */
export function takesSpecialPrice(line: SaleProduct): boolean {
  return (
    !line.cancelled &&
    !line.is_wholesale &&
    !line.verantis_benefit_applied &&
    (line.price_before_manual_edit ?? null) === null &&
    !isFromServiceOrder(line) &&
    !isComboItem(line) &&
    !isPizzaItem(line)
  )
}
