/** An order as 99Food sends it. Amounts are in cents. */

import * as v from 'valibot'
import {
  listOf,
  number,
  numberOrNull,
  parseJsonOrDefault,
  recordOf,
  text,
  textOrNull,
} from '@/helper/Function/lenientFields'

/**
 * Rounds to whole cents, so 899.6 becomes 900, and a value the number schema rejects counts as 0
 * instead of failing the whole order.
 */
const cents = v.fallback(v.pipe(number, v.transform(Math.round)), 0)

const Promotion = recordOf({ promo_discount: cents, shop_subside_price: cents })

/**
 * Kept as a plain object because both schemas are built from it: SubItem takes it as it is, an
 * order item spreads it and adds sub_item_list. Sub-items have no such list, so nesting is read
 * one level deep. total_price may be null, which keeps a missing total apart from a total of zero.
 */
const ITEM_FIELDS = {
  app_item_id: textOrNull,
  mdu_id: textOrNull,
  name: text,
  amount: number,
  sales_type: text,
  weight: number,
  weight_unit: text,
  sku_price: cents,
  total_price: numberOrNull,
  remark: textOrNull,
  promo_list: v.fallback(v.nullable(v.array(Promotion)), null),
  promotion_detail: Promotion,
}
const SubItem = recordOf(ITEM_FIELDS)

const Detail = recordOf({
  order_id: textOrNull,
  pickup_code: textOrNull,
  /** Seconds since the epoch. */
  create_time: number,
  delivery_type: number,
  shop: recordOf({ shop_id: textOrNull }),
  order_items: listOf(recordOf({ ...ITEM_FIELDS, sub_item_list: listOf(SubItem) })),
  price: recordOf({ delivery_price: cents, customer_need_paying_money: numberOrNull }),
  change_for: cents,
  pay_type: textOrNull,
  remark: textOrNull,
  user_name: textOrNull,
  receive_address: recordOf({
    name: textOrNull,
    first_name: textOrNull,
    last_name: textOrNull,
    calling_code: textOrNull,
    phone: textOrNull,
    poi_address: textOrNull,
    house_number: textOrNull,
    complement: textOrNull,
    district: textOrNull,
    city: textOrNull,
    postal_code: textOrNull,
  }),
})

export type Food99OrderDetail = v.InferOutput<typeof Detail>
export type Food99DetailItem = v.InferOutput<typeof SubItem>

/** Reads a detail, raw or as the JSON text of a row, as far as it can be read. */
export function readFood99Detail(detail: unknown): Food99OrderDetail {
  // The default of {} still goes through Detail, so the caller gets the full shape filled with
  // nulls, zeros and empty lists.
  return v.parse(Detail, parseJsonOrDefault(detail, {}))
}
