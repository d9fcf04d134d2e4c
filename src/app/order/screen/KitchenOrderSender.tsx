import { useEffect } from 'react'
import { type AppThunk, useAppDispatch } from '@/core/store'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sendWaitingOrders } from '@/order/production/sendKitchenOrder'
import { reconcileOfflinePresales } from '@/sync/upload/reconcileOfflinePresales'

const RETRY_MS = 15_000

/**
 * Sends what the kitchen could not hear of while the line was down or the Portal silent, now and again until they are back.
 * What was paid meanwhile is then closed at the Portal too: another checkout would charge it once more.
 */
export function KitchenOrderSender() {
  const dispatch = useAppDispatch()
  useEffect(() => {
    const retry = () => dispatch(catchUp())
    const timer = window.setInterval(retry, RETRY_MS)
    window.addEventListener('online', retry)
    return () => {
      window.clearInterval(timer)
      window.removeEventListener('online', retry)
    }
  }, [dispatch])
  return null
}

function catchUp(): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!isDatabaseOpen()) return
    await dispatch(sendWaitingOrders()).catch(error => logFailure('Erro ao enviar pedidos ao preparo:', error))
    await dispatch(reconcileOfflinePresales()).catch(error => logFailure('Erro ao reconciliar pré-vendas:', error))
  }
}
