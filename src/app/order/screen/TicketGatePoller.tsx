import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { isDesktopShell } from '@/helper/Function/platform'
import { checkPreSalesUpdates } from '@/order/ticketGate/checkPreSalesUpdates'

const POLL_MS = 10_000

/** Keeps the ticket gate's files up to date, while the shop has a gate and this terminal can write files. */
export function TicketGatePoller() {
  const dispatch = useAppDispatch()
  const model = useAppState(state => state.HelperSettings.presale.ticketGateModel)
  const folder = useAppState(state => state.HelperSettings.presale.ticketGateDirName)
  useEffect(() => {
    if (!model || !folder || !isDesktopShell()) return
    const timer = window.setInterval(() => dispatch(checkPreSalesUpdates()), POLL_MS)
    return () => window.clearInterval(timer)
  }, [dispatch, model, folder])
  return null
}
