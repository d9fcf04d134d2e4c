import { useEffect } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch, useAppState } from '@/core/store'
import { valueGetterRefuse } from '@/core/valueGetter/valueGetter'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Where guests serve themselves, what the sale refuses is told in passing, or where it was typed. */
export function useErrorNotices() {
  const dispatch = useAppDispatch()
  const error = useAppState(state => state.SceneSale.interactiveError)
  useEffect(() => {
    if (!error) return
    if (!dispatch(valueGetterRefuse(error))) showFastMessage(error, 'danger')
    dispatch(updateSaleReducer({ interactiveError: '' }))
  }, [dispatch, error])
}
