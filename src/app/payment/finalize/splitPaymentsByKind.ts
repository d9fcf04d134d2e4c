import { sumBy, sumOf } from '@/helper/Function/lists'
import { splitByLargestRemainder, toCents } from '@/sale/totals/splitCents'
import type { SalePayment } from '@/type/SalePayment'

export type PaymentAmounts = Pick<SalePayment, 'value' | 'received' | 'change'>

/** What one payment pays of the goods and of the services; null where it pays nothing. */
export interface PaymentShare {
  product: PaymentAmounts | null
  service: PaymentAmounts | null
}

/** Vouchers and credit from a return go whole into one document. */
export function isExchangeCreditPayment(payment: {
  iddocumentreturn?: string | null
  type?: string | null
  paymentmethod_type?: string | null
}): boolean {
  return Boolean(payment.iddocumentreturn) || payment.type === 'exchange' || payment.paymentmethod_type === 'exchange'
}

/** Divides each payment between goods and services, in whole cents; throws in words when that can't be done. */
export function splitPaymentsByKind(
  payments: readonly (PaymentAmounts & { indivisible?: boolean })[],
  productsTotal: number,
  servicesTotal: number,
): PaymentShare[] {
  const left = { products: toCents(productsTotal), services: toCents(servicesTotal) }
  const paid = sumBy(payments, ({ value }) => toCents(value))
  if (paid !== left.products + left.services) {
    const [sum, total] = [paid, left.products + left.services].map(cents => (cents / 100).toFixed(2))
    throw new Error(`Os pagamentos (R$ ${sum}) não fecham com o total da venda (R$ ${total}).`)
  }

  const wholeForProducts = payments.map(({ value, indivisible }) => {
    if (!indivisible) return 0
    const cents = toCents(value)
    const kind = cents <= left.products ? 'products' : 'services'
    if (cents > left[kind]) {
      throw new Error(
        'O pagamento com vale-troca ou crédito não pode ser dividido entre produtos e serviços e não cabe em um deles. Remova esse pagamento e complete a venda com outra forma de pagamento.',
      )
    }
    left[kind] -= cents
    return kind === 'products' ? cents : 0
  })

  const weights = payments.map(({ value, indivisible }) => (indivisible ? 0 : toCents(value)))
  if (weights.some(cents => cents * left.products > Number.MAX_SAFE_INTEGER)) {
    throw new Error('Valor da venda alto demais para dividir o pagamento entre produtos e serviços.')
  }
  const dividedForProducts = splitByLargestRemainder(left.products, weights)
  return payments.map((payment, index) => toShare(payment, sumOf([wholeForProducts[index], dividedForProducts[index]])))
}

/** The change stays with the goods, unless the payment pays services only. */
function toShare({ value, change }: PaymentAmounts, productCents: number): PaymentShare {
  const serviceCents = toCents(value) - productCents
  const toHalf = (cents: number, changeCents: number) =>
    cents > 0 ? { value: cents / 100, received: (cents + changeCents) / 100, change: changeCents / 100 } : null
  return {
    product: toHalf(productCents, toCents(change)),
    service: toHalf(serviceCents, productCents > 0 ? 0 : toCents(change)),
  }
}
