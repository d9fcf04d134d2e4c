import { useEffect } from 'react'
import { type AppThunk, useAppStore } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { showStatusConfirmation, showStatusPrompt } from '@/sale/input/statusPrompts'
import { useStatusReaction } from './useStatusReaction'

/** What a status asks opens as a dialog or as a keypad: there is no prompt band here. */
export function StatusPrompts() {
  const { dispatch, getState } = useAppStore()
  useStatusReaction(askOperator)
  useEffect(
    () => () => {
      // Whoever asked with autoClose, like the TEF client, still waits for the answer.
      if (!getState().HelperValueGetter.autoClose) dispatch(valueGetterHide())
    },
    [dispatch, getState],
  )
  return null
}

function askOperator(): AppThunk {
  return dispatch => {
    dispatch(showStatusConfirmation())
    dispatch(showStatusPrompt())
  }
}
