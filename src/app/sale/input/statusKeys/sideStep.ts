/** Steps beside the sale that lead back to it, or out of it. */

import { navigateTo } from '@/core'
import { resetSaleState, updateSaleReducer } from '@/sale/engine'
import { STATUS_CONFIRMING_EXIT, STATUS_SELECTING_PRICE_LIST } from '@/type/sale'
import type { StatusKeys } from '../keyPress'

export function sideStepKeys(): StatusKeys {
  return {
    [STATUS_SELECTING_PRICE_LIST]: [{ key: 'CANCEL', act: () => resetSaleState() }],
    [STATUS_CONFIRMING_EXIT]: [
      { key: 'CANCEL', act: ({ backStatus }) => updateSaleReducer({ saleStatus: backStatus }) },
      {
        key: 'CONFIRM',
        act:
          ({ backStatus }) =>
          dispatch => {
            dispatch(updateSaleReducer({ saleStatus: backStatus }))
            navigateTo('/Home')
          },
      },
    ],
  }
}
