/*
 * Keeps the price checker server running while the settings switch it on and the app is in the
 * desktop shell, and renders nothing. When the port changes, React runs the effect's cleanup
 * before it dispatches a new start.
 */
import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { startPriceCheckerServer } from '@/device/server/priceChecker/startPriceCheckerServer'
import { isDesktopShell } from '@/helper/Function/platform'

/** Serves the price checkers of the store's network, on every scene. */
export function PriceCheckerTerminalServer() {
  const dispatch = useAppDispatch()
  const isOn = useAppState(state => Boolean(state.HelperSettings.priceCheckerTerminal?.serverActive))
  const port = useAppState(state => state.HelperSettings.priceCheckerTerminal?.port)
  useEffect(
    () => (isOn && isDesktopShell() ? dispatch(startPriceCheckerServer(port)) : undefined),
    [dispatch, isOn, port],
  )
  return null
}
