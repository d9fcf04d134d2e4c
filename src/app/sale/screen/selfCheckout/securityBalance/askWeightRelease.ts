import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { playSound } from '@/helper/Function/playSound'
import { resetProduct } from '@/sale/item/resetProduct'
import { proceedToSelfCheckoutPayment } from '@/sale/screen/selfCheckout/finishSelfCheckoutPurchase'
import type { UserRecord } from '@/type/database'
import { getTracker } from './getTracker'

/** Only an attendant who stands there lifts an alarm of the scale, whoever is logged in. */
export function askWeightRelease(message: string): AppThunk {
  return (dispatch, getState) => {
    const release = ({ iduser }: UserRecord) => {
      const tracker = getTracker(getState)
      // The goods may have been put back while he typed.
      if (!tracker.alarm) return
      const record = tracker.release()
      void registerSuspiciousAction('selfcheckout-balance-release', { ...record, iduserpermission: iduser })
      playSound('positiveActionShort')
      // An alarm may have interrupted an entry.
      if (record.finalCheck) dispatch(proceedToSelfCheckoutPayment())
      else dispatch(resetProduct())
    }
    dispatch(askPermission('can_release_security_balance', release, undefined, message, null, { forcePrompt: true }))
  }
}
