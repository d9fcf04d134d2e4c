import { useEffect } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch, useAppState } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Where guests serve themselves, what the sale refuses is told in passing. */
export function useErrorNotices() {
  const dispatch = useAppDispatch()
  const error = useAppState(state => state.SceneSale.interactiveError)
  useEffect(() => {
    if (!error) return
    showFastMessage(error, 'danger')
    dispatch(updateSaleReducer({ interactiveError: '' }))
  }, [dispatch, error])
}
