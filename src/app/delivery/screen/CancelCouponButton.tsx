import { useEffect, useState } from 'react'
import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch, useAppState } from '@/core/store'
import { listOrdersInProgress } from '@/delivery/listOrdersInProgress'
import type { OrderRow } from '@/delivery/order/listOrders'
import { hasStandingCoupon } from '@/delivery/order/standingCoupon'
import { db } from '@/helper/Database/database'
import { startDocumentCancellation } from '@/sale/engine/document/startDocumentCancellation'
import { readSavedSale } from '@/sale/state/savedSale'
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

  const searchSale = async () => {
    // After a start the sale is only on the disk, and the search would take its place there.
    if (isSaleOpen || readSavedSale()?.saleInitialized) {
      return showFastMessage('Finalize ou cancele antes a venda em andamento.', 'warning')
    }
    const coupon = await db.document.get(row.iddocument ?? '')
    // The next look at the orders is for those in progress again.
    dispatch(listOrdersInProgress('idifoodorder' in row ? 'ifood' : 'food99'))
    navigateTo('/Sale')
    // Without its number the last sale is found first, which may be another customer's.
    await dispatch(startDocumentCancellation(String(coupon?.document_number ?? '')))
  }
  return (
    <ActionButton
      text="Cancelar cupom fiscal"
      icon="receipt"
      color="danger"
      onClick={() => searchSale().catch(showOrderFailure)}
    />
  )
}
