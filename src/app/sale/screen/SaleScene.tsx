import type { ComponentType } from 'react'
import { navigateTo } from '@/core/history'
import { Scene } from '@/core/scene/Scene'
import { useAppDispatch, useAppState } from '@/core/store'
import { RejectedSalesGate } from '@/fiscal/screen/RejectedSalesGate'
import { CatalogScreen } from '@/sale/screen/catalogue/CatalogScreen'
import { PreSaleCollectorScreen } from '@/sale/screen/collector/PreSaleCollectorScreen'
import { WaiterLoginDialog } from '@/sale/screen/collector/WaiterLoginDialog'
import { CustomerDialogs } from '@/sale/screen/customer/CustomerDialogs'
import { CustomerOrdersDialog } from '@/sale/screen/customerOrder/CustomerOrdersDialog'
import { AdminMenu } from '@/sale/screen/dialog/AdminMenu'
import { BleedGateDialog } from '@/sale/screen/dialog/BleedGateDialog'
import { CancellationReasonDialog } from '@/sale/screen/dialog/CancellationReasonDialog'
import { DocumentReloadDialog } from '@/sale/screen/dialog/DocumentReloadDialog'
import { EditProductMenu } from '@/sale/screen/dialog/EditProductMenu'
import { ProductNoteDialog, SaleNoteDialog } from '@/sale/screen/dialog/NoteDialogs'
import { PriceListDialog } from '@/sale/screen/dialog/PriceListDialog'
import { PromotionSummaryDialog } from '@/sale/screen/dialog/PromotionSummaryDialog'
import { ReturnProductsDialog } from '@/sale/screen/dialog/ReturnProductsDialog'
import { ReturnTypeDialog } from '@/sale/screen/dialog/ReturnTypeDialog'
import { ScaleReadingDialog } from '@/sale/screen/dialog/ScaleReadingDialog'
import { ScreenPrinterModal } from '@/sale/screen/dialog/ScreenPrinterModal'
import { VoucherRemainderDialog } from '@/sale/screen/dialog/VoucherRemainderDialog'
import { PixQrCodeDialog } from '@/sale/screen/payment/PixQrCodeDialog'
import { PizzaBuilderDialog } from '@/sale/screen/pizza/PizzaBuilderDialog'
import { ProductComplementsDialog } from '@/sale/screen/pizza/ProductComplementsDialog'
import { PriceCheckerLayout } from '@/sale/screen/priceChecker/PriceCheckerLayout'
import { ScreenSaverOverlay } from '@/sale/screen/screenSaver/ScreenSaverOverlay'
import { SelfCheckoutLayout } from '@/sale/screen/selfCheckout/SelfCheckoutLayout'
import { SelfServiceScaleScreen } from '@/sale/screen/selfServiceScale/SelfServiceScaleScreen'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  OPERATION_BUDGET,
  SALEMODEL_CATALOG,
  SALEMODEL_CATEGORIZED,
  SALEMODEL_PRESALECOLLECTOR,
  SALEMODEL_PRICECHECKER,
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_SELFSERVICESCALE,
  SALEMODEL_TRADITIONAL,
} from '@/type/sale'
import { CategorizedLayout } from './CategorizedLayout'
import { SaleWatch } from './SaleWatch'
import { TraditionalLayout } from './TraditionalLayout'
import './sale.css'

/**
 * Each sale model asks in its own way what a status wants to know, and tells an error:
 *
 * | model              | a value          | a yes or no                        | an error         |
 * |--------------------|------------------|------------------------------------|------------------|
 * | traditional        | InteractivePanel | InteractivePanel, StatusQuestions  | InteractivePanel |
 * | categorized        | StatusPrompts    | StatusPrompts                      | SaleErrorDialog  |
 * | waiter's pad       | StatusPrompts    | StatusPrompts                      | SaleErrorDialog  |
 * | self-checkout      | like StatusPrompts, through enterSelfCheckoutStatus   | useErrorNotices  |
 * | menu on the table  | like StatusPrompts, through askGuests                 | useErrorNotices  |
 * | price checker      | InteractivePanel | nothing                            | InteractivePanel |
 * | self-service scale | nothing          | nothing                            | its own screen   |
 *
 * - InteractivePanel is the band across the top: it shows the text of `getStatusPrompt`, and `sale/input/statusKeys/`
 *   takes the keys.
 * - StatusQuestions opens the few dialogs that the band can't replace, like the one with the change.
 * - StatusPrompts opens a keypad (`sale/input/prompt/`) or a dialog with buttons (`sale/input/statusPrompts.ts`).
 * - StatusDialog is the frame of what has fields or a list, in every model.
 */
const LAYOUTS: Record<string, ComponentType | undefined> = {
  [SALEMODEL_TRADITIONAL]: TraditionalLayout,
  [SALEMODEL_CATEGORIZED]: CategorizedLayout,
  [SALEMODEL_SELFCHECKOUT]: SelfCheckoutLayout,
  [SALEMODEL_PRICECHECKER]: PriceCheckerLayout,
  [SALEMODEL_SELFSERVICESCALE]: SelfServiceScaleScreen,
  [SALEMODEL_CATALOG]: CatalogScreen,
  [SALEMODEL_PRESALECOLLECTOR]: PreSaleCollectorScreen,
}

/** Where things are sold, in the way that the shop chose. */
export function SaleScene() {
  const Layout = useAppState(state => LAYOUTS[state.HelperSettings.general.saleModel])
  const isBudget = useAppState(state => state.SceneSale.operation === OPERATION_BUDGET)
  return (
    <Scene overflow={false} className={`SceneSale ${isBudget ? 'budget' : ''}`}>
      <SaleWatch />
      {Layout && <Layout />}
      <SaleDialogs />
    </Scene>
  )
}

/** What can open over any layout, subject by subject. */
function SaleDialogs() {
  return (
    <>
      {/* Lines */}
      <ScaleReadingDialog />
      <PizzaBuilderDialog />
      <ProductComplementsDialog />
      <ProductNoteDialog />
      <EditProductMenu />

      {/* Customers */}
      <CustomerDialogs />
      <CustomerOrdersDialog />

      {/* Comandas */}
      <WaiterLoginDialog />

      {/* Prices and promotions */}
      <PriceListDialog />
      <PromotionSummaryDialog />

      {/* Payment */}
      <PixQrCodeDialog />
      <VoucherRemainderDialog />

      {/* Documents and returns */}
      <ScreenPrinterModal />
      <SaleNoteDialog />
      <ReturnProductsDialog />
      <DocumentReloadDialog />
      <ReturnTypeDialog />
      <CancellationReasonDialog />

      {/* The terminal itself */}
      <AdminMenu />
      <RejectedSales />
      <BleedGateDialog />
      <ScreenSaverOverlay />
    </>
  )
}

function RejectedSales() {
  const dispatch = useAppDispatch()
  const isShown = useAppState(state => state.SceneSale.showRejectedSalesGate)
  const proceed = () => dispatch(updateSaleReducer({ showRejectedSalesGate: false }))
  const goBack = () => {
    proceed()
    navigateTo('/Home')
  }
  return <RejectedSalesGate show={isShown} onProceed={proceed} onBack={goBack} />
}
