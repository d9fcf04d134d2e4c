import { useEffect } from 'react'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sendWaitingOrders } from '@/order/production/sendKitchenOrder'
import { reconcileOfflinePresales } from '@/sync/upload/reconcileOfflinePresales'

const RETRY_MS = 15_000

/**
 * Sends what the kitchen could not hear of while the line was down or the Portal silent: as soon as they are back, and then
 * now and again. What was paid meanwhile is then closed at the Portal too: another checkout would charge it once more.
 */
export function KitchenOrderSender() {
  const dispatch = useAppDispatch()
  const isPortalUp = useAppState(state => state.HelperDiagnostic.statusServer)
  useEffect(() => {
    if (isPortalUp) void dispatch(catchUp())
  }, [dispatch, isPortalUp])
  useEffect(() => {
    const timer = window.setInterval(() => dispatch(send()), RETRY_MS)
    const hurry = () => dispatch(catchUp())
    window.addEventListener('online', hurry)
    return () => {
      window.clearInterval(timer)
      window.removeEventListener('online', hurry)
    }
  }, [dispatch])
  return null
}

function send(): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!isDatabaseOpen()) return
    await dispatch(sendWaitingOrders()).catch(error => logFailure('Erro ao enviar pedidos ao preparo:', error))
  }
}

function catchUp(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(send())
    if (isDatabaseOpen()) await dispatch(reconcileOfflinePresales())
  }
}
