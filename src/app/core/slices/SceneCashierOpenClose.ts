/*
 * Holds the state of opening, closing and correcting a cashier, including the calculator's
 * quantities of banknotes and coins.
 */
import { defineSlice } from '@/core/defineSlice'
import type { CashierRow } from '@/type/CashierRow'

const INITIAL_STATE = {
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
  paymentMethodList: [] as CashierRow[],
  calculatorVisible: false,
  calculatorIndex: 0,
  banknoteQuantities: {} as Record<string, number>,
  coinQuantities: {} as Record<string, number>,
  extraValues: [] as number[],
  extraRaw: '',
}

/**
 * Moving from row 0 to row 2 makes the amount pristine even if the same update passes
 * `activeIsPristine: false`; an update that stays on row 0 keeps the flag it gives.
 */
export const SceneCashierOpenClose = defineSlice('SCENE_CASHIEROPENCLOSE', INITIAL_STATE, (state, data) => {
  const next = { ...state, ...data }
  // The first key on another row starts a fresh amount.
  return next.activeIndex === state.activeIndex ? next : { ...next, activeIsPristine: true }
})
