import { defineSlice } from '../defineSlice'

export const SceneCashierOpenClose = defineSlice('SCENE_CASHIEROPENCLOSE', {
  activeIndex: 0,
  activeIsPristine: true,
  loading: false,
  cashierOpened: false,
  pendingCorrection: false,
  correctionMode: false,
  correctionIdCashierControl: null as string | null,
  correctionCloserIduser: null as string | null,
  correctionCloserName: '',
  observation: '',
  paymentMethodList: [] as unknown[],
  calculatorVisible: false,
  calculatorIndex: 0,
  banknoteQuantities: {} as Record<string, number>,
  coinQuantities: {} as Record<string, number>,
  extraValues: [] as number[],
  extraRaw: '',
})
