/*
 * Moves an error of the sale out of the state and into a dialog. It draws nothing itself.
 */
import { useEffect } from 'react'
import { dialogShow } from '@/core/slices/dialogQueue'
import { useAppDispatch, useAppState } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SHOWING_PRODUCT_NOT_FOUND } from '@/type/sale'

/** An error interrupts: nobody looks for a message while touching products. */
export function SaleErrorDialog() {
  const dispatch = useAppDispatch()
  const error = useAppState(state => state.SceneSale.interactiveError)
  const isNotFound = useAppState(state => state.SceneSale.saleStatus === STATUS_SHOWING_PRODUCT_NOT_FOUND)
  const lastStatus = useAppState(state => state.SceneSale.lastSaleStatus)
  useEffect(() => {
    if (!error) return
    // Clearing the error first makes the next run of the effect stop early, so one error opens one
    // dialog, and the same text can be told again later. After "not found" the sale also returns
    // to its previous status.
    dispatch(updateSaleReducer({ interactiveError: '', ...(isNotFound && { saleStatus: lastStatus }) }))
    dispatch(dialogShow({ text: `<b class="text-center">${error.toLocaleUpperCase('pt-BR')}</b>` }))
  }, [dispatch, error, isNotFound, lastStatus])
  return null
}
