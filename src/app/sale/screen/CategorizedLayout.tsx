/*
 * Lays out the touch counter from the state of the sale. The status picks what fills the middle:
 * payment first, then pre-sale management, otherwise the grid of products beside the summary of
 * the sale. The action bar and the dialogs stay mounted whichever of these is shown.
 */
import { DrawPerFrame } from '@/core/kit/DrawPerFrame'
import { useAppState } from '@/core/store'
import { SaleActionBar } from '@/sale/screen/actionBar/SaleActionBar'
import { CustomerEmailDialog } from '@/sale/screen/dialog/CustomerEmailDialog'
import { CustomerNameDialog } from '@/sale/screen/dialog/CustomerNameDialog'
import { DocumentFinderDialog } from '@/sale/screen/dialog/DocumentFinderDialog'
import { PaymentPanel } from '@/sale/screen/payment/PaymentPanel'
import { PreSaleManagerPanel } from '@/sale/screen/presale/PreSaleManagerPanel'
import { SelectionGrid } from '@/sale/screen/selection/SelectionGrid'
import { useCategories } from '@/sale/screen/selection/useCategories'
import { SumaryPanel } from '@/sale/screen/summary/SumaryPanel'
import { isPaymentStatus, isPresaleManagementStatus } from '@/sale/state/salePredicates'
import { ACTIVEPANEL_SELECTION } from '@/type/sale'
import { InfoPanel } from './InfoPanel'
import { PanelTabs } from './PanelTabs'
import { SaleErrorDialog } from './SaleErrorDialog'
import { StatusPrompts } from './StatusPrompts'
import { useOfferedActions } from './useOfferedActions'
import { useVerticalScreen } from './useVerticalScreen'

/** The counter with a touch screen: products to touch at the left, the sale at the right. */
export function CategorizedLayout() {
  const isPaying = useAppState(({ SceneSale }) => isPaymentStatus(SceneSale.saleStatus, SceneSale.lastSaleStatus))
  const isManaging = useAppState(({ SceneSale }) => isPresaleManagementStatus(SceneSale.saleStatus))
  // While a bleed gate is set, StatusPrompts is not mounted, so no prompt of the sale opens.
  const isDrawerFull = useAppState(state => state.SceneSale.bleedGate !== null)
  // This hook and the next run here and not in a panel, so they keep running while the panels are
  // swapped for payment or management.
  useOfferedActions()
  useCategories()
  return (
    <div className="CategorizedLayout">
      {!isDrawerFull && <StatusPrompts />}
      <SaleErrorDialog />
      {isPaying ? <PaymentPanel /> : isManaging ? <PreSaleManagerPanel /> : <SalePanels />}
      <SaleActionBar />
      <CustomerNameDialog />
      <DocumentFinderDialog />
      <CustomerEmailDialog />
    </div>
  )
}

function SalePanels() {
  const isVertical = useVerticalScreen()
  const isSelecting = useAppState(state => state.SceneSale.activePanel === ACTIVEPANEL_SELECTION)
  const hasInfo = useAppState(state => state.HelperSettings.general.showResellerPanel)
  const summary = (
    <DrawPerFrame>
      <SumaryPanel />
    </DrawPerFrame>
  )
  // A vertical screen mounts one panel at a time: changing tabs unmounts the other, and what it
  // holds in local state goes with it. The info panel has no place here, whatever the setting
  // says.
  if (isVertical) {
    return (
      <div className="panels">
        <PanelTabs />
        {isSelecting ? <SelectionGrid /> : summary}
      </div>
    )
  }
  return (
    <div className="panels">
      <div className="column">
        <SelectionGrid />
        {hasInfo && <InfoPanel />}
      </div>
      {summary}
    </div>
  )
}
