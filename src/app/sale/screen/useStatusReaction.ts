import { useEffect } from 'react'
import { type AppThunk, useAppState, useAppStore } from '@/core/store'
import type { SaleStatus } from '@/type/sale'

/** Runs once for each status that the sale stays in, and again when the unit of a typed value is switched. */
export function useStatusReaction(react: (status: SaleStatus) => AppThunk<unknown>) {
  const { dispatch, getState } = useAppStore()
  const status = useAppState(state => state.SceneSale.saleStatus)
  const typeOfValueEntered = useAppState(state => state.SceneSale.typeOfValueEntered)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new unit asks anew
  useEffect(() => {
    // On arrival the stored sale has come back since this was drawn.
    if (status && status === getState().SceneSale.saleStatus) dispatch(react(status))
  }, [dispatch, getState, react, status, typeOfValueEntered])
}
