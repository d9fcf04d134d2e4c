import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import type { HelperSettings } from '@/type/HelperSettings'
import { pollRemoteRequest } from './pollRemoteRequest'

/** Asks the Portal for its requests as long as the terminal is registered. */
export function RemoteRequestPoller() {
  const dispatch = useAppDispatch()
  const intervalMs = useAppState(state => getPollInterval(state.HelperSettings))

  useEffect(() => {
    if (intervalMs === null) return undefined
    const timer = setInterval(() => void dispatch(pollRemoteRequest()), intervalMs)
    return () => clearInterval(timer)
  }, [dispatch, intervalMs])

  return null
}

/** A kitchen waits for its tickets, a customer for the confirmation of an order; all else can wait a minute. */
export function getPollInterval({ system, printer, presale, pedizap, food99 }: HelperSettings): number | null {
  if (!system.initialized) return null
  if (printer.active && presale.activeRemotePrinter) return 5_000
  return pedizap?.active || food99.active ? 20_000 : 60_000
}
