import { sumBy } from '../../src/app/helper/Function/lists'
import type { Good } from './shops'
import type { Payment, Voucher } from './Tally'
import type { Till } from './Till'

/** One entry and one line; where a quantity is typed, the price is that of all of it. */
export type Product = Pick<Good, 'code' | 'quantity' | 'cents'>

const CAN = { code: '7891000000106', cents: 450 }
const CRACKERS = { code: '7896000110039', cents: 500 }
const CRACKERS_OFF_CENTS = 100
const CLUB_PERCENT = 5

/** What a customer buys and how he pays. The price is worked out here, from the shelf's rules. */
export type Purchase = {
  products: Product[]
  isMember: boolean
  hasPromotion: boolean
  cents: number
  payments: Payment[]
}

export type PurchaseKind = 'any' | 'promotion' | 'member' | 'single'

export function choosePurchase(till: Till, kind: PurchaseKind, way = till.dice.pick(WAYS_TO_PAY)): Purchase {
  const products = chooseProducts(till, kind)
  const countOf = (wanted: Product) => products.filter(product => product === wanted).length
  const promotion = Math.floor(countOf(CAN) / 3) * CAN.cents + countOf(CRACKERS) * CRACKERS_OFF_CENTS
  const isMember = kind === 'member'
  const club = isMember ? sumBy(products, ({ cents }) => Math.round((cents * CLUB_PERCENT) / 100)) : 0
  const cents = sumBy(products, product => product.cents) - promotion - club
  return { products, isMember, hasPromotion: promotion > 0, cents, payments: splitPayment(till, way, cents) }
}

function chooseProducts({ dice, shop: { goods } }: Till, kind: PurchaseKind): Product[] {
  if (kind === 'single') return [dice.pick(goods)]
  if (kind === 'member') return [...new Set(dice.several(3, goods))]
  if (kind === 'promotion') return [CAN, CRACKERS, CAN, dice.pick(goods), CAN]
  // A code read twice at once counts as one reading.
  return dice.several(6, [CAN, CRACKERS, ...goods]).filter((product, index, all) => product !== all[index - 1])
}

/** The ways to pay that need no Portal. */
export const WAYS_WITHOUT_LINE = ['cash', 'card', 'both'] as const
const WAYS_TO_PAY = [...WAYS_WITHOUT_LINE, 'pix'] as const
export type WayToPay = (typeof WAYS_TO_PAY)[number]

function splitPayment({ dice, cards }: Till, way: WayToPay, cents: number): Payment[] {
  if (way === 'cash') return [{ method: 'dinheiro', cents }]
  const method = way === 'pix' ? 'pix-qr' : dice.pick(cards)
  if (way !== 'both') return [{ method, cents }]
  const onCard = dice.between(100, cents - 100)
  return [
    { method, cents: onCard },
    { method: 'dinheiro', cents: cents - onCard },
  ]
}

/** The voucher pays what it can, and cash the rest. What is left of the voucher stays on it or is handed out. */
export function payWithVoucher(purchase: Purchase, voucher: Voucher, isHandedOut: boolean): Purchase {
  const onVoucher = Math.min(voucher.cents, purchase.cents)
  const rest = purchase.cents - onVoucher
  const refund = isHandedOut ? voucher.cents - onVoucher : 0
  const payments: Payment[] = [{ method: 'vale-troca', cents: onVoucher, voucher, refund }]
  return { ...purchase, payments: rest > 0 ? [...payments, { method: 'dinheiro', cents: rest }] : payments }
}
