import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { startMicroTerminalServer } from '@/device/server/microTerminal/startMicroTerminalServer'
import { isDesktopShell } from '@/helper/Function/platform'

/**
 * Serves the micro terminals of the store's network, on every scene. Other settings need no restart: each connection
 * and each question reads them anew.
 */
export function MicroTerminalServer() {
  const dispatch = useAppDispatch()
  const isOn = useAppState(({ HelperSettings: { presale } }) => Boolean(presale?.active && presale.microTerminalServer))
  useEffect(() => (isOn && isDesktopShell() ? dispatch(startMicroTerminalServer()) : undefined), [dispatch, isOn])
  return null
}
