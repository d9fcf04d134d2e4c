import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { roundDecimals } from '@/helper/Function/numbers'
import type { CashierMovementOperation } from '@/type/cashierMovement'
import type { CashierControlMovementRecord, CashierControlRecord, UserRecord } from '@/type/database'

/** Money that enters or leaves the drawer other than as the payment of a sale. */
export interface CashierMovement {
  operation: CashierMovementOperation
  paymentMethod: { idpaymentmethod: string; name: string }
  /** In reais, positive; the operation gives the direction. */
  amount: number
  description: string
  /** Who asked for the money; the logged operator when absent. */
  person?: Pick<UserRecord, 'iduser' | 'name'> | null
  /** The order that a deposit belongs to. */
  idcustomerorder?: string | null
}

/** The record of a movement. The caller stores it, in the same transaction as what it belongs to. */
export function buildCashierMovement(
  { idcashiercontrol }: Pick<CashierControlRecord, 'idcashiercontrol'>,
  { operation, paymentMethod, amount, description, person = getLoggedUser(), idcustomerorder }: CashierMovement,
): CashierControlMovementRecord {
  return {
    idcashiercontrolmovement: crypto.randomUUID(),
    created: trustedNow(),
    idcashiercontrol,
    iduser: person?.iduser ?? null,
    user_name: person?.name ?? null,
    idpaymentmethod: paymentMethod.idpaymentmethod,
    paymentmethod_name: paymentMethod.name,
    operation,
    movetype: operation === 'income' || operation === 'reinforcement' ? 'in' : 'out',
    amount: roundDecimals(amount, 2),
    description,
    ...(idcustomerorder && { idcustomerorder }),
  }
}
