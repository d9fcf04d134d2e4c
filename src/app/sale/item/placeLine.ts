import type { AppState } from '@/core/store'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { checkItemLimits, getItemSurchargeForQuantity, isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { perUnit } from '@/sale/totals/perUnit'
import type { SaleProduct } from '@/type/SaleProduct'
import { OPERATION_SALE_RETURN, SALEMODEL_CATALOG } from '@/type/sale'
import { returnSoldGoods } from './returnSoldGoods'

type PlacedLine = { productList: SaleProduct[]; index: number; alteredProductIndexList: number[] }

/** The sale's lines with the new one: at the end, or as more of an equal line. */
export function placeLine(
  { SceneSale, HelperSettings }: AppState,
  line: SaleProduct,
): PlacedLine | { refusal: string } {
  const { productList, alteredProductIndexList } = SceneSale
  const { general } = HelperSettings
  if (SceneSale.operation === OPERATION_SALE_RETURN) {
    return { ...returnSoldGoods(SceneSale, line), alteredProductIndexList }
  }
  const mayAccumulate = general.accumulateProductQuantity && !isMarketplaceSale(SceneSale)
  // At a table, what the Portal already has is read again and again: more of it is a line of its own.
  const isSent = (other: SaleProduct) => general.saleModel === SALEMODEL_CATALOG && Boolean(other.idpresale)
  const equalIndex = mayAccumulate ? productList.findIndex(other => isSameGoods(other, line) && !isSent(other)) : -1
  const equalLine = productList[equalIndex]
  if (!equalLine) {
    const index = productList.length
    return {
      productList: [...productList, line],
      index,
      alteredProductIndexList: addIndex(alteredProductIndexList, index),
    }
  }

  const quantity = roundDecimals(equalLine.quantity + line.quantity, 6)
  if (!isValidItemQuantity(quantity)) return { refusal: 'Quantidade inválida para o produto' }
  const surcharge = getItemSurchargeForQuantity(equalLine, quantity)
  const refusal = checkItemLimits(quantity, equalLine.price, general, surcharge)
  if (refusal) return { refusal }

  const grownLine = {
    ...equalLine,
    quantity,
    // A discount in reais stays what was given.
    unit_discount: perUnit(equalLine.total_discount, quantity),
    unit_surcharge: perUnit(equalLine.total_surcharge, quantity),
    unit_promotion: perUnit(equalLine.total_promotion, quantity),
  }
  const lastIndex = productList.length - 1
  if (!general.moveAccumulatedProductToEnd || equalIndex === lastIndex) {
    return {
      productList: productList.with(equalIndex, grownLine),
      index: equalIndex,
      alteredProductIndexList: addIndex(alteredProductIndexList, equalIndex),
    }
  }
  const moveIndex = (index: number) => (index === equalIndex ? lastIndex : index > equalIndex ? index - 1 : index)
  return {
    productList: [...productList.toSpliced(equalIndex, 1), grownLine],
    index: lastIndex,
    alteredProductIndexList: addIndex(alteredProductIndexList.map(moveIndex), lastIndex),
  }
}

const addIndex = (indexes: readonly number[], index: number) => [...new Set([...indexes, index])]

/** Equal goods at an equal price, prepared alike, so that one line can stand for both. */
function isSameGoods(line: SaleProduct, added: SaleProduct): boolean {
  return (
    line.idproduct === added.idproduct &&
    (parseNumber(line.price_before_wholesale) ?? line.price) === added.price &&
    !line.cancelled &&
    // A merged scale label would lose its code, and the same label could enter twice.
    line.entry_method !== 'scale_label' &&
    added.entry_method !== 'scale_label' &&
    (line.note || '') === (added.note || '') &&
    (line.customer_name || '') === (added.customer_name || '') &&
    JSON.stringify(line.complements ?? {}) === JSON.stringify(added.complements ?? {}) &&
    !isFromServiceOrder(line) &&
    // More of it was not sold there, nor at its discounts.
    !line.sequential_origin &&
    ![line, added].some(either => isComboItem(either) || isPizzaItem(either))
  )
}
