import { useEffect } from 'react'
import { useAppStore } from '@/core/store'
import { getAvailableActionGroups } from '@/sale/input/actionGroups'

/** A fast key must not meet the actions of the last picture: they are computed with every change of the sale. */
export function useOfferedActions() {
  const store = useAppStore()
  useEffect(() => {
    let last = store.getState()
    getAvailableActionGroups(last)
    return store.subscribe(() => {
      const state = store.getState()
      const isSame =
        state.SceneSale === last.SceneSale &&
        state.HelperSettings === last.HelperSettings &&
        state.HelperCashierHistory === last.HelperCashierHistory
      last = state
      if (!isSame) getAvailableActionGroups(state)
    })
  }, [store])
}
