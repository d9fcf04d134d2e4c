import { sumOf } from '../../src/app/helper/Function/lists'

/** The day's payment methods by reference, with the names that the terminal shows. */
export const METHODS = {
  dinheiro: 'Dinheiro',
  debito: 'Débito',
  credito: 'Crédito',
  'debito-paygo': 'PayGo débito',
  'credito-paygo': 'PayGo crédito',
  'pix-qr': 'Código QR',
  'vale-troca': 'Vale-troca',
  ifood: 'iFood',
  food99: '99Food',
} as const
export type Method = keyof typeof METHODS

/** The coupon of a return, and what it is still worth in cents. */
export type Voucher = { number: string; cents: number }
export type Payment = {
  method: Method
  cents: number
  voucher?: Voucher
  /** What was left of the voucher and went to the customer in cash. */
  refund?: number
}

/** The change that `openTerminal` puts into a new drawer. */
export const OPENING_CENTS = 10_000

const NOTHING_PAID = Object.fromEntries(Object.keys(METHODS).map(method => [method, 0])) as Record<Method, number>

/** What the bench itself knows of one checkout's day, in cents. No amount in it is read from the terminal. */
export class Tally {
  readonly paid = { ...NOTHING_PAID }
  readonly moved = { reinforcement: 0, bleed: 0, 'cash-refund': 0 }
  cancelled = 0
  returned = 0
  /** The part of the sales that has a receipt of its own, without a fiscal document. */
  services = 0
  /** What left the customers' bank accounts by Pix, cancelled sales too: the provider takes nothing back by itself. */
  pix = 0
  sales = 0
  /** Sales, cancelled sales and returns. */
  documents = 0

  addSale(payments: readonly Payment[]): void {
    for (const { method, cents, refund = 0 } of payments) {
      this.paid[method] += cents
      this.moved['cash-refund'] += refund
      if (method === 'pix-qr') this.pix += cents
    }
    this.sales += 1
    this.documents += 1
  }

  cancelSale(payments: readonly Payment[]): void {
    for (const { method, cents } of payments) {
      this.paid[method] -= cents
      this.cancelled += cents
    }
    this.sales -= 1
  }

  addReturn(cents: number, refund: 'cash' | 'voucher'): void {
    this.returned += cents
    if (refund === 'cash') this.moved['cash-refund'] += cents
    this.documents += 1
  }

  get sold(): number {
    return sumOf(Object.values(this.paid))
  }

  get drawer(): number {
    const { reinforcement, bleed, 'cash-refund': refunded } = this.moved
    return OPENING_CENTS + this.paid.dinheiro + reinforcement - bleed - refunded
  }
}
