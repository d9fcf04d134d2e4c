/*
 * Joins the menu with its dialogs and with the watchers that keep it going. The watchers sit in a
 * component that draws nothing, so a change in the state they follow does not render the layout
 * again. They set the theme, answer changes of the sale's status, keep the table up to date and
 * show errors.
 */
import { useEffect } from 'react'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { PRESALE_REFRESH_MS } from '@/order/portal/listPreSales'
import { getFixedTable, keepTable } from '@/order/table/keepTable'
import { showStatusConfirmation, showStatusPrompt } from '@/sale/input/statusPrompts'
import { refuseEntry } from '@/sale/item/refuseEntry'
import { CustomerEmailDialog } from '@/sale/screen/dialog/CustomerEmailDialog'
import { CustomerNameDialog } from '@/sale/screen/dialog/CustomerNameDialog'
import { DocumentFinderDialog } from '@/sale/screen/dialog/DocumentFinderDialog'
import { useErrorNotices } from '@/sale/screen/useErrorNotices'
import { useStatusReaction } from '@/sale/screen/useStatusReaction'
import { type SaleStatus, STATUS_WAITING_PRODUCT_PRICE } from '@/type/sale'
import { CatalogLayout } from './CatalogLayout'
import { useCatalogTheme } from './useCatalogTheme'

/** The menu on a table: the guests order, split the bill and call the waiter. */
export function CatalogScreen() {
  return (
    <>
      <CatalogWatch />
      <CatalogLayout />
      <CustomerNameDialog />
      <DocumentFinderDialog />
      <CustomerEmailDialog />
    </>
  )
}

function CatalogWatch() {
  useCatalogTheme()
  useStatusReaction(askGuests)
  useTable()
  useErrorNotices()
  return null
}

function useTable() {
  const dispatch = useAppDispatch()
  const saleKey = useAppState(state => state.SceneSale.saleKey)
  const table = useAppState(getFixedTable)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new sale and another number want a table at once
  useEffect(() => {
    // The error is caught here, so a failed look is logged and the timer simply tries again at the
    // next turn.
    const look = () => dispatch(keepTable()).catch(error => console.error('Falha ao ler a mesa:', error))
    void look()
    const timer = setInterval(look, PRESALE_REFRESH_MS)
    // Without this, each new sale or table number would leave one more timer running beside the
    // new one.
    return () => clearInterval(timer)
  }, [dispatch, saleKey, table])
}

/** Guests answer what an entry asks, except its price. */
function askGuests(status: SaleStatus): AppThunk {
  return dispatch => {
    // Returns before the prompts: the entry is refused as unavailable, and the guests are never
    // asked for a price.
    if (status === STATUS_WAITING_PRODUCT_PRICE) return dispatch(refuseEntry('Produto indisponível para venda'))
    dispatch(showStatusConfirmation())
    dispatch(showStatusPrompt())
  }
}
