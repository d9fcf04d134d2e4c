import * as v from 'valibot'
import {
  flag,
  listOf,
  number,
  numberOrNull,
  parseJsonOrDefault,
  recordOf,
  text,
  textOrNull,
} from '@/helper/Function/lenientFields'

const Item = recordOf({
  name: text,
  quantity: number,
  unit: text,
  unitPrice: number,
  totalPrice: number,
  externalCode: textOrNull,
  ean: textOrNull,
  observations: text,
  options: listOf(recordOf({ name: text, quantity: number, unit: text, price: number, externalCode: textOrNull })),
})

const Address = recordOf({
  streetName: text,
  streetNumber: text,
  formattedAddress: text,
  complement: text,
  reference: text,
  neighborhood: text,
  city: text,
  state: text,
  postalCode: text,
})

const PaymentMethod = recordOf({
  method: text,
  value: number,
  prepaid: flag,
  card: recordOf({ brand: text }),
  cash: recordOf({ changeFor: number }),
})

const Detail = recordOf({
  id: textOrNull,
  displayId: text,
  category: text,
  orderType: text,
  orderTiming: text,
  createdAt: textOrNull,
  schedule: recordOf({ deliveryDateTimeStart: textOrNull, deliveryDateTimeEnd: textOrNull }),
  merchant: recordOf({ id: textOrNull, name: text }),
  customer: recordOf({
    name: textOrNull,
    documentNumber: textOrNull,
    ordersCountOnMerchant: numberOrNull,
    phone: recordOf({ number: text, localizer: text }),
  }),
  items: listOf(Item),
  total: recordOf({
    subTotal: number,
    deliveryFee: number,
    additionalFees: number,
    benefits: number,
    orderAmount: numberOrNull,
  }),
  benefits: listOf(recordOf({ target: text, value: number })),
  payments: recordOf({ pending: number, methods: listOf(PaymentMethod) }),
  delivery: recordOf({ deliveredBy: text, deliveryDateTime: textOrNull, deliveryAddress: Address }),
  /** Set by the terminal when the picked goods come to another amount than the order. */
  customerAdjustedItems: flag,
})

/** An order as iFood sent it. It is stored whole, also what the terminal doesn't read. */
export type RawIFoodDetail = Record<string, unknown>

export type IFoodOrderDetail = v.InferOutput<typeof Detail>
export type IFoodOrderItem = IFoodOrderDetail['items'][number]

/** Reads a detail, raw or as the JSON text of a row, as far as it can be read. */
export function readIFoodDetail(detail: unknown): IFoodOrderDetail {
  return v.parse(Detail, parseJsonOrDefault(detail, {}))
}

/** The fields without which an order can't be served or billed. */
export function findUnreadableFields({ displayId, items, total }: IFoodOrderDetail): string[] {
  const isReadable = {
    displayId: displayId !== '',
    items: items.length > 0 && items.every(item => item.name && item.quantity > 0),
    'total.orderAmount': total.orderAmount !== null,
  }
  return Object.entries(isReadable).flatMap(([field, readable]) => (readable ? [] : [field]))
}
