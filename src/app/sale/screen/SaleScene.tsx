import type { ComponentType } from 'react'
import { navigateTo, useAppDispatch, useAppState } from '@/core'
import { PlainScene } from '@/core/root/PlainScene'
import { Scene } from '@/core/root/Scene'
import { RejectedSalesGate } from '@/fiscal/RejectedSalesGate'
import { PixQrCodeDialog } from '@/payment/entry/PixQrCodeDialog'
import { updateSaleReducer } from '@/sale/engine'
import { OPERATION_BUDGET, SALEMODEL_CATEGORIZED, SALEMODEL_TRADITIONAL } from '@/type/sale'
import { CategorizedLayout } from './CategorizedLayout'
import { AdminMenu } from './dialog/AdminMenu'
import { BleedGateDialog } from './dialog/BleedGateDialog'
import { CancellationReasonDialog } from './dialog/CancellationReasonDialog'
import { CustomerRegistrationDialog } from './dialog/CustomerRegistrationDialog'
import { DocumentReloadDialog } from './dialog/DocumentReloadDialog'
import { EditProductMenu } from './dialog/EditProductMenu'
import { MissingStepDialog } from './dialog/MissingStepDialog'
import { ProductNoteDialog, SaleNoteDialog } from './dialog/NoteDialogs'
import { PromotionSummaryDialog } from './dialog/PromotionSummaryDialog'
import { ReturnProductsDialog } from './dialog/ReturnProductsDialog'
import { ReturnTypeDialog } from './dialog/ReturnTypeDialog'
import { ScaleReadingDialog } from './dialog/ScaleReadingDialog'
import { ScreenPrinterModal } from './dialog/ScreenPrinterModal'
import { VoucherRemainderDialog } from './dialog/VoucherRemainderDialog'
import { SaleWatch } from './SaleWatch'
import { TraditionalLayout } from './TraditionalLayout'
import './sale.css'

const LAYOUTS: Record<string, ComponentType | undefined> = {
  [SALEMODEL_TRADITIONAL]: TraditionalLayout,
  [SALEMODEL_CATEGORIZED]: CategorizedLayout,
}

/** Where things are sold, in the way that the shop chose. */
export function SaleScene() {
  const Layout = useAppState(state => LAYOUTS[state.HelperSettings.general.saleModel])
  return Layout ? <SaleCounter Layout={Layout} /> : <PlainScene title="Venda" />
}

function SaleCounter({ Layout }: { Layout: ComponentType }) {
  const isBudget = useAppState(state => state.SceneSale.operation === OPERATION_BUDGET)
  return (
    <Scene overflow={false} className={`SceneSale ${isBudget ? 'budget' : ''}`}>
      <SaleWatch />
      <Layout />
      <ScreenPrinterModal />
      <ScaleReadingDialog />
      <PromotionSummaryDialog />
      <PixQrCodeDialog />
      <ProductNoteDialog />
      <SaleNoteDialog />
      <ReturnProductsDialog />
      <DocumentReloadDialog />
      <ReturnTypeDialog />
      <CancellationReasonDialog />
      <VoucherRemainderDialog />
      <EditProductMenu />
      <AdminMenu />
      <CustomerRegistrationDialog />
      <MissingStepDialog />
      <RejectedSales />
      <BleedGateDialog />
    </Scene>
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
