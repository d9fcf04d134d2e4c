/*
 * Once the settings are initialized, dispatches the diagnostic check after 1 s and then at 20 s,
 * 40 s and so on, until it is unmounted.
 */
import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { runDiagnosticCheck } from './runDiagnosticCheck'

const FIRST_CHECK_MS = 1_000
const CHECK_INTERVAL_MS = 20_000

/** Watches internet, server, clock and TEF client for as long as the application runs. */
export function DiagnosticMonitor() {
  const dispatch = useAppDispatch()
  const isInitialized = useAppState(state => state.HelperSettings.system.initialized)

  useEffect(() => {
    if (!isInitialized) return undefined
    // Nothing waits for the check: the interval goes on at its own pace, however long one takes.
    const check = () => dispatch(runDiagnosticCheck())
    const first = setTimeout(check, FIRST_CHECK_MS)
    const regular = setInterval(check, CHECK_INTERVAL_MS)
    return () => {
      clearTimeout(first)
      clearInterval(regular)
    }
  }, [dispatch, isInitialized])

  return null
}
