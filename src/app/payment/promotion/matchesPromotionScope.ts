import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import type { ConditionOutcome, PromotionRule } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'
import { names, sharesTag } from './lineMatches'

type ConditionProducts = Pick<ConditionOutcome, 'conditionProductIds'>

/** Whether a result of a promotion is meant for this line. Combos, service orders and pizzas have prices of their own. */
export function matchesPromotionScope(line: SaleProduct, result: PromotionRule, outcome?: ConditionProducts): boolean {
  return isTarget(line, result, outcome) && !isComboItem(line) && !isFromServiceOrder(line) && !isPizzaItem(line)
}

function isTarget(line: SaleProduct, { rule, way, inputs }: PromotionRule, outcome?: ConditionProducts): boolean {
  switch (rule) {
    case 'product_discount':
      return isNamed(line, inputs)
    case 'product_condition_discount':
      return outcome?.conditionProductIds.includes(line.idproduct) ?? false
    case 'product_tags_discount':
      return sharesTag(line, inputs?.producttag)
    case 'product_price': {
      if (way === 'product_tags') return sharesTag(line, inputs?.producttag)
      const isOtherPriceType = inputs?.pricetype === (line.is_wholesale ? 'default' : 'wholesale')
      return way === 'specific_product' && !isOtherPriceType && isNamed(line, inputs)
    }
    default:
      return false
  }
}

/** Unlike in a condition, an empty list of codes restricts nothing. */
function isNamed(line: SaleProduct, inputs: PromotionRule['inputs']): boolean {
  if (!names(inputs?.idproduct, line.idproduct)) return false
  return !Array.isArray(inputs?.codes) || inputs.codes.length === 0 || names(inputs.codes, line.product_code)
}
