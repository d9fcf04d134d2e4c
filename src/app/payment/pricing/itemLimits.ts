/*
 * Decides whether a quantity can be sold at all, and whether a line stays within the limits set
 * for the terminal. The second check answers with the operator's message and takes the surcharge
 * of the whole line, which can be worked out here for a changed quantity.
 */
import type { SaleProduct } from '@/type/SaleProduct'
import { formatUpToDecimals } from './formatUpToDecimals'

export const MIN_ITEM_QUANTITY = 0.001
/**
 * Compared after rounding: 999999.4 still passes, 999999.5 does not.
 */
const MAX_ITEM_QUANTITY = 999_999

export interface ItemLimits {
  maxItemQuantity?: number | string | null
  maxItemTotal?: number | string | null
}

export function isValidItemQuantity(quantity: unknown): boolean {
  return (
    typeof quantity === 'number' &&
    Number.isFinite(quantity) &&
    quantity >= MIN_ITEM_QUANTITY &&
    Math.round(quantity) <= MAX_ITEM_QUANTITY
  )
}

/** Null when the line keeps the terminal's limits, else what the operator is told. */
export function checkItemLimits(
  quantity: number,
  price: number,
  { maxItemQuantity, maxItemTotal }: ItemLimits,
  surcharge = 0,
): string | null {
  // Quantity goes first, so a line over both limits is told about its quantity. Exactly the limit
  // is allowed.
  const quantityLimit = readLimit(maxItemQuantity)
  if (quantityLimit !== null && Number.isFinite(quantity) && quantity > quantityLimit) {
    return `Quantidade do item (${formatUpToDecimals(quantity, 3)}) acima do limite do caixa (${formatUpToDecimals(quantityLimit, 3)}). Confira a quantidade/peso e lance o item novamente`
  }
  const totalLimit = readLimit(maxItemTotal)
  if (totalLimit === null || !Number.isFinite(quantity) || !Number.isFinite(price)) return null
  // Goods and surcharge are rounded to cents separately: 0.333 at 10.00 with 0.50 gives 333 + 50 =
  // 383.
  const totalCents = Math.round(quantity * price * 100) + Math.round(surcharge * 100)
  if (totalCents <= Math.round(totalLimit * 100)) return null
  return `Valor do item (R$ ${formatUpToDecimals(totalCents / 100, 2)}) acima do limite do caixa (R$ ${formatUpToDecimals(totalLimit, 2)}). Confira a quantidade/peso e lance o item novamente`
}

/** Empty, 0 or unreadable means no limit. */
function readLimit(value: ItemLimits['maxItemTotal']): number | null {
  const limit = Number(value)
  return Number.isFinite(limit) && limit > 0 ? limit : null
}

/** The surcharge that the line would carry with another quantity. */
export function getItemSurchargeForQuantity(
  line: Pick<SaleProduct, 'quantity' | 'unit_surcharge' | 'total_surcharge'>,
  quantity: number,
): number {
  // Without a unit surcharge the total is divided: 3.00 on 2 pieces is 1.50 each, so 7.50 for 5. A
  // quantity of 0 gives 0 instead of a division by zero.
  const perUnit = line.unit_surcharge || (line.quantity > 0 ? (line.total_surcharge || 0) / line.quantity : 0)
  return perUnit * quantity
}
