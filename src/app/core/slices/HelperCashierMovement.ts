import { defineSlice } from '@/core/defineSlice'
import { type CashierMovementType, FIRST_MOVEMENT_STEPS, type ManualMovementOperation } from '@/type/cashierMovement'
import type { PaymentMethodRecord } from '@/type/database'

/** What belongs to one operation: another operation starts with none of it. */
const NO_ENTRY = {
  paymentMethodIndex: null as number | null,
  balanceByPaymentMethod: null as Record<string, number> | null,
  amount: 0,
  amountRaw: '',
  description: '',
  userIdentification: null as string | null,
  operationAuthorized: false,
}

const INITIAL_STATE = {
  ...NO_ENTRY,
  visible: false,
  /** The place of the active step among those that the wizard shows. */
  stepActiveIndex: 0,
  moveType: null as CashierMovementType | null,
  operation: null as ManualMovementOperation | null,
  paymentMethodList: [] as PaymentMethodRecord[],
  inputIsPristine: true,
  /** A movement is being stored. */
  saving: false,
}

export type CashierMovementState = typeof INITIAL_STATE

const placeOf = (step: (typeof FIRST_MOVEMENT_STEPS)[number]) => FIRST_MOVEMENT_STEPS.indexOf(step)

/** The steps of a cash movement: each answer leads to the next question and forgets what was answered after it. */
export const HelperCashierMovement = defineSlice('HELPER_CASHIERMOVEMENT', INITIAL_STATE, (state, given) => {
  const data = { ...given }
  if (data.moveType !== undefined && data.moveType !== state.moveType) {
    data.operation = null
    if (data.moveType !== null) data.stepActiveIndex = placeOf('operation')
  }
  if (data.operation !== undefined && data.operation !== state.operation) {
    Object.assign(data, NO_ENTRY)
    if (data.operation !== null) data.stepActiveIndex = placeOf('paymentMethod')
  }
  const { paymentMethodIndex } = data
  if (
    paymentMethodIndex !== undefined &&
    paymentMethodIndex !== null &&
    paymentMethodIndex !== state.paymentMethodIndex
  ) {
    data.stepActiveIndex = placeOf('amount')
  }

  if (data.stepActiveIndex !== undefined && data.stepActiveIndex !== state.stepActiveIndex) data.inputIsPristine = true
  else if (state.inputIsPristine && hasTyped(state, data)) data.inputIsPristine = false
  return { ...state, ...data }
})

function hasTyped(state: CashierMovementState, data: Partial<CashierMovementState>): boolean {
  return (['amount', 'description', 'userIdentification'] as const).some(
    field => data[field] !== undefined && data[field] !== state[field] && data[field] !== INITIAL_STATE[field],
  )
}
