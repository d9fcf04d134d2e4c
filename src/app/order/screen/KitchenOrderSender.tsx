import { useEffect } from 'react'
import { useAppDispatch } from '@/core/store'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sendWaitingOrders } from '@/order/production/sendWaitingOrder'
import { reconcileOfflinePresales } from '@/sync/upload/reconcileOfflinePresales'

const RETRY_MS = 15_000

/**
 * Sends what the kitchen could not hear of while the line was down: as soon as it is back, and then now and again. What was
 * paid meanwhile is then closed at the Portal too: another checkout would charge it once more.
 */
export function KitchenOrderSender() {
  const dispatch = useAppDispatch()
  useEffect(() => {
    const send = async () => {
      if (!isDatabaseOpen()) return
      await dispatch(sendWaitingOrders()).catch(error => logFailure('Erro ao enviar pedidos ao preparo:', error))
    }
    const catchUp = async () => {
      await send()
      if (isDatabaseOpen()) await dispatch(reconcileOfflinePresales())
    }
    const timer = window.setInterval(send, RETRY_MS)
    window.addEventListener('online', catchUp)
    return () => {
      window.clearInterval(timer)
      window.removeEventListener('online', catchUp)
    }
  }, [dispatch])
  return null
}
