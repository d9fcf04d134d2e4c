/** A customer hands empty packaging in and gets a voucher for it. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { db } from '@/helper/Database/database'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { postReturnableReceipt } from '@/order/portal/returnableCalls'
import type { ProductRecord } from '@/type/database'
import { printVoucher, resetRoutineReturnable, setRoutineReturnable, showReturnableFailure } from './returnableRoutine'

/** Selects the packaging with this code, or the one in which the product with this code is sold. */
export function findReturnableProduct(code: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const product = await findPackaging(code)
    const codes = product ? await db.productcode.where({ idproduct: product.idproduct }).toArray() : []
    // Written also when nothing was found: product then becomes null, and an earlier selection
    // cannot be added in its place. plucode takes the code of type "plu", which may differ from
    // the one searched for, and is empty if the packaging has none.
    dispatch(setRoutineReturnable({ product, plucode: codes.find(({ codetype }) => codetype === 'plu')?.code ?? '' }))
    if (product) return
    const text = 'Não foi possível localizar um produto vasilhame com o código informado.'
    dispatch(dialogShow({ title: 'Produto não localizado', text }))
  }
}

/**
 * One code may lead to several products. They are tried in turn, and the first that is packaging
 * itself, or that links to packaging, wins. The linked product must have the type "returnable" as
 * well; otherwise the search goes on.
 */
async function findPackaging(code: string): Promise<ProductRecord | null> {
  for (const { idproduct } of await db.productcode.where({ code }).toArray()) {
    const product = await db.product.get(idproduct)
    if (product?.product_type === 'returnable') return product
    const packaging = product?.idproductreturnable ? await db.product.get(product.idproductreturnable) : null
    if (packaging?.product_type === 'returnable') return packaging
  }
  return null
}

/** Adds what stands in the fields. */
export function addReturnableItem(): AppThunk {
  return (dispatch, getState) => {
    // The rest object keeps the raw quantity as typed.quantity, which leaves the plain name free
    // for the parsed number below.
    const { product, plucode, note, productListIn, ...typed } = getState().SceneRoutineReturnable
    if (!product) {
      const text = 'Informe o produto antes de confirmar a operação.'
      return dispatch(dialogShow({ title: 'Produto não informado', text }))
    }
    const quantity = parsePositiveNumber(typed.quantity)
    if (quantity === null) {
      const text = 'Informe a quantidade antes de confirmar a operação.'
      return dispatch(dialogShow({ title: 'Quantidade não informada', text }))
    }
    const line = { product, plucode, productname: product.name, quantity, note }
    // Clearing the fields and appending the line happen in one update. The quantity returns to an
    // empty string because the field holds typed text, while the line holds a number.
    const cleared = { product: null, plucode: '', quantity: '', note: '' }
    dispatch(setRoutineReturnable({ ...cleared, productListIn: [...productListIn, line] }))
  }
}

/**
 * Saves the lines, prints the voucher under the sequential that the save returned, and then
 * empties the routine. If the save fails, these later steps are skipped and the lines stay.
 */
export function confirmReturnableReceipt(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const lines = getState().SceneRoutineReturnable.productListIn
    if (lines.length === 0) return showFastMessage('Informe os produtos.', 'warning')
    try {
      const sequential = await dispatch(underVeil('Registrando operação...', () => postReturnableReceipt(lines)))
      // Printing is not awaited, and printVoucher handles a rejected print itself, so a printer
      // failure does not report a saved reception as failed. It gets the lines read before the
      // request, which are the ones that were posted.
      dispatch(printVoucher(sequential, lines))
      dispatch(resetRoutineReturnable())
      showFastMessage('Operação realizada com sucesso!')
    } catch (error) {
      dispatch(showReturnableFailure(error))
    }
  }
}
