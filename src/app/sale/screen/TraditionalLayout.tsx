import { useAppState } from '@/core'
import { isPaymentStatus } from '@/sale/engine'
import { SaleActionBar } from './actionBar/SaleActionBar'
import { DrawPerFrame } from './DrawPerFrame'
import { PaymentPanel } from './payment/PaymentPanel'
import { InteractivePanel } from './prompt/InteractivePanel'
import { StatusQuestions } from './StatusQuestions'
import { StoreLogoPanel } from './StoreLogoPanel'
import { SumaryPanel } from './summary/SumaryPanel'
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
