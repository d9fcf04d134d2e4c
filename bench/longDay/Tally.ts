import { sumOf } from '../../src/app/helper/Function/lists'

/** The day's payment methods by reference, with the names that the terminal shows. */
export const METHODS = {
  dinheiro: 'Dinheiro',
  debito: 'Débito',
  credito: 'Crédito',
  ifood: 'iFood',
  food99: '99Food',
} as const
export type Method = keyof typeof METHODS
export type Payment = { method: Method; cents: number }

/** The change that `openTerminal` puts into a new drawer. */
export const OPENING_CENTS = 10_000

/** What the bench itself knows of one checkout's day, in cents. No amount in it is read from the terminal. */
export class Tally {
  readonly paid: Record<Method, number> = { dinheiro: 0, debito: 0, credito: 0, ifood: 0, food99: 0 }
  readonly moved = { reinforcement: 0, bleed: 0, 'cash-refund': 0 }
  cancelled = 0
  sales = 0
  /** Sales, cancelled sales and returns. */
  documents = 0

  addSale(payments: readonly Payment[]): void {
    for (const { method, cents } of payments) this.paid[method] += cents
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

  addReturn(cents: number): void {
    this.moved['cash-refund'] += cents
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
