/** Whether a colour written as #rrggbb is dark. */
export function isDarkColor(color: string): boolean {
  const rgb = Number.parseInt(color.slice(1), 16)
  const sum = (rgb >> 16) + ((rgb >> 8) & 255) + (rgb & 255)
  return sum / 3 < 155
}

const PAYMENT_COLORS: Record<string, 'success' | 'primaryFixed' | 'secondaryFixed'> = {
  cash: 'success',
  'debit-card': 'primaryFixed',
  'credit-card': 'primaryFixed',
  pix: 'secondaryFixed',
}

/** The colour of a payment method's button. */
export function getPaymentMethodColor({ type }: { type?: string | null }) {
  return PAYMENT_COLORS[type ?? ''] ?? 'info'
}
