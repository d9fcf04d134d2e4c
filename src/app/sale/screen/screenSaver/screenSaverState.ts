import { isCounterFree } from '@/core/dialog/isCounterFree'
import { HelperScreenSaver } from '@/core/slices/HelperScreenSaver'
import type { AppState, AppThunk } from '@/core/store'
import { isCounter } from '@/type/saleModels'

export const activateScreenSaver = (): AppThunk => HelperScreenSaver.updateReducer({ active: true })
export const deactivateScreenSaver = (): AppThunk => HelperScreenSaver.updateReducer({ active: false })

/** The shop has pictures to show, and nothing at all is going on at this counter. */
export function isScreenSaverEligible(state: AppState): boolean {
  const { screenSaver, general } = state.HelperSettings
  if (!screenSaver.active || !screenSaver.images?.length || !isCounter(general)) return false
  return !state.HelperValueGetter.visible && isCounterFree(state)
}
