import type { AppState } from '@/core/store'
import { getUnitDecimals, isManualFractionalProduct } from '@/helper/Function/product/units'
import { escapeHtml } from '@/helper/Function/text'
import { applyItemDiscount, cancelItemDiscountEntry } from '@/sale/engine/discount/itemDiscount'
import { applyItemSurcharge, cancelItemSurchargeEntry } from '@/sale/engine/discount/itemSurcharge'
import { confirmProductPrice } from '@/sale/item/confirmProductPrice'
import { confirmProductQuantity } from '@/sale/item/confirmProductQuantity'
import { confirmProductWeight } from '@/sale/item/confirmProductWeight'
import { resetProduct } from '@/sale/item/resetProduct'
import { getFocusedSaleProduct } from '@/sale/state/getFocusedSaleProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getValueUnit, type StatusPrompts, switchValueUnit } from './promptTools'

const WEIGHT_TITLES: Record<string, string | undefined> = {
  MT: 'Metragem do produto',
  LT: 'Mililitragem do produto',
  ML: 'Mililitragem do produto',
}

export const LINE_PROMPTS = {
  [is.STATUS_WAITING_PRODUCT_PRICE]: ({ state, dispatch, close, closeAnd }) => ({
    title: 'Preço do produto',
    money: true,
    decimal: 2,
    value: getProduct(state).price,
    extraText: getProduct(state).name,
    onConfirm: (productPrice: number) => {
      dispatch(updateSaleReducer({ productPrice }))
      dispatch(confirmProductPrice(close))
    },
    onCancel: closeAnd(resetProduct),
  }),
  [is.STATUS_WAITING_PRODUCT_QUANTITY]: ({ sale, state, dispatch, close, closeAnd }) => ({
    title: 'Quantidade do produto',
    // A product on its way in is asked for its weight, where it is sold in parts; what is asked for here are pieces.
    decimal: sale.selectedProductListEditingIndex === null ? 0 : getUnitDecimals(getProduct(state).unit),
    submultipleInput: isManualFractionalProduct(getFocusedSaleProduct(sale) ?? {}),
    extraText: getProduct(state).name,
    onConfirm: (productQuantity: number) => {
      dispatch(updateSaleReducer({ productQuantity }))
      dispatch(confirmProductQuantity(close))
    },
    onCancel: closeAnd(resetProduct),
  }),
  [is.STATUS_WAITING_PRODUCT_WEIGHT]: ({ sale, state, dispatch, close, closeAnd }) => ({
    title: WEIGHT_TITLES[getProduct(state).unit ?? ''] ?? 'Peso do produto',
    decimal: getUnitDecimals(getProduct(state).unit) || 3,
    submultipleInput: isManualFractionalProduct(getFocusedSaleProduct(sale) ?? {}),
    extraText: getProduct(state).name,
    onConfirm: (productQuantity: number) => {
      dispatch(updateSaleReducer({ productQuantity }))
      dispatch(confirmProductWeight(close))
    },
    onCancel: closeAnd(resetProduct),
  }),
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE]: ({ sale, dispatch, close, closeAnd }) => ({
    title: 'Desconto no produto',
    ...getValueUnit(sale),
    extraText: describeLine(sale),
    onClickSymbol: closeAnd(() => switchValueUnit(sale)),
    onConfirm: (value: number) => dispatch(applyItemDiscount(value, close)),
    onCancel: closeAnd(cancelItemDiscountEntry),
  }),
  [is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE]: ({ sale, dispatch, close, closeAnd }) => ({
    title: 'Acréscimo no produto',
    ...getValueUnit(sale),
    extraText: describeLine(sale),
    onConfirm: (value: number) => dispatch(applyItemSurcharge(value, close)),
    onCancel: closeAnd(cancelItemSurchargeEntry),
  }),
} satisfies StatusPrompts

/** The product that a question is about: a line of the sale, or one on its way into it. */
function getProduct({ SceneSale }: AppState) {
  const product = getFocusedSaleProduct(SceneSale)
  const name = product && ('product_name' in product ? product.product_name : product.name)
  return { name: name ? escapeHtml(name) : null, unit: product?.unit, price: product?.price }
}

/** The line that gets a discount or a surcharge. */
function getChosenLine({ productList, selectedProductListIndex, selectedProductInternalUuid }: SceneSaleState) {
  const line = productList.find(({ internal_uuid }) => internal_uuid === selectedProductInternalUuid)
  return line ?? productList[selectedProductListIndex ?? -1]
}

/** A combo gets its discount as a whole, under its own name. */
function describeLine(sale: SceneSaleState): string | null {
  const line = getChosenLine(sale)
  return line ? escapeHtml(line.comboName || line.product_name) : null
}
