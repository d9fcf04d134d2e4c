/** The orders that a demo or a test can place at iFood, by their numbers. */

import type { Row } from '../tables'

/**
 * The order book stamps this id on its events, and polling in outside/ifood.ts refuses a caller
 * who names another merchant.
 */
export const DEMO_MERCHANT = { id: 'a1b2c3d4-0000-4000-8000-000000000001', name: 'Mercado Modelo' }

const ADDRESS = {
  streetName: 'Rua das Acácias',
  streetNumber: '250',
  formattedAddress: 'Rua das Acácias, 250',
  complement: 'Apto 31',
  reference: 'Portão azul',
  neighborhood: 'Centro',
  city: 'São Paulo',
  state: 'SP',
  postalCode: '01002000',
}

/**
 * Sums of decimal amounts carry binary noise; this brings them back to whole cents.
 */
const round = (value: number) => Math.round(value * 100) / 100

/**
 * The line total is the given figure and the unit price follows from it, so multiplying back may
 * miss: 10 for 3 pieces gives 3.33, which makes 9.99. Fields in more come last and can replace the
 * defaults, such as the unit.
 */
function item(name: string, externalCode: string | null, quantity: number, totalPrice: number, more: Row = {}) {
  const unitPrice = round(totalPrice / quantity)
  return { name, externalCode, quantity, unit: 'UN', unitPrice, totalPrice, options: [], ...more }
}

/**
 * Amounts are in reais, except in the bag, whose prices are in cents.
 */
type Script = {
  items: ReturnType<typeof item>[]
  deliveryFee?: number
  additionalFees?: number
  /** On the delivery fee, and on the goods. */
  benefits?: [number, number]
  /** Paid at the door, with this note. */
  changeFor?: number
  orderType?: string
  category?: string
  customer?: Row
  /** What was picked in the store, of a grocery order. */
  bag?: Row[]
}

/**
 * The keys are the order numbers as text. In 1004 the bag differs from the order on purpose of its
 * data: half a kilo of cheese was ordered for 19.95, 512 g were picked at 39.90 a kilo, which
 * makes 2043 cents, and the rice is unavailable.
 */
const SCRIPTS: Record<string, Script | undefined> = {
  1001: {
    items: [
      item('Refrigerante lata', '101', 2, 9),
      item('Combo café', '999', 1, 18.9, {
        options: [{ name: 'Café torrado', externalCode: '7896000110015', quantity: 1, unit: 'UN', price: 0 }],
      }),
    ],
    deliveryFee: 8,
    benefits: [8, 2],
    customer: { documentNumber: '11144477735' },
  },
  1002: {
    orderType: 'TAKEOUT',
    items: [item('Biscoito', null, 3, 10, { ean: '07896000110039', observations: 'Sem sacola, “por favor”…' })],
    customer: { name: 'José <b>"Zé"</b>' },
  },
  1003: { items: [item('Refrigerante lata', '101', 12, 54)] },
  1004: {
    category: 'GROCERY',
    items: [item('Queijo prato', '45', 0.5, 19.95, { unit: 'Kg' }), item('Arroz', '103', 1, 10)],
    bag: [
      {
        name: 'Queijo prato',
        product: { plu: '45', isVariableWeight: true },
        weight: { value: 512 },
        prices: { grossValue: { value: 2043 }, salePriceKg: { value: 3990 } },
      },
      { name: 'Arroz', product: { plu: '103' }, quantity: 1, unavailable: true },
    ],
  },
  1005: { items: [item('Arroz', '103', 3, 30)], deliveryFee: 5, additionalFees: 2, benefits: [3, 1], changeFor: 50 },
  1006: { orderType: 'TAKEOUT', items: [item('Arroz para presente', '103', 3, 32)] },
  1007: { items: [item('Hambúrguer', '107', 2, 24, { observations: 'Sem cebola' }), item('Suco', '108', 2, 20)] },
}

/** Undefined for a number that is no iFood order. */
export function scriptIFoodOrder(number: string, id: string, now: Date): { detail: Row; bag: Row | null } | undefined {
  const script = SCRIPTS[number]
  if (!script) return undefined
  const { items, deliveryFee = 0, additionalFees = 0, benefits: [onFee, onGoods] = [0, 0], changeFor, bag } = script
  const inMinutes = (minutes: number) => new Date(now.getTime() + minutes * 60_000).toISOString()
  const subTotal = round(items.reduce((sum, { totalPrice }) => sum + totalPrice, 0))
  // For 1005 this is 30 + 5 + 2 - 3 - 1 = 33. The same value goes into the payment and the order
  // amount, so the two agree.
  const value = round(subTotal + deliveryFee + additionalFees - onFee - onGoods)
  // Change to give means cash at the door: the amount is then pending and the store itself
  // delivers. Otherwise the order counts as prepaid by card and nothing is pending.
  const method = changeFor
    ? { method: 'CASH', value, prepaid: false, cash: { changeFor } }
    : { method: 'CREDIT', value, prepaid: true, card: { brand: 'VISA' } }
  const delivery = {
    deliveredBy: changeFor ? 'MERCHANT' : 'IFOOD',
    deliveryDateTime: inMinutes(40),
    deliveryAddress: ADDRESS,
  }
  // A bag makes the order a scheduled one, with a window from two to three hours after now.
  // Benefits of zero are left out, and a takeout order has no delivery at all. The script's
  // customer is spread last, so it can replace the name.
  const detail = {
    id,
    displayId: number,
    category: script.category ?? 'FOOD',
    orderType: script.orderType ?? 'DELIVERY',
    orderTiming: bag ? 'SCHEDULED' : 'IMMEDIATE',
    ...(bag && { schedule: { deliveryDateTimeStart: inMinutes(120), deliveryDateTimeEnd: inMinutes(180) } }),
    createdAt: inMinutes(0),
    merchant: DEMO_MERCHANT,
    customer: { name: 'Maria Lima', phone: { number: '0800 000 0000' }, ordersCountOnMerchant: 3, ...script.customer },
    items,
    benefits: [
      { target: 'DELIVERY_FEE', value: onFee },
      { target: 'CART', value: onGoods },
    ].filter(benefit => benefit.value > 0),
    total: { subTotal, deliveryFee, additionalFees, benefits: onFee + onGoods, orderAmount: value },
    payments: { pending: changeFor ? value : 0, methods: [method] },
    ...(script.orderType !== 'TAKEOUT' && { delivery }),
  }
  // The nested form is what the virtual-bag call answers; null makes that call answer 404.
  return { detail, bag: bag ? { bag: { items: bag } } : null }
}
