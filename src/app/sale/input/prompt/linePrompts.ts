/*
 * Builds the value entries for a single product: its price, quantity, weight, discount and
 * surcharge. Price, quantity and weight are first written into the sale state, and then a thunk
 * that gets only `close` confirms them; discount and surcharge are handed to their thunks
 * directly. The first three look at the focused product, the other two at the chosen line. Names
 * are escaped before they go into the entry, so a `<` in a name stays text.
 */
import type { AppState } from '@/core/store'
import type { ValueGetterRequest } from '@/core/valueGetter/valueGetter'
import { db } from '@/helper/Database/database'
import {
  getUnitDecimals,
  isFractionalProduct,
  isManualFractionalProduct,
  isWeighedLine,
} from '@/helper/Function/product/units'
import { escapeHtml } from '@/helper/Function/text'
import { applyItemDiscount, cancelItemDiscountEntry } from '@/sale/engine/discount/itemDiscount'
import { applyItemSurcharge, cancelItemSurchargeEntry } from '@/sale/engine/discount/itemSurcharge'
import { confirmProductPrice } from '@/sale/item/confirmProductPrice'
import { confirmProductQuantity } from '@/sale/item/confirmProductQuantity'
import { confirmProductWeight } from '@/sale/item/confirmProductWeight'
import { isSoldByWeight } from '@/sale/item/isSoldByWeight'
import { resetProduct } from '@/sale/item/resetProduct'
import { getFocusedSaleProduct } from '@/sale/state/getFocusedSaleProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getValueUnit, type PromptTools, type StatusPrompts, switchValueUnit } from './promptTools'

/**
 * Keyed by the product's unit. A unit that isn't listed, or none at all, gets 'Peso do produto'.
 */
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
    // The price has to be in the state before the confirmation runs, since the thunk isn't given
    // it.
    onConfirm: (productPrice: number) => {
      dispatch(updateSaleReducer({ productPrice }))
      dispatch(confirmProductPrice(close))
    },
    onCancel: closeAnd(resetProduct),
  }),
  [is.STATUS_WAITING_PRODUCT_QUANTITY]: prompt => {
    const { productList, selectedProductListEditingIndex } = prompt.sale
    // With no line being edited the index becomes -1, which finds nothing, and the quantity is
    // asked in whole numbers.
    const line = productList[selectedProductListEditingIndex ?? -1]
    const decimals = getUnitDecimals(line?.unit)
    // Answers at once where no fraction is possible. Otherwise the product may have to be read
    // from the database, and the builder returns a promise.
    if (!line || decimals === 0) return askQuantity(prompt, 0)
    // Cans are counted, also where their unit is the litre.
    return isSoldInParts(line).then(isInParts => askQuantity(prompt, isInParts ? decimals : 0))
  },
  // Unlike a quantity, a weight always accepts decimals: a unit that has 0 of them gets 3, so
  // 1.234 can be entered.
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
    // The bare number goes on; whether 10 means 10% or R$ 10 is kept in `typeOfValueEntered`,
    // which the symbol switches.
    onConfirm: (value: number) => dispatch(applyItemDiscount(value, close)),
    onCancel: closeAnd(cancelItemDiscountEntry),
  }),
  // Uses the unit as it stands: this entry offers no switch on its symbol.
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
  // A line of the sale carries `product_name`, a product that isn't in it yet carries `name`.
  const name = product && ('product_name' in product ? product.product_name : product.name)
  return { name: name ? escapeHtml(name) : null, unit: product?.unit, price: product?.price }
}

function askQuantity({ sale, state, dispatch, close, closeAnd }: PromptTools, decimal: number): ValueGetterRequest {
  return {
    title: 'Quantidade do produto',
    decimal,
    submultipleInput: isManualFractionalProduct(getFocusedSaleProduct(sale) ?? {}),
    extraText: getProduct(state).name,
    onConfirm: (productQuantity: number) => {
      dispatch(updateSaleReducer({ productQuantity }))
      dispatch(confirmProductQuantity(close))
    },
    onCancel: closeAnd(resetProduct),
  }
}

/** A line of whole units doesn't know it, but its product does. */
async function isSoldInParts(line: SaleProduct): Promise<boolean> {
  // A weighed line needs no lookup. It ends as undefined, like a product that the database doesn't
  // have, and both count as sold in parts. A can in litres is found, is neither weighed nor
  // fractional, and gives false: its quantity takes 0 decimals.
  const product = isWeighedLine(line) ? undefined : await db.product.get(line.idproduct)
  return !product || isSoldByWeight(product) || isFractionalProduct(product)
}

/** The line that gets a discount or a surcharge. */
function getChosenLine({ productList, selectedProductListIndex, selectedProductInternalUuid }: SceneSaleState) {
  // The uuid goes first because it names the line itself, while an index depends on the order of
  // the list. The index serves only when no line has that uuid.
  const line = productList.find(({ internal_uuid }) => internal_uuid === selectedProductInternalUuid)
  return line ?? productList[selectedProductListIndex ?? -1]
}

/** A combo gets its discount as a whole, under its own name. */
function describeLine(sale: SceneSaleState): string | null {
  const line = getChosenLine(sale)
  // `||` lets an empty combo name fall through to the product's own name.
  return line ? escapeHtml(line.comboName || line.product_name) : null
}
