import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { logFailure } from '@/helper/Function/report/logFailure'
import { printKeptTickets } from '@/order/production/kitchenTickets'
import type { HelperSettings } from '@/type/HelperSettings'
import { pollRemoteRequest } from './pollRemoteRequest'

const PRINTER_RETRY_MS = 30_000

/** Asks the Portal for its requests as long as the terminal is registered, and prints what a printer was off for. */
export function RemoteRequestPoller() {
  const dispatch = useAppDispatch()
  const intervalMs = useAppState(state => getPollInterval(state.HelperSettings))

  useEffect(() => {
    if (intervalMs === null) return undefined
    const timer = setInterval(() => void dispatch(pollRemoteRequest()), intervalMs)
    return () => clearInterval(timer)
  }, [dispatch, intervalMs])

  useEffect(() => {
    const print = () => {
      if (!isDatabaseOpen()) return
      dispatch(printKeptTickets()).catch(error => logFailure('Erro ao imprimir pedidos que esperavam:', error))
    }
    const timer = setInterval(print, PRINTER_RETRY_MS)
    return () => clearInterval(timer)
  }, [dispatch])

  return null
}

/** A kitchen waits for its tickets, a customer for the confirmation of an order; all else can wait a minute. */
export function getPollInterval({ system, printer, presale, pedizap, food99 }: HelperSettings): number | null {
  if (!system.initialized) return null
  if (printer.active && presale.activeRemotePrinter) return 5_000
  return pedizap?.active || food99.active ? 20_000 : 60_000
}
