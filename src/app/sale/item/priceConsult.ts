import { askPermission } from '@/core/permission/askPermission'
import { isPermissionWithheld } from '@/core/permission/hasPermission'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import { STATUS_WAITING_CONSULT_PRICE, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { forgetRunningSearch } from './runProductSearch'

/** A consult released by a supervisor ends after this long without a change. */
export const PRICE_CONSULT_IDLE_MS = 15_000

const NO_RESULTS = {
  searchProductResult: [],
  searchProductSelectedIndex: null,
  interactiveHumanIn: '',
  interactiveHumanOut: '',
}

/** Lets the operator look up a price in the middle of a sale, if need be with a supervisor's release. */
export function enterPriceConsult(): AppThunk<Promise<void>> {
  return async dispatch => {
    const release = (priceConsultReleasedBy: UserRecord | null) => {
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_CONSULT_PRICE,
          priceConsultReleasedBy,
          priceConsultUsed: false,
        }),
      )
    }
    if (!isPermissionWithheld('can_consult_price')) release(null)
    else dispatch(askPermission('can_consult_price', release, () => {}, 'Consulta de preço'))
  }
}

/** A supervisor releases one consult: the next one asks again. */
export function startNewPriceConsult(): AppThunk<Promise<void>> {
  return async dispatch => {
    forgetRunningSearch()
    dispatch(updateSaleReducer({ ...NO_RESULTS, saleStatus: STATUS_WAITING_CONSULT_PRICE }))
    dispatch(
      askPermission(
        'can_consult_price',
        priceConsultReleasedBy => dispatch(updateSaleReducer({ priceConsultReleasedBy, priceConsultUsed: false })),
        () => dispatch(leavePriceConsult()),
        'Nova consulta de preço',
      ),
    )
  }
}

/** Goes back to where the consult was opened. */
export function leavePriceConsult(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    forgetRunningSearch()
    const { lastSaleStatus, initialSaleStatus } = getState().SceneSale
    const saleStatus = lastSaleStatus || initialSaleStatus || STATUS_WAITING_PRODUCT
    dispatch(updateSaleReducer({ ...NO_RESULTS, saleStatus }))
  }
}
