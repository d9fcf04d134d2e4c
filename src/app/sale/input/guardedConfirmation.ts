/** Cancellations ask twice: who may, and whether it is meant. */

import { askPermission } from '@/core/permission/askPermission'
import { lacksPermission } from '@/core/permission/hasPermission'
import type { AppState, AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import { SALEMODEL_SELFCHECKOUT, type SaleStatus } from '@/type/sale'

export interface GuardedConfirmation {
  /** The status that asks the question. */
  status: SaleStatus
  permission: string
  /** What a supervisor's badge does at once: whoever scans one has already said yes. */
  run: (user: UserRecord | null) => AppThunk<unknown>
  describe: (state: AppState) => string | null
  refuse: () => AppThunk<unknown>
}

export function openGuardedConfirmation(request: GuardedConfirmation): AppThunk {
  return (dispatch, getState) => {
    const ask = (user: UserRecord | null) =>
      dispatch(updateSaleReducer({ saleStatus: request.status, cancellationPermissionUser: user }))

    const isSelfCheckout = getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
    if (isSelfCheckout || !lacksPermission(request.permission)) {
      ask(null)
      return
    }
    dispatch(
      askPermission(
        request.permission,
        (user, { scanned }) => (scanned ? dispatch(request.run(user)) : ask(user)),
        () => dispatch(request.refuse()),
        request.describe(getState()),
      ),
    )
  }
}

/** Runs the confirmed action in the name of whoever allowed it. */
export function runWithGrantedUser(run: (user: UserRecord | null) => AppThunk<unknown>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const user = getState().SceneSale.cancellationPermissionUser
    if (user) dispatch(updateSaleReducer({ cancellationPermissionUser: null }))
    await dispatch(run(user))
  }
}
