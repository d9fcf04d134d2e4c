/*
 * Chooses from the sale's status which of three screens the waiter sees: the list, the items of
 * the open pre-sale or the choice of products. Prompts, errors, the offline notice and the
 * customer's name stand around that screen and outlast a change of it.
 */
import { type AppState, useAppState } from '@/core/store'
import { CustomerNameDialog } from '@/sale/screen/dialog/CustomerNameDialog'
import { OfflinePreSalesNotice } from '@/sale/screen/presale/OfflinePreSalesNotice'
import { SaleErrorDialog } from '@/sale/screen/SaleErrorDialog'
import { StatusPrompts } from '@/sale/screen/StatusPrompts'
import { useCategories } from '@/sale/screen/selection/useCategories'
import * as is from '@/type/sale'
import { PreSaleCollectorList } from './PreSaleCollectorList'
import { PreSaleItemsScreen } from './PreSaleItemsScreen'
import { PreSaleProductSelection } from './PreSaleProductSelection'
import '@/sale/screen/presale/presale.css'
import './collector.css'

/**
 * Menu, edit and merge are dialogs over the list. Were their status missing here, the list that
 * draws them would vanish as they open.
 */
const LIST_STATUSES: readonly (is.SaleStatus | null)[] = [
  is.STATUS_LISTING_PRESALES,
  is.STATUS_SHOWING_PRESALE_MENU,
  is.STATUS_SHOWING_PRESALE_EDIT,
  is.STATUS_SHOWING_PRESALE_MERGE,
  is.STATUS_WAITING_SCREEN_PRINTER,
]

/** The waiter's pad: nothing is paid here, and every change goes to the Portal at once. */
export function PreSaleCollectorScreen() {
  const Screen = useAppState(chooseScreen)
  useCategories()
  return (
    <div className="PreSaleCollectorScreen">
      <StatusPrompts />
      <SaleErrorDialog />
      <OfflinePreSalesNotice />
      <Screen />
      <CustomerNameDialog />
    </div>
  )
}

/** Whatever else the entry of a product asks opens over the products. */
function chooseScreen({ SceneSale: { saleStatus, selectedProductListEditingIndex } }: AppState) {
  if (!saleStatus || LIST_STATUSES.includes(saleStatus)) return PreSaleCollectorList
  // Compared with null because index 0 is the first line of the list and would count as false.
  const isEditing = saleStatus === is.STATUS_WAITING_PRODUCT_QUANTITY && selectedProductListEditingIndex !== null
  return isEditing || saleStatus === is.STATUS_LISTING_PRESALE_PRODUCTS ? PreSaleItemsScreen : PreSaleProductSelection
}
