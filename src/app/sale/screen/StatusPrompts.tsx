import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { showStatusConfirmation, showStatusPrompt } from '@/sale/input/statusPrompts'

/** What a status asks opens as a dialog or as a keypad: there is no prompt band here. */
export function StatusPrompts() {
  const dispatch = useAppDispatch()
  const status = useAppState(state => state.SceneSale.saleStatus)
  const typeOfValueEntered = useAppState(state => state.SceneSale.typeOfValueEntered)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new status or unit asks anew
  useEffect(() => {
    dispatch(showStatusConfirmation())
    dispatch(showStatusPrompt())
  }, [dispatch, status, typeOfValueEntered])
  return null
}
