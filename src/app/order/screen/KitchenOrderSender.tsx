import { useEffect } from 'react'
import { useAppDispatch } from '@/core/store'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sendWaitingOrders } from '@/order/production/sendWaitingOrder'

const RETRY_MS = 15_000

/** Sends what the kitchen could not hear of while the line was down: as soon as it is back, and then now and again. */
export function KitchenOrderSender() {
  const dispatch = useAppDispatch()
  useEffect(() => {
    const send = () => {
      if (!isDatabaseOpen()) return
      dispatch(sendWaitingOrders()).catch(error => logFailure('Erro ao enviar pedidos ao preparo:', error))
    }
    const timer = window.setInterval(send, RETRY_MS)
    window.addEventListener('online', send)
    return () => {
      window.clearInterval(timer)
      window.removeEventListener('online', send)
    }
  }, [dispatch])
  return null
}
