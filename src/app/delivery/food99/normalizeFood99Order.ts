import { buildKitchenNote } from '@/delivery/order/buildKitchenNote'
import type { DeliveryOrder, DeliveryOrderItem, DeliveryOrderTotal } from '@/delivery/order/DeliveryOrder'
import { sumBy } from '@/helper/Function/lists'
import type { Food99OrderRecord } from '@/type/database'
import { type Food99DetailItem, type Food99OrderDetail, readFood99Detail } from './Food99OrderDetail'

/** The platform's fleet delivers. */
export const FOOD99 = 'FOOD99'
/** The store delivers. */
export const MERCHANT = 'MERCHANT'

const DELIVERY_TYPES: Record<number, string> = { 1: FOOD99, 2: MERCHANT }
const TOLERANCE_CENTS = 5

export interface Food99OrderItem extends DeliveryOrderItem {
  lineId: string | null
  parentLineId: string | null
  /** The count, also of an item sold by weight. */
  amount: number
  unit: 'UN' | 'Kg'
  shopDiscount: number
  observations: string | null
  options: { name: string; quantity: number; totalPrice: 0 }[]
}

export interface Food99Order extends DeliveryOrder {
  pickupCode: string | null
  createdAt: string | null
  orderType: 'DELIVERY'
  deliveryType: string
  shopId: string | null
  items: Food99OrderItem[]
  total: DeliveryOrderTotal & Record<'subTotal' | 'deliveryFeeCharged' | 'platformDiscount' | 'customerPaid', number>
  customer: { name: string; phone: string | null; documentNumber: null }
  address: ReturnType<typeof readAddress>
  payments: { prepaid: boolean; cashOnDelivery: boolean; changeFor: number; payType: string | null }
  remark: string | null
  /** In reais, by how much the items and the fee exceed what the customer pays. */
  totalDivergence: number
}

/** An item with its amounts in cents, in which all sums are taken. */
interface Line {
  item: Food99OrderItem
  total: number
  storeDiscount: number
  platformDiscount: number
}

type RowFields = Partial<Pick<Food99OrderRecord, 'deliverytype' | 'pickupcode' | 'cashondelivery'>>

const joinPresent = (parts: (string | null)[], separator: string) => parts.filter(Boolean).join(separator) || null

/** What people call the order by: its pickup code, else the end of its id. */
export function food99DisplayId(detail: unknown, pickupCode?: string | null): string {
  return getDisplayId(readFood99Detail(detail), pickupCode)
}

function getDisplayId({ pickup_code, order_id }: Food99OrderDetail, pickupCode?: string | null): string {
  return pickupCode?.trim() || pickup_code || (order_id ?? '').slice(-4)
}

/** Any detail, raw or as JSON text, becomes an order; what the Portal says on the row wins over the detail. */
export function normalizeFood99Order(rawDetail: unknown = {}, row: RowFields = {}): Food99Order {
  const detail = readFood99Detail(rawDetail)
  const deliveryType = row.deliverytype?.trim() || (DELIVERY_TYPES[detail.delivery_type] ?? '')
  const lines = detail.order_items.flatMap(readLines)
  const goods = sumBy(lines, line => line.total)
  const store = sumBy(lines, line => line.storeDiscount)
  const platform = sumBy(lines, line => line.platformDiscount)
  const feeCharged = detail.price.delivery_price
  // The platform's fleet collects its own fee.
  const feeBilled = deliveryType === MERCHANT ? feeCharged : 0
  const paid = detail.price.customer_need_paying_money
  const divergence = paid === null ? 0 : goods + feeCharged - Math.round(paid)
  const cashOnDelivery = Boolean(row.cashondelivery ?? detail.change_for > 0)
  return {
    provider: 'food99',
    id: detail.order_id,
    displayId: getDisplayId(detail, row.pickupcode),
    pickupCode: row.pickupcode?.trim() || detail.pickup_code,
    createdAt: detail.create_time > 0 ? new Date(detail.create_time * 1000).toJSON() : null,
    orderType: 'DELIVERY',
    deliveryType,
    shopId: detail.shop.shop_id,
    items: lines.map(line => line.item),
    total: {
      subTotal: goods / 100,
      deliveryFee: feeBilled / 100,
      deliveryFeeCharged: feeCharged / 100,
      additionalFees: 0,
      benefits: store / 100,
      platformDiscount: platform / 100,
      orderAmount: (goods - store + feeBilled) / 100,
      customerPaid: Math.round(paid ?? 0) / 100,
    },
    benefitsOnDeliveryFee: 0,
    customer: readCustomer(detail),
    address: readAddress(detail),
    payments: {
      prepaid: !cashOnDelivery,
      cashOnDelivery,
      changeFor: detail.change_for / 100,
      payType: detail.pay_type,
    },
    remark: detail.remark,
    requiresReview: !checkFood99Totals(divergence, platform, store),
    totalDivergence: divergence / 100,
    reviewMessage: 'O total do pedido não confere com os itens. Confira os itens e o valor antes de finalizar o cupom.',
  }
}

/** The fields without which an order can't be served or billed. */
export function findUnreadableFields({ items }: Food99Order): string[] {
  return items.length > 0 && items.every(item => item.name && item.quantity > 0) ? [] : ['order_items']
}

/** What the customer pays may be less than the goods by the platform's discount, with or without the store's share. */
function checkFood99Totals(divergence: number, platform: number, store: number): boolean {
  return [0, platform, Math.max(platform - store, 0)].some(
    discount => Math.abs(divergence - discount) <= TOLERANCE_CENTS,
  )
}

/** A sub-item with a price is a line of its own, one without is an option of its item. */
function readLines(entry: Food99OrderDetail['order_items'][number]): Line[] {
  const parent = normalizeFood99Item(entry, null)
  const children = entry.sub_item_list.map(child => normalizeFood99Item(child, parent.item.lineId))
  const toOption = ({ item }: Line) => ({ name: item.name, quantity: item.amount || 1, totalPrice: 0 as const })
  parent.item.options = children.filter(child => child.total <= 0).map(toOption)
  parent.item.note = buildKitchenNote(children.map(toOption), entry.remark)
  return [parent, ...children.filter(child => child.total > 0)]
}

function normalizeFood99Item(entry: Food99DetailItem, parentLineId: string | null): Line {
  const isWeighed = entry.sales_type === 'weight' && entry.weight > 0
  const kilograms = entry.weight_unit.toLowerCase() === 'kg' ? entry.weight : entry.weight / 1000
  const quantity = isWeighed ? kilograms : entry.amount
  const total = Math.round(entry.total_price ?? entry.sku_price * (isWeighed ? 1 : quantity))
  const promotions = entry.promo_list ?? [entry.promotion_detail]
  const storeDiscount = sumBy(promotions, promotion => promotion.shop_subside_price)
  const unitPrice = entry.sku_price > 0 || quantity <= 0 ? entry.sku_price : Math.round(total / quantity)
  return {
    total,
    storeDiscount,
    platformDiscount: sumBy(promotions, promotion => promotion.promo_discount),
    item: {
      externalCode: entry.app_item_id,
      ean: null,
      lineId: entry.mdu_id,
      parentLineId,
      name: entry.name,
      amount: entry.amount,
      quantity,
      unit: isWeighed ? 'Kg' : 'UN',
      unitPrice: unitPrice / 100,
      totalPrice: total / 100,
      shopDiscount: storeDiscount / 100,
      observations: entry.remark,
      options: [],
      note: entry.remark ?? '',
    },
  }
}

function readCustomer({ receive_address, user_name }: Food99OrderDetail): Food99Order['customer'] {
  const { name, first_name, last_name, calling_code, phone } = receive_address
  return {
    name: name ?? joinPresent([first_name, last_name], ' ') ?? user_name ?? 'Consumidor 99Food',
    phone: phone && joinPresent([calling_code && `+${calling_code.replace(/^\+/, '')}`, phone], ' '),
    documentNumber: null,
  }
}

function readAddress({ receive_address }: Food99OrderDetail) {
  const { poi_address: street, house_number: number, complement, district, city, postal_code } = receive_address
  const streetAndNumber = joinPresent([street, number], ', ')
  const formatted = joinPresent([streetAndNumber, complement, district, city], ' - ')
  return {
    street,
    number,
    streetAndNumber,
    complement,
    neighborhood: district,
    city,
    postalCode: postal_code,
    formatted,
  }
}
