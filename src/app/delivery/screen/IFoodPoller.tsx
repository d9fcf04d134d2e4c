/*
 * Keeps iFood orders up to date in the background and renders nothing. A store that is not a
 * grocery runs repeated passes, which ensure the token, read events and at times check the store's
 * status and stuck orders. A grocery checks its status once and then only looks after stuck
 * orders.
 */
import { useEffect, useRef } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { checkNewEvents } from '@/delivery/ifood/checkNewEvents'
import { checkMerchantStatus, createIFoodInstance } from '@/delivery/ifood/createIFoodInstance'
import type { IFoodIntegration } from '@/delivery/ifood/IFoodIntegration'
import { resolveStuckIFoodOrders } from '@/delivery/ifood/resolveIFoodOrder'
import { getCurrentRoute } from '@/helper/Function/screen'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { repeatAfter } from './repeatAfter'

const PASS_PAUSE_MS = 30_000
const STUCK_ORDERS_PAUSE_MS = 600_000

/** Asks iFood for its events while the integration is on. A grocery's orders come through the Portal instead. */
export function IFoodPoller() {
  const dispatch = useAppDispatch()
  const isActive = useAppState(state => state.HelperSettings.ifood.active)
  const isGrocery = useAppState(state => state.HelperSettings.ifood.operationType === 'grocery')
  const isExpired = useAppState(state => state.HelperSettings.ifood.authorizationExpired)
  const passes = useRef(0)

  useEffect(() => {
    if (!isActive) return undefined
    const ifood = dispatch(createIFoodInstance())
    const onFailure = (error: unknown) => ifood.logSynchronizationFailure(error)
    // The function that repeatAfter returns becomes the effect's cleanup, so a changed setting
    // stops the old loop before the new one starts.
    if (!isGrocery) return repeatAfter(PASS_PAUSE_MS, () => runPass(ifood, passes), onFailure)
    void checkMerchantStatus(ifood)
    return repeatAfter(STUCK_ORDERS_PAUSE_MS, () => resolveStuckIFoodOrders(ifood), onFailure)
  }, [dispatch, isActive, isGrocery])

  useEffect(() => {
    // The passes that ensure the token do not run for a grocery, so a leftover flag is cleared
    // here.
    if (isActive && isGrocery && isExpired) void dispatch(saveSettings({ ifood: { authorizationExpired: false } }))
  }, [dispatch, isActive, isGrocery, isExpired])

  return null
}

/** The store's status is read about every five minutes, a stuck order every ten. */
async function runPass(ifood: IFoodIntegration, passes: { current: number }): Promise<void> {
  await ifood.authorization.ensureAccessToken()
  // Counted only once the token is there. Passes 1, 11 and 21 check the status, 20 and 40 the
  // stuck orders; with the manager open, the status is checked on each pass.
  const pass = ++passes.current
  if (getCurrentRoute() === 'IFoodManager' || pass % 10 === 1) await checkMerchantStatus(ifood)
  // Events come before the stuck orders, so news that has already arrived is taken in first.
  await checkNewEvents(ifood)
  if (pass % 20 === 0) await resolveStuckIFoodOrders(ifood)
}
