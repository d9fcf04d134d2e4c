import { useAppState } from '@/core'
import { isPaymentStatus } from '@/sale/engine'
import { SaleActionBar } from './actionBar/SaleActionBar'
import { DrawPerFrame } from './DrawPerFrame'
import { PaymentPanel } from './payment/PaymentPanel'
import { InteractivePanel } from './prompt/InteractivePanel'
import { StoreLogoPanel } from './StoreLogoPanel'
import { SumaryPanel } from './summary/SumaryPanel'
import { useOfferedActions } from './useOfferedActions'
import { useStatusDialogs } from './useStatusDialogs'

/** The counter that is worked from the keyboard: what is asked, the sale, and what the keys do. */
export function TraditionalLayout() {
  useStatusDialogs()
  useOfferedActions()
  return (
    <DrawPerFrame>
      <Counter />
    </DrawPerFrame>
  )
}

function Counter() {
  const isPaying = useAppState(({ SceneSale }) => isPaymentStatus(SceneSale.saleStatus, SceneSale.lastSaleStatus))
  return (
    <div className="TraditionalLayout">
      <InteractivePanel />
      {isPaying ? (
        <PaymentPanel />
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
