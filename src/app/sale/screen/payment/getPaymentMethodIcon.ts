/*
 * Maps a payment method's type to an icon name; a missing or unlisted type gets the same coins
 * icon as cashback.
 */
import type { PaymentMethodRecord } from '@/type/database'

const ICONS: Record<string, string | undefined> = {
  cash: 'money-bill',
  'debit-card': 'credit-card',
  'credit-card': 'credit-card',
  pix: 'qrcode',
  'food-voucher': 'basket-shopping',
  'meal-voucher': 'utensils',
  covenant: 'users',
  cashback: 'coins',
  'customer-order': 'receipt',
  exchange: 'exchange-alt',
}

export const getPaymentMethodIcon = ({ type }: PaymentMethodRecord) => ICONS[type ?? ''] ?? 'coins'
