import type { AppState, AppThunk } from '@/core/store'
import { pause } from '@/device/pause'
import { readScaleInTurn } from '@/device/scale/readScaleWeight'
import { traceScale } from '@/device/scale/traceScale'
import { isDesktopShell } from '@/helper/Function/platform'
import { playSound } from '@/helper/Function/playSound'
import { proceedToSelfCheckoutPayment } from '@/sale/screen/selfCheckout/finishSelfCheckoutPurchase'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SECURITY_BALANCE_MISMATCH } from '@/type/sale'
import { getTolerancePercent, getTracker } from './getTracker'

const ATTEMPTS = 5
const RETRY_MS = 500
const READING_LIMIT_MS = 8000

/** Weighs the bags once more, and lets them go to the payment or calls an attendant. The signal ends it without either. */
export function runFinalCheck(left: AbortSignal): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const tracker = getTracker(getState)
    // After a restart the tracker has seen nothing of the cart yet.
    tracker.followCart(getState().SceneSale.productList, getTolerancePercent(getState()))
    if (tracker.target > 0 && isDesktopShell()) {
      const grams = await weighBags(getState(), left)
      if (left.aborted || tracker !== getTracker(getState)) return
      if (!tracker.checkFinalWeight(grams, getTolerancePercent(getState()))) {
        return dispatch(updateSaleReducer({ saleStatus: STATUS_SECURITY_BALANCE_MISMATCH }))
      }
      playSound('positiveActionShort')
    }
    await dispatch(proceedToSelfCheckoutPayment())
  }
}

/** Null when the scale gave no weight. A reading that somebody cancelled is no weight either. */
async function weighBags({ HelperSettings }: AppState, left: AbortSignal): Promise<number | null> {
  const { port, velocity, decimalsOnReading, protocol } = HelperSettings.securityBalance
  const line = { port, baudRate: velocity ?? 9600, protocol, timeoutMs: READING_LIMIT_MS, acceptZero: true }
  for (let attempt = 1; attempt <= ATTEMPTS && !left.aborted; attempt += 1) {
    const reading = new AbortController()
    left.addEventListener('abort', () => reading.abort())
    try {
      const kilograms = await readScaleInTurn(line, decimalsOnReading ?? 0, reading)
      if (kilograms !== null) return Math.round(kilograms * 1000)
    } catch (error) {
      traceScale('Falha na pesagem final', error)
    }
    if (attempt < ATTEMPTS) await pause(RETRY_MS, left)
  }
  return null
}
