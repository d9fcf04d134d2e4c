import type { AppThunk } from '@/core/store'
import { sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import { SALEMODEL_PRESALECOLLECTOR, STATUS_LISTING_PRESALE_PRODUCTS, STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Nothing is being entered, and no line edited. */
export const NO_ENTRY = {
  product: null,
  productCode: null,
  productComplements: null,
  pizzaDraft: null,
  productQuantity: null,
  productQuantityInformed: false,
  productTotalValue: null,
  productTotalValuePermissionUser: null,
  productSplitQuantity: null,
  productPriceBeforeManualEdit: null,
  productEntryMethod: null,
  labelWeight: null,
  labelWeightChecked: false,
  labelWeightRead: null,
  labelWeightError: null,
  productNote: null,
  productCustomerName: null,
  selectedProductListEditingIndex: null,
  selectedProductEditingPermissionUser: null,
  comboQueue: [],
  comboCurrentItem: null,
  // Enter takes the result that is marked: the last product's must not stand there when the next search begins.
  searchProductResult: [],
  searchProductSelectedIndex: null,
  interactiveHumanIn: '',
  interactiveHumanOut: '',
} satisfies Partial<SceneSaleState>

/** Ends an entry, accepted or refused, so that nothing of it reaches the next one. */
export function resetProduct(): AppThunk<void> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { product, productCode, comboCurrentItem, selectedProductListEditingIndex } = SceneSale
    sendScanDiagnostic('reset-product', { name: product?.name, code: productCode })

    const isBackToPreSale =
      selectedProductListEditingIndex !== null && HelperSettings.general.saleModel === SALEMODEL_PRESALECOLLECTOR
    const saleStatus = isBackToPreSale ? STATUS_LISTING_PRESALE_PRODUCTS : STATUS_WAITING_PRODUCT
    if (!comboCurrentItem) {
      dispatch(updateSaleReducer({ ...NO_ENTRY, saleStatus }))
      return
    }
    // A combo is sold whole or not at all.
    const productList = SceneSale.productList.filter(
      line => line.comboInstanceUuid !== comboCurrentItem.comboInstanceUuid,
    )
    dispatch(
      updateSaleReducer({
        ...NO_ENTRY,
        saleStatus,
        productList,
        alteredProductIndexList: [],
        selectedProductListIndex: null,
      }),
    )
  }
}
