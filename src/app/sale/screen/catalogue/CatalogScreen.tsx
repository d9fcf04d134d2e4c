import { useEffect } from 'react'
import { type AppThunk, useAppStore } from '@/core/store'
import { watchTable } from '@/order/table/watchTable'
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
      <DocumentFinderDialog isTouchOnly />
      <CustomerEmailDialog />
    </>
  )
}

function CatalogWatch() {
  const store = useAppStore()
  useCatalogTheme()
  useStatusReaction(askGuests)
  useEffect(() => watchTable(store), [store])
  useErrorNotices()
  return null
}

/** Guests answer what an entry asks, except its price. */
function askGuests(status: SaleStatus): AppThunk {
  return dispatch => {
    if (status === STATUS_WAITING_PRODUCT_PRICE) return dispatch(refuseEntry('Produto indisponível para venda'))
    dispatch(showStatusConfirmation())
    dispatch(showStatusPrompt())
  }
}
