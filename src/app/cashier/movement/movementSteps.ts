import type { CashierMovementState } from '@/core/slices/HelperCashierMovement'
import { FIRST_MOVEMENT_STEPS } from '@/type/cashierMovement'

export type MovementStep = (typeof FIRST_MOVEMENT_STEPS)[number] | 'description' | 'userIdentification' | 'confirm'

/** Money received or paid for something: it needs a description, and may name who asked for it. */
export const isBill = ({ operation }: CashierMovementState) => operation === 'income' || operation === 'expense'

/** The steps that the wizard shows: each appears once the one before it is answered. */
export function listMovementSteps(movement: CashierMovementState): MovementStep[] {
  const isAnswered = {
    moveType: movement.moveType !== null,
    operation: movement.operation !== null,
    paymentMethod: movement.paymentMethodIndex !== null,
    amount: movement.amount > 0,
  }
  const open = FIRST_MOVEMENT_STEPS.findIndex(step => !isAnswered[step])
  if (open >= 0) return FIRST_MOVEMENT_STEPS.slice(0, open + 1)
  const steps: MovementStep[] = [...FIRST_MOVEMENT_STEPS, 'description']
  if (!isBill(movement)) return [...steps, 'confirm']
  return movement.description.trim() ? [...steps, 'userIdentification', 'confirm'] : steps
}

export const getActiveStep = (movement: CashierMovementState): MovementStep | undefined =>
  listMovementSteps(movement)[movement.stepActiveIndex]
