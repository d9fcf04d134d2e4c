import type { AppState } from '@/core/store'
import type { SalePayment } from '@/type/SalePayment'

/** Who pays, while the installments of an account purchase are still asked. */
export type PayerData = Partial<
  Pick<
    SalePayment,
    | 'idcustomer'
    | 'customer_cpf_cnpj'
    | 'customer_name'
    | 'customer_reference'
    | 'customer_enterprise'
    | 'covenant_balance'
    | 'covenant_limit'
  >
>

/** Held for each store by the function that reads its state, never with the sale: only one payment is entered at a time. */
const pendingPayers = new WeakMap<() => AppState, PayerData>()

export const getPendingPayer = (getState: () => AppState): PayerData => pendingPayers.get(getState) ?? {}
export const setPendingPayer = (getState: () => AppState, payer: PayerData) => pendingPayers.set(getState, payer)
export const clearPendingPayer = (getState: () => AppState) => pendingPayers.delete(getState)
