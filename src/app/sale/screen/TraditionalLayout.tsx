/*
 * Lays out the keyboard counter and lets the status choose what stands in its middle. The outer
 * component mounts the questions and the offered actions outside the per-frame drawing, and the
 * inner one draws the screen within it.
 */
import { DrawPerFrame } from '@/core/kit/DrawPerFrame'
import { useAppState } from '@/core/store'
import { SaleActionBar } from '@/sale/screen/actionBar/SaleActionBar'
import { PaymentPanel } from '@/sale/screen/payment/PaymentPanel'
import { PreSaleManagerPanel } from '@/sale/screen/presale/PreSaleManagerPanel'
import { InteractivePanel } from '@/sale/screen/prompt/InteractivePanel'
import { SumaryPanel } from '@/sale/screen/summary/SumaryPanel'
import { isPaymentStatus, isPresaleManagementStatus } from '@/sale/state/salePredicates'
import { StatusQuestions } from './StatusQuestions'
import { StoreLogoPanel } from './StoreLogoPanel'
import { useOfferedActions } from './useOfferedActions'

/** The counter that is worked from the keyboard: what is asked, the sale, and what the keys do. */
export function TraditionalLayout() {
  useOfferedActions()
  return (
    <>
      <StatusQuestions />
      <DrawPerFrame>
        <Counter />
      </DrawPerFrame>
    </>
  )
}

function Counter() {
  // The last status counts as well, as the current one alone does not settle whether the sale is
  // in payment.
  const isPaying = useAppState(({ SceneSale }) => isPaymentStatus(SceneSale.saleStatus, SceneSale.lastSaleStatus))
  const isManaging = useAppState(({ SceneSale }) => isPresaleManagementStatus(SceneSale.saleStatus))
  // The prompt and the action bar stand outside the choice, so they stay mounted while the middle
  // changes. Payment is asked first and wins over presale management.
  return (
    <div className="TraditionalLayout">
      <InteractivePanel />
      {isPaying ? (
        <PaymentPanel />
      ) : isManaging ? (
        <PreSaleManagerPanel />
      ) : (
        <div className="panels">
          <StoreLogoPanel />
          <SumaryPanel />
        </div>
      )}
      <SaleActionBar />
    </div>
  )
}
