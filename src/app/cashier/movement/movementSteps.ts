import type { CashierMovementState } from '@/core/slices/HelperCashierMovement'

export type MovementStep =
  'moveType' | 'operation' | 'paymentMethod' | 'amount' | 'description' | 'userIdentification' | 'confirm'

/** Money received or paid for something: it needs a description, and may name who asked for it. */
export const isBill = ({ operation }: CashierMovementState) => operation === 'income' || operation === 'expense'

/** The steps that the wizard shows: each appears once the one before it is answered. */
export function listMovementSteps(movement: CashierMovementState): MovementStep[] {
  const steps: MovementStep[] = ['moveType']
  if (!movement.moveType) return steps
  steps.push('operation')
  if (!movement.operation) return steps
  steps.push('paymentMethod')
  if (movement.paymentMethodIndex === null) return steps
  steps.push('amount')
  if (!(movement.amount > 0)) return steps
  steps.push('description')
  if (!isBill(movement)) return [...steps, 'confirm']
  return movement.description.trim() ? [...steps, 'userIdentification', 'confirm'] : steps
}

export const getActiveStep = (movement: CashierMovementState): MovementStep | undefined =>
  listMovementSteps(movement)[movement.stepActiveIndex]
