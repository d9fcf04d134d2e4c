/*
 * Turns an earlier purchase into entries for the current sale. Each item is first resolved to an
 * entry or to a reason for skipping it, and only the complete list goes on to be added, so a
 * failed lookup adds nothing. The skipped items are counted by reason and told in one message,
 * handed over as a callback to the step that adds the products.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { getErrorMessage } from '@/helper/Function/errors'
import { findItemProduct } from '@/helper/Function/product/localProducts'
import { isServiceKind } from '@/helper/Function/product/serviceKind'
import { isPizzaSize } from '@/order/rules/isPizzaSize'
import {
  checkProductStock,
  STOCK_STATUS_INSUFFICIENT,
  STOCK_STATUS_UNVERIFIED,
  warnStockUnverified,
} from '@/payment/portal/stockCheck'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { addProductsInSequence } from '@/sale/item/addProductsInSequence'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { CustomerPurchase } from '@/type/orders'
import type { SaleEntry } from '@/type/SaleProduct'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { showOrderFailure } from './customerOrderViews'

/** Why an item is not repeated, in the order in which the operator reads it. */
const SKIPPED = ['sem cadastro', 'sem estoque', 'pizza (monte de novo no caixa)'] as const
/**
 * A string is a reason and an object is an entry; the filter in `repeatCustomerPurchase` relies on
 * that difference.
 */
type Finding = SaleEntry | (typeof SKIPPED)[number]

/** Adds the items of an earlier purchase at today's prices, and says what it left out. */
export function repeatCustomerPurchase({ items }: CustomerPurchase): AppThunk<Promise<void>> {
  const repeat: AppThunk<Promise<void>> = async (dispatch, getState) => {
    if (items.length === 0) return showFastMessage('Esta compra não possui itens para repetir.', 'warning')

    const { stock } = getState().HelperSettings
    const checksStock = stock.active && stock.preventOutOfStockSale
    const findings: Finding[] = []
    const lookUp = async () => {
      // One item at a time, so the findings, and the lines made from them, keep the order of the
      // purchase.
      for (const item of items) findings.push(await findEntry(item, checksStock))
    }
    try {
      // The veil is shown only when stock is checked; without that the lookup runs uncovered.
      await (checksStock ? dispatch(underVeil('Verificando disponibilidade...', lookUp)) : lookUp())
    } catch (error) {
      const message = getErrorMessage(error) || 'Não foi possível consultar o estoque dos produtos. Tente novamente.'
      return dispatch(showOrderFailure(message, '', 'Falha ao verificar disponibilidade'))
    }
    const entries = findings.filter(finding => typeof finding !== 'string')
    // Leaves before the sale status changes, and this message stands in place of the list of
    // reasons.
    if (!entries.length) return showFastMessage('Nenhum item desta compra está disponível para repetir.', 'warning')
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    await dispatch(addProductsInSequence(entries, () => tellSkipped(findings)))
  }
  // A second call while the first still runs joins it under this name, so a double tap adds the
  // items once.
  return runSaleCommand(repeat, { joinAs: 'repeatCustomerPurchase' })
}

/**
 * The first check that fails gives the reason, so their order matters: a size of pizza priced 0 is
 * reported as a pizza, not as "sem cadastro".
 */
async function findEntry(item: CustomerPurchase['items'][number], checksStock: boolean): Promise<Finding> {
  const { idproduct, productreference, productname, quantity } = item
  const product = await findItemProduct({ idproduct, idproductcode: productreference, product_name: productname })
  // The negated comparison also catches a missing or NaN quantity, not just zero and below.
  if (product === false || !product.active || !(quantity > 0)) return 'sem cadastro'
  if (await isPizzaSize(product.idproduct)) return 'pizza (monte de novo no caixa)'
  // A product whose price is typed at each sale would leave for nothing.
  if (!(product.price > 0)) return 'sem cadastro'
  if (checksStock && !isServiceKind(product.item_kind)) {
    const { status } = await checkProductStock(product.idproduct, quantity)
    if (status === STOCK_STATUS_INSUFFICIENT) return 'sem estoque'
    // An unverified stock only warns; the item is still repeated.
    if (status === STOCK_STATUS_UNVERIFIED) warnStockUnverified()
  }
  // The old price is not passed on: the entry carries the product as it is registered now.
  return { product, quantity, entryMethod: 'imported' }
}

function tellSkipped(findings: readonly Finding[]): void {
  const parts = SKIPPED.flatMap(reason => {
    // A reason without items yields an empty array, which `flatMap` drops. Two unknown products
    // and one pizza give "2 sem cadastro, 1 pizza (monte de novo no caixa)".
    const { length } = findings.filter(finding => finding === reason)
    return length ? `${length} ${reason}` : []
  })
  if (parts.length) showFastMessage(`Itens não repetidos: ${parts.join(', ')}.`, 'warning')
}
