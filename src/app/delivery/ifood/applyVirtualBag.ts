/** A grocery order is picked in the store. Its virtual bag says what the customer really takes. */

import * as v from 'valibot'
import {
  flag,
  listOf,
  numberOrNull,
  numeric,
  parseJsonOrDefault,
  recordOf,
  text,
  textOrNull,
} from '@/helper/Function/lenientFields'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { toCents } from '@/sale/totals/splitCents'
import { type RawIFoodDetail, readIFoodDetail } from './IFoodOrderDetail'

/** Missing counts as 0; what is no number spoils the whole bag. */
const amount = v.fallback(v.nullish(numeric, 0), Number.NaN)
const measure = recordOf({ value: amount })

const BagEntry = recordOf({
  unavailable: flag,
  uniqueId: textOrNull,
  index: numberOrNull,
  name: text,
  ean: textOrNull,
  note: text,
  quantity: amount,
  weight: measure,
  product: recordOf({ isVariableWeight: flag, plu: textOrNull }),
  prices: recordOf({ grossValue: measure, salePriceKg: measure, unitValue: measure }),
})
const VirtualBag = recordOf({ bag: recordOf({ items: listOf(BagEntry) }) })
const Fees = recordOf({ deliveryFee: amount, additionalFees: amount, benefits: amount })

/** The items of a bag are rounded one by one. */
const ROUNDING_CENTS = 2

const toReais = (cents: number) => roundDecimals(cents / 100, 2)

/** Replaces the detail's items and totals by the bag's. Answers false, and changes nothing, for a bag that can't be used. */
export function applyVirtualBag(detail: RawIFoodDetail, virtualBag: unknown): boolean {
  const entries = v.parse(VirtualBag, virtualBag).bag.items
  const items = entries.flatMap((entry, position) => (entry.unavailable ? [] : [buildItem(entry, position)]))
  const isSound = entries.every(entry => entry.unavailable || entry.prices.grossValue.value >= 0)
  if (!items.length || !isSound || !items.every(item => item.quantity > 0)) return false

  const fees = v.parse(Fees, detail.total)
  const extras = fees.deliveryFee + fees.additionalFees - fees.benefits
  if (Number.isNaN(extras)) return false
  const subTotal = toReais(sumBy(items, item => toCents(item.totalPrice)))
  const orderAmount = roundDecimals(subTotal + extras, 2)

  const ordered = readIFoodDetail(detail).total.orderAmount
  detail.items = items
  detail.total = { ...parseJsonOrDefault(detail.total, {}), ...fees, subTotal, orderAmount }
  const isChanged = ordered !== null && Math.abs(toCents(orderAmount) - toCents(ordered)) > ROUNDING_CENTS
  if (isChanged) detail.customerAdjustedItems = true
  return true
}

function buildItem(entry: v.InferOutput<typeof BagEntry>, position: number) {
  const isWeighed = entry.product.isVariableWeight
  return {
    uniqueId: entry.uniqueId,
    index: entry.index ?? position,
    name: entry.name,
    quantity: isWeighed ? roundDecimals(entry.weight.value / 1000, 3) : entry.quantity,
    unit: isWeighed ? 'Kg' : 'UN',
    unitPrice: toReais((isWeighed ? entry.prices.salePriceKg : entry.prices.unitValue).value),
    totalPrice: toReais(entry.prices.grossValue.value),
    externalCode: entry.product.plu,
    ean: entry.ean,
    observations: entry.note,
    options: [],
  }
}

/** Without a usable bag the items of the last reading stay. Answers whether that reading had any. */
export function keepPreviousItems(detail: RawIFoodDetail, previous: RawIFoodDetail | null): boolean {
  if (!Array.isArray(previous?.items) || !previous.items.length) return false
  detail.items = previous.items
  detail.total = { ...parseJsonOrDefault(detail.total, {}), ...parseJsonOrDefault(previous.total, {}) }
  if (previous.customerAdjustedItems) detail.customerAdjustedItems = true
  return true
}
