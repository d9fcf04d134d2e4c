/** The orders that a demo or a test can place at 99Food, by their pickup codes. Amounts are in cents. */

import type { Row } from '../tables'

function item(name: string, code: string | null, amount: number, total: number, more: Row = {}): Row {
  const sku_price = Math.round(total / amount)
  return { name, app_item_id: code, mdu_id: `linha-${code ?? name}`, amount, sku_price, total_price: total, ...more }
}

type Script = { deliveryType: 'MERCHANT' | 'FOOD99'; items: Row[]; fee: number; paid: number; changeFor?: number }

const SCRIPTS: Record<string, Script | undefined> = {
  4711: {
    deliveryType: 'MERCHANT',
    items: [
      item('Refrigerante lata', '101', 2, 900, {
        // The platform gives R$ 1,00 more than the shop.
        promo_list: [{ promo_discount: 300, shop_subside_price: 200 }],
        sub_item_list: [item('Gelo', null, 1, 0), item('Arroz', '103', 1, 1000)],
      }),
    ],
    fee: 700,
    paid: 2300,
    changeFor: 5000,
  },
  4712: {
    deliveryType: 'FOOD99',
    items: [item('Banana', '123', 1, 899, { sales_type: 'weight', weight: 1500, weight_unit: 'gram', sku_price: 599 })],
    fee: 600,
    paid: 1499,
  },
  4713: { deliveryType: 'MERCHANT', items: [item('Refrigerante lata', '101', 1, 450)], fee: 0, paid: 460 },
}

/** The fields of the Portal's message about a new order; undefined for a code that is no 99Food order. */
export function scriptFood99Order(pickupCode: string, id: string, now: Date): (Row & { detail: Row }) | undefined {
  const script = SCRIPTS[pickupCode]
  if (!script) return undefined
  const { deliveryType, items, fee, paid, changeFor } = script
  return {
    status: 'NEW',
    confirmation: 'PENDING',
    confirmationDeadline: new Date(now.getTime() + 5 * 60_000).toISOString(),
    deliveryType,
    cashOnDelivery: changeFor !== undefined,
    pickupCode,
    detail: {
      order_id: id,
      pickup_code: pickupCode,
      create_time: Math.floor(now.getTime() / 1000),
      delivery_type: deliveryType === 'FOOD99' ? 1 : 2,
      shop: { shop_id: '99001' },
      order_items: items,
      price: { delivery_price: fee, customer_need_paying_money: paid },
      change_for: changeFor ?? 0,
      remark: changeFor ? 'Tocar o interfone' : '',
      receive_address: {
        name: 'Paulo Souza',
        calling_code: '+55',
        phone: '11 90000-0000',
        poi_address: 'Avenida dos Ipês',
        house_number: '80',
        district: 'Centro',
        city: 'São Paulo',
        postal_code: '01003-000',
      },
    },
  }
}
