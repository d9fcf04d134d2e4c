import { roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { changeReturnedQuantity, restoreReturnLine } from '@/sale/engine/document/restoreReturnLine'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/**
 * The lines of a return with the entered goods, at what was paid for them. More than that sale had is refused: what the customer
 * takes in exchange would be paid out to him.
 */
export function returnSoldGoods(
  { productList, productListForReturn }: SceneSaleState,
  { idproduct, product_name, quantity }: SaleProduct,
): { productList: SaleProduct[]; index: number } | { refusal: string } {
  const lines = [...productList]
  let left = quantity
  let index = -1
  // Another line of the same goods may have cost more than those that were marked to come back.
  const markedFirst = productListForReturn.toSorted((a, b) => Number(b.selected ?? 0) - Number(a.selected ?? 0))
  for (const sold of markedFirst) {
    const sequential = Number(sold.sequential)
    if (sold.idproduct !== idproduct || !(sequential > 0)) continue
    const place = lines.findIndex(line => !line.cancelled && line.sequential_origin === sequential)
    const standing = lines[place]
    const back = standing?.quantity ?? 0
    const taken = Math.min(left, roundDecimals(sold.quantity - back, 6))
    if (taken <= 0) continue
    index = standing ? place : lines.length
    const total = roundDecimals(back + taken, 6)
    lines[index] = standing
      ? changeReturnedQuantity(standing, total, productListForReturn)
      : restoreReturnLine({ ...sold, quantity: total })
    left = roundDecimals(left - taken, 6)
  }
  if (left <= 0) return { productList: lines, index }
  const name = escapeHtml(product_name)
  return { refusal: `Não se devolve mais do que foi vendido: ${name}. Para vender, finalize a devolução.` }
}
