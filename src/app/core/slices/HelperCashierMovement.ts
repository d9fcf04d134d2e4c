import { defineSlice } from '../defineSlice'

export const HelperCashierMovement = defineSlice('HELPER_CASHIERMOVEMENT', {
  visible: false,
  stepActiveIndex: 0,
  moveType: null as string | null,
  operation: null as string | null,
  operationAuthorized: false,
  paymentMethodList: [] as unknown[],
  paymentMethodIndex: null as number | null,
  balanceByPaymentMethod: null as unknown,
  amount: 0,
  amountRaw: '',
  description: '',
  userIdentification: null as string | null,
  inputIsPristine: true,
})
