import type { AppThunk } from '@/core/store'
import { roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { restoreReturnLine } from '@/sale/engine/document/restoreReturnLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ProductRecord } from '@/type/database'
import { OPERATION_SALE_RETURN } from '@/type/sale'
import { refuseEntry } from './refuseEntry'

/**
 * What is entered in a return comes back at what was paid for it, and never more of it than that sale had: an article that
 * the customer takes in exchange is not paid out besides. False when refused; null outside a return.
 */
export function returnSoldGoods({ idproduct, name }: ProductRecord, quantity: number): AppThunk<boolean | null> {
  return (dispatch, getState) => {
    const { operation, productList, productListForReturn } = getState().SceneSale
    if (operation !== OPERATION_SALE_RETURN) return null

    const soldLines = productListForReturn.filter(line => line.idproduct === idproduct && Number(line.sequential) > 0)
    const lines = [...productList]
    let left = quantity
    let selectedProductListIndex = 0
    for (const sold of soldLines) {
      const place = lines.findIndex(line => !line.cancelled && line.sequential_origin === Number(sold.sequential))
      const standing = lines[place]
      const back = standing?.quantity ?? 0
      const taken = Math.min(left, sold.returnable_quantity - back)
      if (!(taken > 0)) continue
      const line = restoreReturnLine({ ...sold, quantity: roundDecimals(back + taken, 6) })
      selectedProductListIndex = standing ? place : lines.length
      lines[selectedProductListIndex] = standing ? { ...line, internal_uuid: standing.internal_uuid } : line
      left = roundDecimals(left - taken, 6)
    }
    if (left > 0) {
      dispatch(
        refuseEntry(`Não se devolve mais do que foi vendido: ${escapeHtml(name)}. Para vender, finalize a devolução.`),
      )
      return false
    }
    dispatch(updateSaleReducer({ productList: lines, selectedProductListIndex }))
    return true
  }
}
