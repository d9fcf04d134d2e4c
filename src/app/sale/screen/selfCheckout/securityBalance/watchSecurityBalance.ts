import type { AppState, AppStore, AppThunk } from '@/core/store'
import {
  isContinuousWeighingActive,
  startContinuousWeighing,
  stopContinuousWeighing,
} from '@/device/scale/continuousWeighing'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { addSaleHold } from '@/sale/state/saleHolds'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getTolerancePercent, getTracker } from './getTracker'

/** A scale that misses its turn by so much is taken for dead. */
const SILENCE_MS = 20_000

const isShopping = (status: is.SaleStatus | null) =>
  status === is.STATUS_WAITING_PRODUCT || status === is.STATUS_SECURITY_BALANCE_GRACE

export const isWeightAlarm = (status: is.SaleStatus | null) =>
  status === is.STATUS_SECURITY_BALANCE_MISMATCH || status === is.STATUS_SECURITY_BALANCE_REMOVED

/** Whether the sale stands still until the bags are weighed or an attendant has looked at them. */
export const needsSecurityBalance = (status: is.SaleStatus | null) =>
  isWeightAlarm(status) ||
  status === is.STATUS_SECURITY_BALANCE_GRACE ||
  status === is.STATUS_SECURITY_BALANCE_VERIFYING

/**
 * Lets the scale under the bags hold the sale. It looks at every change inside the dispatch that made it, so no touch
 * comes between a new line and the wait for its weight. Answers how to stop watching.
 */
export function watchSecurityBalance(store: Pick<AppStore, 'dispatch' | 'getState' | 'subscribe'>): () => void {
  const { dispatch, getState, subscribe } = store
  let silence: ReturnType<typeof setTimeout> | undefined
  const forgetSilence = () => {
    clearTimeout(silence)
    silence = undefined
  }
  // Only a reading ends the wait for the bags, and that screen has no button: without readings an attendant is called.
  const timeSilence = () => {
    if (getState().SceneSale.saleStatus !== is.STATUS_SECURITY_BALANCE_GRACE) return forgetSilence()
    silence ??= setTimeout(() => dispatch(hearSilence()), getPauseMs(getState()) + SILENCE_MS)
  }
  const hear = (grams: number) => {
    forgetSilence()
    dispatch(hearBagReading(grams))
    timeSilence()
  }
  const findHold = (sale: SceneSaleState) => {
    if (!sale.saleInitialized) return null
    const tracker = getTracker(getState)
    tracker.followCart(sale.productList, getTolerancePercent(getState()))
    // An entry asks its own questions first.
    return sale.product || sale.comboCurrentItem ? tracker.alarm : tracker.hold
  }
  const look = () => {
    const { SceneSale: sale } = getState()
    const saleStatus = findHold(sale) ?? is.STATUS_WAITING_PRODUCT
    if (isShopping(sale.saleStatus) && saleStatus !== sale.saleStatus) dispatch(updateSaleReducer({ saleStatus }))
    dispatch(switchWeighing(hear))
    timeSilence()
  }

  // A restart lifts no alarm.
  const { saleStatus } = getState().SceneSale
  if (isWeightAlarm(saleStatus)) getTracker(getState).alarm = saleStatus
  const removeHold = addSaleHold(findHold)
  const unsubscribe = subscribe(look)
  look()
  return () => {
    unsubscribe()
    removeHold()
    forgetSilence()
    stopContinuousWeighing()
  }
}

/** The loop runs from the first touch to the final check, and again when the guest is back at his cart. */
function switchWeighing(hear: (grams: number) => void): AppThunk {
  return (_dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const { saleStatus } = sale
    const isLeaving = saleStatus === is.STATUS_SECURITY_BALANCE_VERIFYING || isPaymentStatus(saleStatus)
    if (!sale.saleInitialized || isLeaving) return stopContinuousWeighing()
    const isWanted = isShopping(saleStatus) || (isWeightAlarm(saleStatus) && !getTracker(getState).finalCheckFailed)
    if (!isWanted || isContinuousWeighingActive()) return
    const { port, velocity, decimalsOnReading, protocol } = settings.securityBalance
    startContinuousWeighing(port, velocity ?? 9600, decimalsOnReading ?? 0, protocol, hear, getPauseMs(getState()))
  }
}

function getPauseMs({ HelperSettings }: AppState): number {
  return 1000 * (parsePositiveNumber(HelperSettings.securityBalance.checkIntervalSeconds) ?? 2)
}

function hearSilence(): AppThunk {
  return (dispatch, getState) => {
    getTracker(getState).hearSilence()
    dispatch(updateSaleReducer({ saleStatus: is.STATUS_SECURITY_BALANCE_MISMATCH }))
  }
}

function hearBagReading(grams: number): AppThunk {
  return (dispatch, getState) => {
    const tracker = getTracker(getState)
    const { alarm, hold } = tracker
    const { saleStatus } = getState().SceneSale
    tracker.hearReading(grams, isShopping(saleStatus), getTolerancePercent(getState()))
    if (alarm && !tracker.alarm) playSound('positiveActionShort')
    const isAtScale = isShopping(saleStatus) || isWeightAlarm(saleStatus)
    if (tracker.hold === hold || !(isAtScale || tracker.alarm)) return
    dispatch(updateSaleReducer({ saleStatus: tracker.hold ?? is.STATUS_WAITING_PRODUCT }))
  }
}
