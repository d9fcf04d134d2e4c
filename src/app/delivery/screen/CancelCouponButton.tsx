import { useEffect, useState } from 'react'
import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch, useAppState } from '@/core/store'
import type { OrderRow } from '@/delivery/order/listOrders'
import { hasStandingCoupon } from '@/delivery/order/standingCoupon'
import { startDocumentCancellation } from '@/sale/engine/document/startDocumentCancellation'
import { ActionButton } from './orderActions'
import { showOrderFailure } from './useWork'

/** For an order whose coupon stands although it was cancelled or changed: opens the search for the sale to cancel. */
export function CancelCouponButton({ row }: { row: OrderRow }) {
  const dispatch = useAppDispatch()
  const isSaleOpen = useAppState(state => state.SceneSale.saleInitialized)
  const [isStanding, setStanding] = useState(false)
  useEffect(() => {
    hasStandingCoupon(row).then(setStanding, () => setStanding(false))
  }, [row])
  if (!isStanding) return null

  const searchSale = () => {
    if (isSaleOpen) return showFastMessage('Finalize ou cancele antes a venda em andamento.', 'warning')
    navigateTo('/Sale')
    dispatch(startDocumentCancellation()).catch(showOrderFailure)
  }
  return <ActionButton text="Cancelar cupom fiscal" icon="receipt" color="danger" onClick={searchSale} />
}
