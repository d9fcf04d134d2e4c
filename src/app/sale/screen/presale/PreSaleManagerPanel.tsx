/*
 * Lays out the presale manager, with the list in one half and the items in the other, and keeps
 * the list fresh while it is open. The refresh is a component that draws nothing, so its
 * subscriptions do not redraw the panels.
 */
import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { listPreSales, PRESALE_REFRESH_MS } from '@/order/portal/listPreSales'
import { STATUS_MANAGING_PRESALE } from '@/type/sale'
import { OfflinePreSalesNotice } from './OfflinePreSalesNotice'
import { PreSaleItemsPanel } from './PreSaleItemsPanel'
import { PreSaleListPanel } from './PreSaleListPanel'
import './presale.css'

/** The presales of one type, and the items of the selected one. Its keys are those of the sale's status. */
export function PreSaleManagerPanel() {
  return (
    <div className="PreSaleManagerPanel">
      <ListRefresh />
      <OfflinePreSalesNotice />
      <div className="halves">
        <PreSaleListPanel />
        <PreSaleItemsPanel />
      </div>
    </div>
  )
}

function ListRefresh() {
  const dispatch = useAppDispatch()
  const type = useAppState(({ SceneSale }) => SceneSale.saleStatus === STATUS_MANAGING_PRESALE && SceneSale.preSaleType)
  const selected = useAppState(state => state.SceneSale.selectedPreSale?.idpresale)
  // Without a selection the list is read at once; with one, only at the next interval. A change of
  // type or selection starts the interval anew.
  useEffect(() => {
    if (!type) return
    if (!selected) dispatch(listPreSales())
    const timer = window.setInterval(() => dispatch(listPreSales()), PRESALE_REFRESH_MS)
    return () => window.clearInterval(timer)
  }, [dispatch, type, selected])
  return null
}
